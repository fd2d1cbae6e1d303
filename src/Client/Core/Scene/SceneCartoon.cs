namespace Zvk.Client.Core.Scene;

/// <summary>A stage for cartoons: all that it shows are its windows.</summary>
public sealed class SceneCartoon : SceneBase<SceneCartoon>;
