using Zvk.Client.Core.Scene;
using Zvk.Client.Stage.Cameras;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Flow;

/// <summary>The scene of every fight.</summary>
public sealed class SceneFight : SceneBase<SceneFight>
{
    /// <summary>Only started to try something out.</summary>
    public static bool s_Standalone;

    public CameraBase? mFightCamera;

    /// <summary>Its first child stands before the camera: effects over the whole picture lie there.</summary>
    public SceneObject? mEffectCamera;
}
