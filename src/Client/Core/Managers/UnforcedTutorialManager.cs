namespace Zvk.Client.Core.Managers;

/// <summary>The object that scripts of optional hints are attached to.</summary>
public sealed class UnforcedTutorialManager : SingletonBehaviour<UnforcedTutorialManager>;
