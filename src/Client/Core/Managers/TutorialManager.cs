namespace Zvk.Client.Core.Managers;

/// <summary>What the scripts of the guided first steps hang on.</summary>
public sealed class TutorialManager : SingletonBehaviour<TutorialManager>;
