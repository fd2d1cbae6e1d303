using Zvk.Client.Combat.Actions;

namespace Zvk.Client.Combat.Actors;

// Which actions are to come, so that their effects are ready.
public sealed partial class ActorProcess
{
    /// <summary>The answer of the last question: whoever keeps it copies it.</summary>
    private readonly List<ActionLogicData> _reached = [];
    private ActionWalk? _walk;

    private ActionWalk Walk => _walk ??= new(
        _reached, (role, action) => role == 0 ? m_stateManager.GetActionLogicData(action) : m_stateManager.GetAddRoleLogicData(role, action), controlled: []);

    public void PreLoadEffectResource()
    {
        foreach (var action in m_gameInfo.IsWeapon ? GetLogicListByCmd(m_gameInfo.m_weaponCmd) : GetLogicListBySkillList(_skills))
            GameLogic.LoadLogicData(action, allEffect: true, persistent: false);
    }

    public List<ActionLogicData> GetLogicListByCmd(string cmd)
    {
        _reached.Clear();
        Walk.Follow(m_stateManager.InputActions, GameLogic.String2InputCmdEnumList(cmd));
        return _reached;
    }

    public List<ActionLogicData> GetLogicListBySkillList(List<int> skillList)
    {
        _reached.Clear();
        foreach (var skill in skillList)
        {
            if (skill != 0)
                Walk.Follow(m_stateManager.InputActions, GameLogic.GetActorCmdList(skill));
        }
        return _reached;
    }
}
