using System.Numerics;

namespace Zvk.Client.Combat.States;

/// <summary>The actor walks, in the direction of the pad or to a target.</summary>
public sealed class ActorStateWalk : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (pManager.UpdateActionCommand() || pManager.UpdateDrop())
            return;
        var direction = pManager.GetMoveDirection();
        if (direction == Vector2.Zero)
        {
            pManager.SendStandByActionCommand();
            return;
        }
        if (pManager.mDirectionChangeX)
        {
            pManager.SendWalkActionCommand(direction, empty: false);
            return;
        }
        // The actor keeps its facing, so the animation goes on.
        if (pManager.mDirectionChangeZ)
            pManager.SendWalkActionCommand(direction, empty: true);
        if (pManager.IsAnimationFinish(1) && !pManager.UpdateNextAction())
            pManager.SendWalkActionCommand(direction, empty: false);
    }

    /// <summary>A walk to a target continues when one walk follows another.</summary>
    public override void EndState()
    {
        if (pManager.NextState != this)
            pManager.StopAutoMove();
    }
}
