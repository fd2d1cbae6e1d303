using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

public enum AI_MODE
{
    AM_DEFAULT = 0,
    AM_CLOSE = 1,
    AM_MANUAL = 2,
}

/// <summary>
/// Settings of a fight, and switches for developers. The template of its scene may override them. Actors can only be hit where there is
/// such a component.
/// </summary>
public sealed class FightConfig : SingletonBehaviour<FightConfig>
{
    // What can be chosen for a test fight.
    public static readonly List<int> mainActorIds = [];
    public static readonly List<int> subActorIds = [];
    public static readonly List<string> mainActorDescribe = [];
    public static readonly List<string> subActorDescribe = [];
    public static readonly List<int> mainWeaponIds = [];
    public static readonly List<int> subWeaponIds = [];
    public static readonly List<string> mainWeaponDescribe = [];
    public static readonly List<string> subWeaponDescribe = [];
    public static readonly Dictionary<int, List<int>> monsterList = [];
    public static readonly Dictionary<int, int> monsterId2ActorId = [];

    public GAME_MODE m_GameMode = GAME_MODE.GM_ROUND_NORMAL;

    // Settings of a fight that is started by itself, to try something out.
    public DungeonType m_TestDungeonType;
    public int m_TestStage = 1;
    public string m_TestScene = "";
    public int m_TestActor;
    public int m_TestTeam = 1;
    public int m_FirstTeam;

    /// <summary>The distance of a team's first actor from the middle, and the distance between its actors, in units.</summary>
    public float m_TeamStartX = 2.4f;
    public float m_TeamIntervalX = 2.7f;

    public int m_AutoGenSkillActorId;
    public FCTeamInfo m_team1 = new();
    public FCTeamInfo m_team2 = new();
    public bool ShowAABBBox;
    public AI_MODE m_AIMode;

    /// <summary>The health of all actors stays the same.</summary>
    public bool NoDeadMode;
    public bool AllCardMode;
    public bool ShowAttrVal;
    public bool ShowBuffs;
    public bool debugActorState;
    public float debugGuildDamage;
    public List<int> m_TestFriend = [];
    public List<int> m_TestChange = [];
    public List<int> m_TestMonster = [];
    public TextAsset? m_recordJSON;
    public bool m_manualControl;
    public Asset? m_skin;
    public bool m_customizeActorId = true;
    public bool m_showAllActors;
    public UILuaWindow? m_fCodeMain;
    public bool m_allowReflection;

    /// <summary>Switches off all options for developers, before a fight that players start.</summary>
    public void DisableAllDebugOption()
    {
        (debugGuildDamage, m_AutoGenSkillActorId, debugActorState) = (0, 0, false);
        (m_TestTeam, m_FirstTeam, m_AIMode) = (1, 0, AI_MODE.AM_DEFAULT);
        NoDeadMode = AllCardMode = ShowAttrVal = ShowBuffs = false;
    }

    public void Refresh()
    {
        foreach (var ids in (List<int>[])[mainActorIds, subActorIds, mainWeaponIds, subWeaponIds])
            ids.Clear();
        foreach (var texts in (List<string>[])[mainActorDescribe, subActorDescribe, mainWeaponDescribe, subWeaponDescribe])
            texts.Clear();
        monsterList.Clear();
        monsterId2ActorId.Clear();
    }
}
