using Zvk.Client.Combat.Actors;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

// Which actions skills lead to, and their effects.
public static partial class ActionLogicDataManager
{
    /// <summary>Preload the effects of every action that is given.</summary>
    private const int LoadAll = 1;

    /// <summary>Preload those that all cards of an actor can show.</summary>
    private const int LoadSkills = 2;

    /// <summary>Cards of a kind, plain and special.</summary>
    private static readonly (int Plain, int Special)[] _cards = [(1, 0), (2, 0), (0, 1)];

    public static ActionLogicData? GetInputKeyLogicData(List<ActionLogicData> inputActionList, InputCmdEnum curCmd)
    {
        foreach (var action in inputActionList)
        {
            if (action.inputKey.Contains((int)curCmd))
                return action;
        }
        return null;
    }

    public static ActionLogicData? GetComboLogicData(string actor, ActionLogicData logicData, InputCmdEnum curCmd) =>
        logicData.combo.FirstOrDefault(combo => combo.Key == (int)curCmd) is { } combo ? GetActionLogicData(actor, 0, combo.Action) : null;

    public static List<ActionLogicData> GetLogicListBySkillList(string actor, List<int> skillList, List<ActionLogicData> inputActionList)
    {
        var found = new List<ActionLogicData>();
        var walk = Walk(actor, found);
        foreach (var skill in skillList)
        {
            if (skill != 0)
                walk.Follow(inputActionList, GameLogic.GetActorCmdList(skill));
        }
        return found;
    }

    public static List<ActionLogicData> GetLogicListByCmd(string actor, string cmd, List<ActionLogicData> inputActionList)
    {
        var found = new List<ActionLogicData>();
        Walk(actor, found).Follow(inputActionList, GameLogic.String2InputCmdEnumList(cmd));
        return found;
    }

    public static void RecurseLogicData(ActionLogicData? logicData, List<InputCmdEnum>? cmdListCfg, List<ActionLogicData> loadList, int addRoleID, string actor) =>
        Walk(actor, loadList).Follow(logicData, cmdListCfg, addRoleID);

    /// <summary>Lets the pool prepare the effects of these actions.</summary>
    /// <param name="mainLoad">With type 2 also those of all skills of the actor.</param>
    /// <param name="loadType">Above 0 it counts from now on.</param>
    public static void PreLoadGameActorEffect(ActorProcess process, List<ActionLogicData> dataList, bool mainLoad, int loadType)
    {
        if (loadType > 0)
            GameDefine.g_LoadEffectType = loadType;
        foreach (var action in dataList)
        {
            if (loadType == LoadAll || IsPreLoadAction(action))
                GameLogic.LoadLogicData(action, allEffect: true, persistent: true);
        }
        if (loadType != LoadSkills || !mainLoad)
            return;
        var id = process.GetActorID();
        var skills = Array.ConvertAll(_cards, cards => GameLogic.GetSkillIDList(id, cards.Plain, cards.Special));
        foreach (var list in (List<int>[])[.. skills, GameLogic.GetSkillIDByActorLink(process.m_gameInfo.m_linkID, id)])
        {
            foreach (var action in process.GetLogicListBySkillList(list))
                GameLogic.LoadLogicData(action, allEffect: false, persistent: true);
        }
    }

    private static ActionWalk Walk(string actor, List<ActionLogicData> found) =>
        new(found, (role, action) => GetActionLogicData(actor, role, action), CharactersOf(actor));

    /// <summary>The characters whose actions an actor's file brings along.</summary>
    private static int[] CharactersOf(string actor) =>
        [.. (_addedByFile.GetValueOrDefault(actor) ?? []).Select(static action => int.Parse(action.name.AsSpan(0, action.name.IndexOf('_')))).Distinct()];
}
