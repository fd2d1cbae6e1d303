namespace Zvk.Client.Core;

/// <summary>What the scripts of optional hints hang on.</summary>
public sealed class UnforcedTutorialManager : SingletonBehaviour<UnforcedTutorialManager>;
