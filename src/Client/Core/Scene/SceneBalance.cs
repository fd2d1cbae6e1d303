namespace Zvk.Client.Core.Scene;

/// <summary>The scene after a fight. It shows nothing but its windows.</summary>
public sealed class SceneBalance : SceneBase<SceneBalance>;
