namespace Zvk.Client.Scene;

/// <summary>The scene after a fight. It only shows windows.</summary>
public sealed class SceneBalance : SceneBase<SceneBalance>;
