using System.Numerics;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>What everybody in a fight asks and nobody owns. Scripts use all of it.</summary>
public static partial class GameLogic
{
    private const string Tag = "GamePlay";
    private const int LoadingTips = 20;

    public static GAME_MODE g_GameMode = GAME_MODE.GM_ROUND_NORMAL;
    public static NET_MODE g_NetMode = NET_MODE.NM_LOCAL;
    public static INPUT_MODE g_InputMode = INPUT_MODE.IM_Joystick;

    /// <summary>Team 1 stands on the left and looks to the right.</summary>
    public static bool g_Team1Left = true;

    // Sprites stand upright until the camera of the fight has its tilt.
    private static Quaternion _fightLeft = Quaternion.Identity;
    private static Quaternion _fightRight = Quaternion.Identity;

    public static bool IsLocalMode() => g_NetMode == NET_MODE.NM_LOCAL;
    public static bool IsRoundMode() => g_GameMode == GAME_MODE.GM_ROUND_NORMAL;
    public static bool IsJoyStickMode() => g_InputMode == INPUT_MODE.IM_Joystick;
    public static bool IsUIInputMode() => g_InputMode == INPUT_MODE.IM_UI;

    public static bool IsLeftTeam(int team) => (team == 1) == g_Team1Left;

    public static Vector2 GetRoundActorDir(int team) => new(IsLeftTeam(team) ? 1 : -1, 0);

    /// <summary>
    /// Where an actor of a round fight stands. The index is its seat less 1; assists and the dead (−1) wait off stage.
    /// </summary>
    public static Vector3 GetRoundActorPos(int team, int index, bool assist)
    {
        // Not by IsLeftTeam: whoever is in neither team stands with the first.
        var side = (team == 2) == g_Team1Left ? 1 : -1;
        if (assist || index < 0)
            return side * (GameDefine.ASSIST_POS + new Vector3(index, 0, 0));
        var config = FightConfig.Instance!;
        return new(side * (config.m_TeamStartX + config.m_TeamIntervalX * index), 0, LoaderStage.g_StageInfo.mBornPoint.Z);
    }

    /// <summary>Moves a point so far into the stage that somebody of that width has room. Too narrow a stage counts from the left and near edge.</summary>
    public static Vector3 FixStageBornPoint(Vector4 stageRect, Vector3 point, float width)
    {
        width += GameDefine.SKIN_WIDTH;
        return point with
        {
            X = Math.Max(stageRect.X + width, Math.Min(stageRect.Y - width, point.X)),
            Z = Math.Max(stageRect.Z + width, Math.Min(stageRect.W - width, point.Z)),
        };
    }

    /// <summary>How a sprite leans towards the camera of the fight, by the way that its object faces.</summary>
    public static Quaternion GetFightRotate(Quaternion quar)
    {
        if (quar.Near(GameDefine.RIGHT))
            return _fightRight;
        if (!quar.Near(GameDefine.LEFT))
            GameDebug.LogWarning(Tag, quar);
        return _fightLeft;
    }

    public static string? GetRandomTip() => LocaleManager.Instance?.GetString($"Loading_Tip_{Chance.Below(LoadingTips)}");
}
