namespace Zvk.Client.Combat.States.Machine;

public delegate void CurStateChangedEventHandler(FSM sender);

/// <summary>
/// A state machine: named states, and transitions between them that depend on the machine's parameters. Wrong arguments, such as an unknown
/// name or a value of the wrong type, throw before anything has changed. Nothing is deferred: handlers and states may change the state
/// again while they are called.
/// </summary>
public partial class FSM(string name)
{
    private readonly Dictionary<string, State> _states = [];
    private readonly Dictionary<Type, State> _statesByType = [];
    private State? _global;

    public FSM() : this("FSM") { }

    /// <summary>Raised when the old state has been left and the new one hasn't been entered yet.</summary>
    public event CurStateChangedEventHandler? CurStateChangedEvent;

    public BlackBoard Blackboard { get; } = new();

    /// <summary>Null before the first change.</summary>
    public State? CurState { get; private set; }
    public State? LastState { get; private set; }

    /// <summary>The state that follows, for the one that is being left.</summary>
    public State? NextState { get; private set; }

    public override string ToString() => $"fsm : {name}";

    /// <summary>Does nothing when there is a state of that name already.</summary>
    public void AddState(State state)
    {
        if (_states.ContainsKey(state.Name))
            return;
        state.InitState(this);
        _states[state.Name] = state;
        _statesByType[state.GetType()] = state;
    }

    /// <summary>Removes a state. If it is the current one, it stays so until the next change.</summary>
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

    /// <summary>Sets a state that is updated before the current one, whichever that is. The global state before it isn't left.</summary>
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

    // NextState and CurState are read again after each call, which may have changed the state itself.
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
