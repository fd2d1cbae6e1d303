using Zvk.Client.Core.Scene;

namespace Zvk.Client.Content;

/// <summary>The first scene: it brings the content up to date before the game begins.</summary>
public sealed class ScenePatch : SceneBase<ScenePatch>;
