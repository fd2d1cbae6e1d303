using Zvk.Client.Combat.States.Machine;

namespace Zvk.Client.Combat.States;

/// <summary>
/// What an actor does, roughly. A state never changes the machine itself: in each step it may start one action, and the type of that
/// decides the next state. When the call returns, this state has been left already.
/// </summary>
public abstract class ActorStateImpl : State
{
    protected ActorStateManager pManager { get; private set; } = null!;

    public sealed override void InitState(FSM fsm) => pManager = (ActorStateManager)fsm;

    public sealed override void EnterState(FSM fsm) => BeginState();

    public sealed override void LeaveState(FSM fsm) => EndState();

    public sealed override void TickState(FSM fsm, float delta) => UpdateState(delta);

    public virtual void BeginState() { }

    public virtual void EndState() { }

    public virtual void UpdateState(float delta) { }

    /// <summary>What follows an action that has been played: its next one, a fall, or walking or standing.</summary>
    protected void GoOn()
    {
        if (!pManager.IsAnimationFinish(1) || pManager.UpdateNextAction() || pManager.UpdateDrop())
            return;
        pManager.UpdateRunOrStand();
    }
}
