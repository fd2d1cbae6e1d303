namespace Zvk.Client.Core.Managers;

/// <summary>What the scripts of optional hints hang on.</summary>
public sealed class UnforcedTutorialManager : SingletonBehaviour<UnforcedTutorialManager>;
