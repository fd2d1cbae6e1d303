using Zvk.Client.Combat.States;
using Zvk.Client.Core.Logging;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>
/// All actions that were loaded, until the game's data are read anew. Each has a full name: "mira_attack_1" in an actor's own file,
/// "501_fly" for a role that actions add.
/// </summary>
public static partial class ActionLogicDataManager
{
    private const string Tag = "ActionLogic";

    /// <summary>Reactions and poses that everybody may need at any moment. Assists go without.</summary>
    private static readonly HashSet<string> _common =
    [
        "call", ActionNameDef.Dead, "show", ActionNameDef.DefenceDead, ActionNameDef.DefenceLoop, ActionNameDef.Defence, ActionNameDef.Push3, "push_2",
        ActionNameDef.Push, ActionNameDef.PushDead, ActionNameDef.BehitUpDead, ActionNameDef.BehitMiddleDead, ActionNameDef.BehitUp,
        ActionNameDef.BehitMiddle, "behit_middle_bell", ActionNameDef.Lie, "betele_krk", "betele_krk_2", "betele_krk_3", ActionNameDef.WinPose,
        ActionNameDef.Lose, "born", "taunt", "lose_loop", "show_1_1", "show_1_2", "pushblack",
    ];

    private static readonly Dictionary<string, ActionLogicData> _actions = [];
    private static readonly Dictionary<string, List<ActionLogicData>> _ofFile = [];

    /// <summary>What bullets have asked for: they begin one action after the other.</summary>
    private static readonly Dictionary<(int Character, string Action), ActionLogicData?> _ofRole = [];

    /// <summary>The actions that an actor uses, by its id.</summary>
    private static readonly Dictionary<int, List<ActionLogicData>> _ofActor = [];

    public static void InitLogicData()
    {
        _actions.Clear();
        _ofFile.Clear();
        _ofRole.Clear();
        _ofActor.Clear();
        _addedByFile.Clear();
        _added.Clear();
    }

    /// <summary>The state that plays actions of a type. Type 0 has none; files can't hold it.</summary>
    public static string? GetActionStateName(int typeValue)
    {
        switch ((ActionTypeEnum)typeValue)
        {
            case ActionTypeEnum.ActionTypeAttack or ActionTypeEnum.ActionTypeNoLearn or ActionTypeEnum.ActionTypeUltimate:
                return nameof(ActorStateAttack);
            case ActionTypeEnum.ActionTypeStandby:
                return nameof(ActorStateStandby);
            case ActionTypeEnum.ActionTypeWalk:
                return nameof(ActorStateWalk);
            case ActionTypeEnum.ActionTypeRun:
                return nameof(ActorStateRun);
            case ActionTypeEnum.ActionTypePassive:
                return nameof(ActorStatePassive);
            case ActionTypeEnum.ActionTypeDead:
                return nameof(ActorStateDead);
            case ActionTypeEnum.ActionTypeDrop:
                return nameof(ActorStateDrop);
            case ActionTypeEnum.ActionTypeWinPose or ActionTypeEnum.ActionTypePose:
                return nameof(ActorStatePose);
            default:
                GameDebug.LogWarning(Tag, typeValue);
                return null;
        }
    }

    /// <summary>An action by its full name: "mira_attack_1".</summary>
    public static ActionLogicData? GetLogicData(string animName) => _actions.GetValueOrDefault(animName);

    public static ActionLogicData? GetLogicDataByActor(string actor, string? action) =>
        string.IsNullOrEmpty(action) ? null : GetLogicData($"{actor}_{action}");

    /// <summary>An actor's own action, or with a character that of a role that it added.</summary>
    public static ActionLogicData? GetActionLogicData(string actor, int characterID, string? action) =>
        string.IsNullOrEmpty(action) || characterID == 0 ? GetLogicDataByActor(actor, action) : GetAddRoleLogicData(characterID, action);

    /// <summary>An action of an added role, found by the role's character, else by its file.</summary>
    public static ActionLogicData? GetAddRoleLogicData(int characterID, string action)
    {
        if (!_ofRole.TryGetValue((characterID, action), out var found))
            _ofRole[(characterID, action)] = found = GetLogicData($"{characterID}_{action}") ?? GetLogicData($"{GameLogic.GetLogicFile(characterID)}_{action}");
        return found;
    }

    /// <summary>
    /// Chooses what one actor needs of a file that has been loaded: its own actions, those of the roles that they add, and none that
    /// are meant for somebody else. The first choice for an id stays.
    /// </summary>
    public static void LogicDataOptimization(string logicRes, int id, bool isNotAssist)
    {
        if (string.IsNullOrEmpty(logicRes) || _ofActor.ContainsKey(id) || !_ofFile.TryGetValue(logicRes, out var actions))
            return;
        _ofActor[id] =
        [
            .. actions.Where(action => IsFor(action) && action.realname != ActionNameDef.Preview && (isNotAssist || !_common.Contains(action.realname))),
            .. _addedByFile[logicRes].Where(IsFor),
        ];

        bool IsFor(ActionLogicData action) => action.actorIdForResource == 0 || action.actorIdForResource == id;
    }

    /// <summary>What an actor's animations are made for: all but its attacks, which come with <paramref name="runTimeDataList"/>. Assists only stand.</summary>
    public static List<ActionLogicData> GetActorLogicDataList(int optimizedKey, bool isNotAssist, List<ActionLogicData>? runTimeDataList)
    {
        var actions = (_ofActor.GetValueOrDefault(optimizedKey) ?? []).FindAll(isNotAssist ? IsAlwaysThere : static action => action.realname == ActionNameDef.Stand);
        foreach (var action in runTimeDataList ?? [])
        {
            if (!actions.Contains(action))
                actions.Add(action);
        }
        return actions;
    }

    /// <summary>Attacks that an input can begin.</summary>
    public static List<ActionLogicData> GetInputActionList(string logicRes, int actorId) => (_ofActor.GetValueOrDefault(actorId) ?? [])
        .FindAll(action => action.name.StartsWith(logicRes, StringComparison.Ordinal) && ActionLogicHelper.IsAttackAction(action) && action.inputKey.Count > 0);

    /// <summary>Whether the effects of an action are loaded before anybody needs them.</summary>
    public static bool IsPreLoadAction(ActionLogicData? data) =>
        data is not null && (_common.Contains(data.realname) || data.realname is ActionNameDef.Blink or ActionNameDef.Drop);

    private static bool IsAlwaysThere(ActionLogicData action) =>
        action.actionType != ActionTypeEnum.ActionTypeAttack || IsPreLoadAction(action) || action.realname == ActionNameDef.Blink2;
}
