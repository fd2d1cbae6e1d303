using System.Numerics;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>Settings and questions that all parts of a fight share. Scripts use all of it.</summary>
public static partial class GameLogic
{
    private const string Tag = "GamePlay";
    private const int LoadingTips = 20;

    public static GAME_MODE g_GameMode = GAME_MODE.GM_ROUND_NORMAL;
    public static NET_MODE g_NetMode = NET_MODE.NM_LOCAL;
    public static INPUT_MODE g_InputMode = INPUT_MODE.IM_Joystick;

    /// <summary>Team 1 stands on the left and looks to the right.</summary>
    public static bool g_Team1Left = true;

    // The rotations that lean sprites towards the camera, for actors that face left and right. They stay upright until the camera of the
    // fight has its tilt.
    private static Quaternion _fightLeft = Quaternion.Identity;
    private static Quaternion _fightRight = Quaternion.Identity;

    public static bool IsLocalMode() => g_NetMode == NET_MODE.NM_LOCAL;
    public static bool IsRoundMode() => g_GameMode == GAME_MODE.GM_ROUND_NORMAL;
    public static bool IsJoyStickMode() => g_InputMode == INPUT_MODE.IM_Joystick;
    public static bool IsUIInputMode() => g_InputMode == INPUT_MODE.IM_UI;

    public static bool IsLeftTeam(int team) => (team == 1) == g_Team1Left;

    public static Vector2 GetRoundActorDir(int team) => new(IsLeftTeam(team) ? 1 : -1, 0);

    /// <summary>The position of an actor in a round fight. The index is its seat − 1; assists and the dead (−1) wait off stage.</summary>
    public static Vector3 GetRoundActorPos(int team, int index, bool assist)
    {
        // Not IsLeftTeam: actors of neither team stand on the side of team 1.
        var side = (team == 2) == g_Team1Left ? 1 : -1;
        if (assist || index < 0)
            return side * (GameDefine.ASSIST_POS + new Vector3(index, 0, 0));
        var config = FightConfig.Instance!;
        return new(side * (config.m_TeamStartX + config.m_TeamIntervalX * index), 0, LoaderStage.g_StageInfo.mBornPoint.Z);
    }

    /// <summary>
    /// Moves a point so that it is at least <paramref name="width"/> away from the edges of a stage. If the stage is too narrow for that,
    /// the left and near edges count.
    /// </summary>
    public static Vector3 FixStageBornPoint(Vector4 stageRect, Vector3 point, float width)
    {
        width += GameDefine.SKIN_WIDTH;
        return point with
        {
            X = Math.Max(stageRect.X + width, Math.Min(stageRect.Y - width, point.X)),
            Z = Math.Max(stageRect.Z + width, Math.Min(stageRect.W - width, point.Z)),
        };
    }

    /// <summary>The rotation that leans a sprite towards the camera of the fight, for the facing of its object.</summary>
    public static Quaternion GetFightRotate(Quaternion facing)
    {
        if (facing.Near(GameDefine.RIGHT))
            return _fightRight;
        if (!facing.Near(GameDefine.LEFT))
            GameDebug.LogWarning(Tag, facing);
        return _fightLeft;
    }

    public static string? GetRandomTip() => LocaleManager.Instance?.GetString($"Loading_Tip_{Chance.Below(LoadingTips)}");
}
