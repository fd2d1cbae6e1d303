namespace Zvk.Client.Core.Managers;

/// <summary>The object that scripts of the guided first steps are attached to.</summary>
public sealed class TutorialManager : SingletonBehaviour<TutorialManager>;
