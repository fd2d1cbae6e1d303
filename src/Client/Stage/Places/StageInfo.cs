using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>The settings of a stage that fights, cameras and shadows need.</summary>
public sealed class StageInfo
{
    public int mStageID;

    /// <summary>Left, right, near and far edge.</summary>
    public Vector4 mStageRect;
    public Vector3 mBornPoint;
    public Vector2 mBornDir;

    /// <summary>How far the camera moves to the left and to the right.</summary>
    public Vector2 mCameraRange;

    /// <summary>The tilt in degrees, then height and depth.</summary>
    public Vector3 mCameraOffPos;
    public float mCameraFov;

    public ActorShadowType mShadowType = ActorShadowType.AST_Shadow;
    public Color mShadowColor = GameDefine.SHADOW_COLOR;
    public bool mShadowAmbient = true;
    public Vector4 mShadowLightDir;

    public int mStartStory;
    public int mEndStory;
    public int mStageTime;

    public StageInfo() => ClearInfo();

    /// <summary>Resets everything to the defaults, except for the shadows, which stay as they are.</summary>
    public void ClearInfo()
    {
        mStageID = 0;
        mStageRect = GameDefine.g_StageRect;
        mBornPoint = Vector3.Zero;
        mBornDir = Vector2.One;
        mCameraRange = GameDefine.g_CameraRange;
        mCameraOffPos = GameDefine.g_CameraOff;
        mCameraFov = GameDefine.g_CameraFov;
        mStartStory = mEndStory = mStageTime = 0;
    }
}
