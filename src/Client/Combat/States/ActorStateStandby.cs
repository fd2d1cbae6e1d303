/*
 * Each update tries an action command, then the two drop checks, and the first that returns true
 * ends it.
 */
using System.Numerics;

namespace Zvk.Client.Combat.States;

/// <summary>The actor stands and waits for an input.</summary>
public sealed class ActorStateStandby : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (pManager.UpdateActionCommand() || pManager.UpdateDrop() || pManager.UpdateDropEnd())
            return;
        // Movement wins over a finished animation.
        if (pManager.GetMoveDirection() != Vector2.Zero)
            pManager.UpdateRunOrStand();
        else if (pManager.IsAnimationFinish(1) && !pManager.UpdateNextAction())
            pManager.SendStandByActionCommand();
    }
}
