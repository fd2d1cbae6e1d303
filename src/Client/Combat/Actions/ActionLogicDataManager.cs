using Zvk.Client.Combat.States;
using Zvk.Client.Core.Logging;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>
/// Loads and keeps all actions, until the game's data are read again. Each has a full name: "mira_attack_1" from an actor's own file,
/// "501_fly" for a role that actions add.
/// </summary>
public static partial class ActionLogicDataManager
{
    private const string Tag = "ActionLogic";

    /// <summary>Reactions and poses that any actor may need at any moment. Assists don't need them.</summary>
    private static readonly HashSet<string> _commonActions =
    [
        "call", ActionNameDef.Dead, "show", ActionNameDef.DefenceDead, ActionNameDef.DefenceLoop, ActionNameDef.Defence, ActionNameDef.Push3, "push_2",
        ActionNameDef.Push, ActionNameDef.PushDead, ActionNameDef.BehitUpDead, ActionNameDef.BehitMiddleDead, ActionNameDef.BehitUp,
        ActionNameDef.BehitMiddle, "behit_middle_bell", ActionNameDef.Lie, "betele_krk", "betele_krk_2", "betele_krk_3", ActionNameDef.WinPose,
        ActionNameDef.Lose, "born", "taunt", "lose_loop", "show_1_1", "show_1_2", "pushblack",
    ];

    private static readonly Dictionary<string, ActionLogicData> _actions = [];
    private static readonly Dictionary<string, List<ActionLogicData>> _actionsOfFile = [];

    /// <summary>
    /// The answers of <see cref="GetAddRoleLogicData"/>, which bullets call for each action that they start. Null when there is no such
    /// action.
    /// </summary>
    private static readonly Dictionary<(int Character, string Action), ActionLogicData?> _roleActions = [];

    /// <summary>The actions that an actor uses, by its id.</summary>
    private static readonly Dictionary<int, List<ActionLogicData>> _actionsOfActor = [];

    /// <summary>Forgets all actions.</summary>
    public static void InitLogicData()
    {
        _actions.Clear();
        _actionsOfFile.Clear();
        _roleActions.Clear();
        _actionsOfActor.Clear();
        _addedActionsOfFile.Clear();
        _actionsOfCharacter.Clear();
    }

    /// <summary>The name of the state that plays actions of a type; null, with a warning, when there is none.</summary>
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

    /// <summary>An action of an actor, or, if <paramref name="characterID"/> isn't 0, of a role that it has added.</summary>
    public static ActionLogicData? GetActionLogicData(string actor, int characterID, string? action) =>
        string.IsNullOrEmpty(action) || characterID == 0 ? GetLogicDataByActor(actor, action) : GetAddRoleLogicData(characterID, action);

    /// <summary>An action of an added role, found by the role's character, else by its file.</summary>
    public static ActionLogicData? GetAddRoleLogicData(int characterID, string action)
    {
        if (!_roleActions.TryGetValue((characterID, action), out var found))
        {
            found = GetLogicData($"{characterID}_{action}") ?? GetLogicData($"{GameLogic.GetLogicFile(characterID)}_{action}");
            _roleActions[(characterID, action)] = found;
        }
        return found;
    }

    /// <summary>
    /// Selects the actions that one actor needs from a file that has been loaded: its own and those of the roles that they add, but none
    /// that are meant for another actor. Only the first call for an id counts.
    /// </summary>
    public static void LogicDataOptimization(string logicRes, int id, bool isNotAssist)
    {
        if (string.IsNullOrEmpty(logicRes) || _actionsOfActor.ContainsKey(id) || !_actionsOfFile.TryGetValue(logicRes, out var actions))
            return;
        _actionsOfActor[id] =
        [
            .. actions.Where(action => IsFor(action) && action.realname != ActionNameDef.Preview && (isNotAssist || !_commonActions.Contains(action.realname))),
            .. _addedActionsOfFile[logicRes].Where(IsFor),
        ];

        bool IsFor(ActionLogicData action) => action.actorIdForResource == 0 || action.actorIdForResource == id;
    }

    /// <summary>
    /// The actions for which an actor gets animations: all but its attacks, which <paramref name="runTimeDataList"/> adds. Assists only get
    /// "stand".
    /// </summary>
    public static List<ActionLogicData> GetActorLogicDataList(int optimizedKey, bool isNotAssist, List<ActionLogicData>? runTimeDataList)
    {
        var actions = (_actionsOfActor.GetValueOrDefault(optimizedKey) ?? [])
            .FindAll(isNotAssist ? IsAlwaysThere : static action => action.realname == ActionNameDef.Stand);
        foreach (var action in runTimeDataList ?? [])
        {
            if (!actions.Contains(action))
                actions.Add(action);
        }
        return actions;
    }

    /// <summary>The attacks of an actor that an input can start.</summary>
    public static List<ActionLogicData> GetInputActionList(string logicRes, int actorId) => (_actionsOfActor.GetValueOrDefault(actorId) ?? [])
        .FindAll(action => action.name.StartsWith(logicRes, StringComparison.Ordinal) && ActionLogicHelper.IsAttackAction(action) && action.inputKey.Count > 0);

    /// <summary>Whether the effects of an action are loaded before anybody needs them.</summary>
    public static bool IsPreLoadAction(ActionLogicData? data) =>
        data is not null && (_commonActions.Contains(data.realname) || data.realname is ActionNameDef.Blink or ActionNameDef.Drop);

    private static bool IsAlwaysThere(ActionLogicData action) =>
        action.actionType != ActionTypeEnum.ActionTypeAttack || IsPreLoadAction(action) || action.realname == ActionNameDef.Blink2;
}
