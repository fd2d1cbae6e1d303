using Zvk.Client.Combat.Actions;

namespace Zvk.Client.Combat.Actors;

// Finds the actions that the actor's skills lead to, so that their effects are loaded in time.
public sealed partial class ActorProcess
{
    /// <summary>The result of the last search. The next one reuses the list: callers that keep it copy it.</summary>
    private readonly List<ActionLogicData> _reached = [];
    private ActionCollector? _collector;

    private ActionCollector Collector => _collector ??= new(
        _reached, (role, action) => role == 0 ? m_stateManager.GetActionLogicData(action) : m_stateManager.GetAddRoleLogicData(role, action), controlled: []);

    public void PreLoadEffectResource()
    {
        foreach (var action in m_gameInfo.IsWeapon ? GetLogicListByCmd(m_gameInfo.m_weaponCmd) : GetLogicListBySkillList(_skills))
            GameLogic.LoadLogicData(action, allEffect: true, persistent: false);
    }

    public List<ActionLogicData> GetLogicListByCmd(string cmd)
    {
        _reached.Clear();
        Collector.Collect(m_stateManager.InputActions, GameLogic.String2InputCmdEnumList(cmd));
        return _reached;
    }

    public List<ActionLogicData> GetLogicListBySkillList(List<int> skillList)
    {
        _reached.Clear();
        foreach (var skill in skillList)
        {
            if (skill != 0)
                Collector.Collect(m_stateManager.InputActions, GameLogic.GetActorCmdList(skill));
        }
        return _reached;
    }
}
