using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Cameras;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>
/// Constants and switches of fights and stages. Lengths are in world units, times in seconds, angles in degrees. Scripts may change the
/// switches.
/// </summary>
public static class GameDefine
{
    public const float MAX_DELTA_TIME = 0.1f;
    public const float LOGIC_DELTA_TIME = Clock.FixedStep;

    public const int MAX_PALETTE_NUM = 24;
    public const int MAX_HOOK_NUM = 6;
    public const int MAX_AUDIO_PER_ACTION = 32;
    public const int MAX_ADDROLE_NUM = 200;
    public const int MONSTER_INDEX = 1000;
    public const int OBJECT_INDEX = 1000000;

    public const float GRAVITY = -27;
    public const float FRICTION_X = 20;
    public const float MAX_Y = 15;

    /// <summary>The gap that stays between an actor and the ground, or the edge of the stage.</summary>
    public const float SKIN_WIDTH = 0.02f;
    public const float ACTOR_DEAD_TIME = 0.3f;

    /// <summary>The depth of boxes that hit (bullet) and that can be hit (injured), where the data give none.</summary>
    public const float BULLET_SCALE_Z = 4;
    public const float INJURED_SCALE_Z = 1;

    public const float ANIM_SCALE = 1;
    public const float SHADOW_HEIGHT = 0.05f;
    public const float CAMERA_ROTATE = 7.5f;
    public const float CAMERA_PERCENT = 0;

    /// <summary>How far in front of a role, or behind it, its effects are shown.</summary>
    public const float EFFECT_OFF_Z = 0.15f;
    public const float EFFECT_OFF_Y = 0;
    public const float EFFECT_CAM_DIS = 10;

    /// <summary>False skips special actions, which actors show between the turns of a round fight.</summary>
    public static bool g_ShowFightProcess = true;

    /// <summary>True runs the logic of fights in fixed steps, false once in each frame.</summary>
    public static bool g_FrameUpdate = true;
    public static bool g_EnableFog;

    /// <summary>When the effects of an action are loaded: with 2 and 3 before it starts. With 99 fights show no effects.</summary>
    public static int g_LoadEffectType = 2;

    /// <summary>Cameras draw into a shared render texture instead of the window.</summary>
    public static bool g_EnableRenderTexture;

    /// <summary>How many animation sets of actors stay loaded. With 0 there is no limit, but all are unloaded with their scene.</summary>
    public static int g_HoldRoleCount;

    /// <summary>How far an actor runs back to its place. From farther away it blinks: it jumps there.</summary>
    public static float RUN_BLINK_DIS = 4;

    /// <summary>How near to its target an actor runs for an action that names no distance.</summary>
    public static float MIN_ATTACK_DIS = 2.5f;
    public static int MAX_ACTOR_NUM = 20;

    /// <summary>The number of seats for the fighters and assists of a team. The seats of weapons follow.</summary>
    public static int MAX_ROUND_ACTOR_NUM = 6;
    public static bool AUTO_MOVE_CMD = true;

    /// <summary>Where assists and the dead wait, off stage.</summary>
    public static Vector3 ASSIST_POS = new(100, 0, 0);

    /// <summary>The rotations of an actor that faces left and right. Actors have no others.</summary>
    public static Quaternion LEFT = new(0, 1, 0, 0);
    public static Quaternion RIGHT = Quaternion.Identity;
    public static Quaternion SHADOW_LEFT = Angles.FromEuler(90, 0, 0);
    public static Quaternion SHADOW_RIGHT = Angles.FromEuler(-90, 0, 0);

    public static Color SHADOW_COLOR = new(0, 0, 0, 0.35f);
    public static Color32 COLOR32_CLEAR = new(0, 0, 0, 0);

    /// <summary>Colours that are added to those of a sprite.</summary>
    public static Color g_NormalColor2D = Color.Clear;
    public static Color g_WhiteColor2D = Color.White * 8;
    public static Color g_HighLightColor2D = new(0.2f, 0.2f, 0.2f);
    public static Color g_FireColor2D = new(2, 1, 1);
    public static Color g_PoisonColor2D = new(1, 2, 1);

    /// <summary>Positions that no camera sees.</summary>
    public static Vector3 g_WidgetBasePos = new(0, -500, 0);
    public static Vector3 g_UIOutPos = new(0, -10000, 0);
    public static Vector3 g_HookInvisiblePos = new(0, -10000, 0);
    public static Vector3 g_InfinitePos = new(0, -20000, 0);

    /// <summary>Defaults of a stage. The edges: left, right, near and far.</summary>
    public static Vector4 g_StageRect = new(-25, 25, -10, 10);
    public static Vector2 g_CameraRange = new(-25, 25);
    public static float g_CameraFov = 56;

    /// <summary>The tilt in degrees, then height and depth.</summary>
    public static Vector3 g_CameraOff = new(0, 2.8f, -9.5f);

    /// <summary>The component that runs each kind of fight, and the one that moves its camera.</summary>
    public static readonly Dictionary<GAME_MODE, Type> g_FightLogic = [];
    public static readonly Dictionary<GAME_MODE, Type> g_FightCamera = [];

    public static void InitGameDefine()
    {
        g_FightLogic.Clear();
        g_FightCamera.Clear();
        g_FightLogic[GAME_MODE.GM_SINGLE] = typeof(FightSingleMode);
        g_FightLogic[GAME_MODE.GM_ROUND_NORMAL] = g_FightLogic[GAME_MODE.GM_RECORD] = typeof(FightRoundNormalMode);
        g_FightCamera[GAME_MODE.GM_SINGLE] = typeof(CameraFightSingle);
        g_FightCamera[GAME_MODE.GM_ROUND_NORMAL] = g_FightCamera[GAME_MODE.GM_RECORD] = typeof(CameraFightRound);
    }

    public static Quaternion GetQuaternion(Vector2 dir) => dir.X < 0 ? LEFT : RIGHT;

    /// <summary>The position just above the ground, so that an actor doesn't start inside it.</summary>
    public static Vector3 GetBornPoint(Vector3 pos) => pos with { Y = pos.Y + SKIN_WIDTH };

    /// <summary>The position of a sprite relative to its object. Anchors are hundredths of a unit.</summary>
    public static Vector3 GetAnchorPoint(float anchor, float scale) => new(0, -GetShadowAnchorPoint(anchor, scale), 0);

    public static float GetShadowAnchorPoint(float anchor, float scale) => anchor / ActionVectors.PerUnit * scale;

    /// <summary>
    /// Returns the depth of a box and moves its centre. <paramref name="width"/> holds where the box begins and ends in depth, in
    /// hundredths of a unit. If it is zero or invalid, the box is <paramref name="z"/> deep and the centre stays.
    /// </summary>
    public static float GetColliderWidth(float z, Vector2 width, ref Vector3 localCenter)
    {
        if (width == Vector2.Zero)
            return z;
        var size = (width.Y - width.X) / ActionVectors.PerUnit;
        if (size <= 0)
        {
            GameDebug.LogWarning("Global", $"{width} hitBox的C值不对");
            return z;
        }
        localCenter.Z = (width.Y + width.X) / 2 / ActionVectors.PerUnit;
        return size;
    }
}
