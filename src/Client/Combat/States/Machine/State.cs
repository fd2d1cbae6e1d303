namespace Zvk.Client.Combat.States.Machine;

/// <summary>A state, named like its class. Its transitions are only checked after a parameter has changed.</summary>
public abstract class State
{
    private readonly List<Transition> _transitions = [];
    private bool _dirty = true;

    protected State() => Name = GetType().Name;

    public string Name { get; }

    /// <summary>The first one whose conditions hold is taken.</summary>
    public IReadOnlyList<Transition> Transitions => _transitions;

    public override string ToString() => Name;

    /// <summary>Called once, when the state is added to a machine.</summary>
    public abstract void InitState(FSM fsm);

    public abstract void EnterState(FSM fsm);

    public abstract void LeaveState(FSM fsm);

    public abstract void TickState(FSM fsm, float delta);

    public void AddTransition(Transition transition)
    {
        if (!_transitions.Contains(transition))
            _transitions.Add(transition);
    }

    public void RemoveTransition(Transition transition) => _transitions.Remove(transition);

    public List<Transition> GetTransition(string src, string target) =>
        _transitions.FindAll(transition => transition.SrcStateName == src && transition.TargetStateName == target);

    /// <summary>Lets the next update check the transitions again.</summary>
    public void DirtyState() => _dirty = true;

    public void Update(FSM fsm)
    {
        if (!_dirty)
            return;
        _dirty = false;
        foreach (var transition in _transitions)
        {
            if (!transition.Check(fsm))
                continue;
            fsm.ChangeState(transition.TargetStateName);
            return;
        }
    }
}
