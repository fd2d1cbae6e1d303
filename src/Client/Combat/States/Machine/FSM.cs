namespace Zvk.Client.Combat.States.Machine;

public delegate void CurStateChangedEventHandler(FSM sender);

/// <summary>
/// A state machine: named states, and transitions between them that hang on the machine's parameters. What doesn't fit (an unknown
/// name, a value of the wrong kind) throws before anything has changed. All happens at once: handlers and states may change the
/// state again within their call.
/// </summary>
public partial class FSM(string name)
{
    private readonly Dictionary<string, State> _states = [];
    private readonly Dictionary<Type, State> _statesByType = [];
    private State? _global;

    public FSM() : this("FSM") { }

    /// <summary>The old state has been left, the new one not yet entered.</summary>
    public event CurStateChangedEventHandler? CurStateChangedEvent;

    public BlackBoard Blackboard { get; } = new();

    /// <summary>Null before the first change.</summary>
    public State? CurState { get; private set; }
    public State? LastState { get; private set; }

    /// <summary>Where the machine goes, for a state that is being left.</summary>
    public State? NextState { get; private set; }

    public override string ToString() => $"fsm : {name}";

    /// <summary>Does nothing when there is one of that name.</summary>
    public void AddState(State state)
    {
        if (_states.ContainsKey(state.Name))
            return;
        state.InitState(this);
        _states[state.Name] = state;
        _statesByType[state.GetType()] = state;
    }

    /// <summary>The current state stays current.</summary>
    public void RemoveState(State? state)
    {
        if (state is not null && _states.Remove(state.Name))
            _statesByType.Remove(state.GetType());
    }

    public State? GetState(string name) => _states.GetValueOrDefault(name);

    public State GetState<T>() where T : State => _statesByType[typeof(T)];

    /// <summary>Changes the state. The current one, if named, is left and entered again.</summary>
    public void ChangeState(string stateName) => Change(_states[stateName]);

    public void ChangeState<T>() where T : State => Change(_statesByType[typeof(T)]);

    public void RevertToPreState()
    {
        if (LastState is { } last)
            ChangeState(last.Name);
    }

    /// <summary>A state that runs before the current one, whichever that is. The one before it isn't left.</summary>
    public void SetGlobalState(State? state)
    {
        _global = state;
        state?.EnterState(this);
    }

    public void UpdateState(float delta)
    {
        _global?.TickState(this, delta);
        _global?.Update(this);
        CurState?.TickState(this, delta);
        CurState?.Update(this);
    }

    // Each step reads the states anew: whoever is called may have changed them.
    private void Change(State target)
    {
        NextState = target;
        LastState = CurState;
        CurState?.LeaveState(this);
        CurState = NextState;
        CurStateChangedEvent?.Invoke(this);
        CurState.EnterState(this);
    }
}
