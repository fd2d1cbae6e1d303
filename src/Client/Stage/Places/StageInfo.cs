using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>What a stage says of itself, for fights, cameras and shadows.</summary>
public sealed class StageInfo
{
    public int mStageID;

    /// <summary>Left, right, near and far edge.</summary>
    public Vector4 mStageRect;
    public Vector3 mBornPoint;
    public Vector2 mBornDir;

    /// <summary>How far to the left and right the camera goes.</summary>
    public Vector2 mCameraRange;

    /// <summary>A tilt in degrees, then height and depth.</summary>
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

    /// <summary>Back to how a stage begins. Shadows stay as the last one had them.</summary>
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
