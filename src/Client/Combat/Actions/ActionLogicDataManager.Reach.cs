using Zvk.Client.Combat.Actors;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

// Finds the actions that skills lead to, and registers their effects.
public static partial class ActionLogicDataManager
{
    /// <summary>A load type: the effects of all given actions.</summary>
    private const int LoadAll = 1;

    /// <summary>A load type: also the effects of all skills that the actor's cards can show.</summary>
    private const int LoadSkills = 2;

    /// <summary>The numbers of plain and special cards for which actors have skills.</summary>
    private static readonly (int Plain, int Special)[] _cardCounts = [(1, 0), (2, 0), (0, 1)];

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
        var collector = CollectorFor(actor, found);
        foreach (var skill in skillList)
        {
            if (skill != 0)
                collector.Collect(inputActionList, GameLogic.GetActorCmdList(skill));
        }
        return found;
    }

    public static List<ActionLogicData> GetLogicListByCmd(string actor, string cmd, List<ActionLogicData> inputActionList)
    {
        var found = new List<ActionLogicData>();
        CollectorFor(actor, found).Collect(inputActionList, GameLogic.String2InputCmdEnumList(cmd));
        return found;
    }

    public static void RecurseLogicData(ActionLogicData? logicData, List<InputCmdEnum>? cmdListCfg, List<ActionLogicData> loadList, int addRoleID, string actor) =>
        CollectorFor(actor, loadList).Collect(logicData, cmdListCfg, addRoleID);

    /// <summary>Registers the effects of these actions with the pool, which loads them later.</summary>
    /// <param name="mainLoad">With load type 2 include the effects of all skills of the actor.</param>
    /// <param name="loadType">Above 0 it also becomes <see cref="GameDefine.g_LoadEffectType"/>.</param>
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
        var skills = Array.ConvertAll(_cardCounts, cards => GameLogic.GetSkillIDList(id, cards.Plain, cards.Special));
        foreach (var list in (List<int>[])[.. skills, GameLogic.GetSkillIDByActorLink(process.m_gameInfo.m_linkID, id)])
        {
            foreach (var action in process.GetLogicListBySkillList(list))
                GameLogic.LoadLogicData(action, allEffect: false, persistent: true);
        }
    }

    private static ActionCollector CollectorFor(string actor, List<ActionLogicData> found) =>
        new(found, (role, action) => GetActionLogicData(actor, role, action), CharactersOf(actor));

    /// <summary>The characters of all roles that an actor's file adds.</summary>
    private static int[] CharactersOf(string actor) =>
        [.. (_addedActionsOfFile.GetValueOrDefault(actor) ?? []).Select(static action => int.Parse(action.name.AsSpan(0, action.name.IndexOf('_')))).Distinct()];
}
