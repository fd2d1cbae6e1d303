namespace Zvk.Client.Core.Scene;

/// <summary>After a fight: all that it shows are its windows.</summary>
public sealed class SceneBalance : SceneBase<SceneBalance>;
