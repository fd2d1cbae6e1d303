using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Schema;
using static Zvk.Schema.AddEffectBehindRoleOptionEnum;

namespace Zvk.Client.Combat;

// The drawing order. In fights with the pad all roles share one sorting layer, and depth decides.
public static partial class GameLogic
{
    public const string g_DEFAULT = "Default";
    public const string g_SKY = "SKY";
    public const string g_BACKGROUND = "BACKGROUND";
    public const string g_SCREEN_EFFECT_BEHIND = "SCREEN_EFFECT_BEHIND";
    public const string g_SHADOW = "SHADOW";
    public const string g_EFFECT_BEHIND = "EFFECT_BEHIND";
    public const string g_ROLE_BEHIND = "ROLE_BEHIND";
    public const string g_CHARACTOR = "CHARACTOR";
    public const string g_BOSS = "BOSS";
    public const string g_PARTNER = "PARTNER";
    public const string g_HERO = "HERO";
    public const string g_ROLE_FRONT = "ROLE_FRONT";
    public const string g_EFFECT_FRONT = "EFFECT_FRONT";
    public const string g_SCREEN_EFFECT_FRONT = "SCREEN_EFFECT_FRONT";

    public static string GetEffectSortingLayer(AddEffectBehindRoleOptionEnum option) => option switch
    {
        AddEffectNotBehind => IsJoyStickMode() ? g_HERO : g_EFFECT_FRONT,
        AddEffectBehindRole => IsJoyStickMode() ? g_HERO : g_EFFECT_BEHIND,
        AddEffectFullScreenLayer => g_SCREEN_EFFECT_BEHIND,
        AddEffectFullScreenTopFront => g_SCREEN_EFFECT_FRONT,
        AddEffectGroundBehind => g_EFFECT_BEHIND,
        AddEffectInRoleUp or AddEffectInRoleDown => g_HERO,
        AddEffectInCameraUi => g_DEFAULT,
        _ => "",
    };

    /// <summary>The sorting layer of a role that an action adds: in front of its owner (above 0), with it (0), or behind it.</summary>
    public static string GetAddRoleSortingLayer(int drawOrder) => drawOrder switch
    {
        _ when IsJoyStickMode() => g_HERO,
        > 0 => g_ROLE_FRONT,
        0 => g_CHARACTOR,
        _ => g_ROLE_BEHIND,
    };

    /// <summary>The offset of an effect towards the camera or away from it, in the local space of a role that may face left.</summary>
    public static Vector3 GetEffectRelativePos(AddEffectBehindRoleOptionEnum option, SceneObject obj)
    {
        if (!IsJoyStickMode() || option is not (AddEffectNotBehind or AddEffectBehindRole))
            return Vector3.Zero;
        var front = new Vector3(0, GameDefine.EFFECT_OFF_Y, obj.Transform.Rotation.Near(GameDefine.RIGHT) ? -GameDefine.EFFECT_OFF_Z : GameDefine.EFFECT_OFF_Z);
        return option is AddEffectNotBehind ? front : -front;
    }

    public static Vector3 GetAddRoleRelativePos(int drawOrder, SceneObject obj) =>
        drawOrder == 0 ? Vector3.Zero : GetEffectRelativePos(drawOrder > 0 ? AddEffectNotBehind : AddEffectBehindRole, obj);
}
