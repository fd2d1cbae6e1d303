using Zvk.Client.Combat.States.Machine;

namespace Zvk.Client.Combat.States;

/// <summary>
/// A state of an actor, such as standing, walking or attacking. A state never changes the machine itself: in each step it may start one
/// action, and the type of that action decides the next state. When the call that starts it returns, this state has been left already.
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

    /// <summary>When the animation has ended, starts what follows: the next action, a fall, walking or standing.</summary>
    protected void UpdateAfterAnimation()
    {
        if (!pManager.IsAnimationFinish(1) || pManager.UpdateNextAction() || pManager.UpdateDrop())
            return;
        pManager.UpdateRunOrStand();
    }
}
