namespace Zvk.Client.Core;

/// <summary>What the scripts of the guided first steps hang on.</summary>
public sealed class TutorialManager : SingletonBehaviour<TutorialManager>;
