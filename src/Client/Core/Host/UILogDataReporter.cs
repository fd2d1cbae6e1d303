namespace Zvk.Client.Core.Host;

/// <summary>Records what players do in windows, for the makers.</summary>
public sealed class UILogDataReporter : SingletonBehaviour<UILogDataReporter>;
