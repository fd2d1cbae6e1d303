using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Cameras;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>The numbers of fights and stages, in world units, seconds and degrees. Scripts may turn the switches.</summary>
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

    /// <summary>Units that stay free between an actor and the ground or the edge of the stage.</summary>
    public const float SKIN_WIDTH = 0.02f;
    public const float ACTOR_DEAD_TIME = 0.3f;

    /// <summary>How deep the boxes are whose data name no depth.</summary>
    public const float BULLET_SCALE_Z = 4;
    public const float INJURED_SCALE_Z = 1;

    public const float ANIM_SCALE = 1;
    public const float SHADOW_HEIGHT = 0.05f;
    public const float CAMERA_ROTATE = 7.5f;
    public const float CAMERA_PERCENT = 0;

    /// <summary>How far effects stand in front of a role or behind it.</summary>
    public const float EFFECT_OFF_Z = 0.15f;
    public const float EFFECT_OFF_Y = 0;
    public const float EFFECT_CAM_DIS = 10;

    /// <summary>False leaves out the actors that show a special action before it starts.</summary>
    public static bool g_ShowFightProcess = true;

    /// <summary>Fights go on in fixed steps; false for every frame.</summary>
    public static bool g_FrameUpdate = true;
    public static bool g_EnableFog;

    /// <summary>2 and 3 load the effects of an action before it starts; with 99 fights show none.</summary>
    public static int g_LoadEffectType = 2;

    /// <summary>Cameras draw into the global picture instead of the window.</summary>
    public static bool g_EnableRenderTexture;

    /// <summary>How many actors' animations stay loaded; 0 for no limit, and none outlives its scene.</summary>
    public static int g_HoldRoleCount;

    /// <summary>Who has farther to go back to its place blinks.</summary>
    public static float RUN_BLINK_DIS = 4;

    /// <summary>How near to its target an actor goes for an action that doesn't say.</summary>
    public static float MIN_ATTACK_DIS = 2.5f;
    public static int MAX_ACTOR_NUM = 20;

    /// <summary>The seats of fighters and assists in a team. Those of weapons follow.</summary>
    public static int MAX_ROUND_ACTOR_NUM = 6;
    public static bool AUTO_MOVE_CMD = true;

    /// <summary>Where assists and the dead wait, off stage.</summary>
    public static Vector3 ASSIST_POS = new(100, 0, 0);

    /// <summary>The two ways that somebody in a fight can face.</summary>
    public static Quaternion LEFT = new(0, 1, 0, 0);
    public static Quaternion RIGHT = Quaternion.Identity;
    public static Quaternion SHADOW_LEFT = Angles.FromEuler(90, 0, 0);
    public static Quaternion SHADOW_RIGHT = Angles.FromEuler(-90, 0, 0);

    public static Color SHADOW_COLOR = new(0, 0, 0, 0.35f);
    public static Color32 COLOR32_CLEAR = new(0, 0, 0, 0);

    /// <summary>What is added to the colours of a sprite.</summary>
    public static Color g_NormalColor2D = Color.Clear;
    public static Color g_WhiteColor2D = Color.White * 8;
    public static Color g_HighLightColor2D = new(0.2f, 0.2f, 0.2f);
    public static Color g_FireColor2D = new(2, 1, 1);
    public static Color g_PoisonColor2D = new(1, 2, 1);

    /// <summary>Points that no camera sees.</summary>
    public static Vector3 g_WidgetBasePos = new(0, -500, 0);
    public static Vector3 g_UIOutPos = new(0, -10000, 0);
    public static Vector3 g_HookInvisiblePos = new(0, -10000, 0);
    public static Vector3 g_InfinitePos = new(0, -20000, 0);

    /// <summary>Stages that don't say otherwise: left, right, near and far edge; how far the camera goes, and how it looks.</summary>
    public static Vector4 g_StageRect = new(-25, 25, -10, 10);
    public static Vector2 g_CameraRange = new(-25, 25);
    public static float g_CameraFov = 56;

    /// <summary>A tilt in degrees, then height and depth.</summary>
    public static Vector3 g_CameraOff = new(0, 2.8f, -9.5f);

    /// <summary>The components that run and show each kind of fight.</summary>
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

    /// <summary>Just above the ground, so that nobody is born inside it.</summary>
    public static Vector3 GetBornPoint(Vector3 pos) => pos with { Y = pos.Y + SKIN_WIDTH };

    /// <summary>How a sprite lies to its object. Anchors are hundredths of a unit.</summary>
    public static Vector3 GetAnchorPoint(float anchor, float scale) => new(0, -GetShadowAnchorPoint(anchor, scale), 0);

    public static float GetShadowAnchorPoint(float anchor, float scale) => anchor / ActionVectors.PerUnit * scale;

    /// <summary>
    /// The depth of a box that reaches from one hundredth of a unit to another, and the middle of it. Without such a pair, or
    /// with a wrong one, it is <paramref name="z"/> deep and the middle stays.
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
