namespace Zvk.Client.Scene;

/// <summary>The scene for cartoons. It only shows windows.</summary>
public sealed class SceneCartoon : SceneBase<SceneCartoon>;
