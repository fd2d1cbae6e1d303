using System.Numerics;

namespace Zvk.Client.Combat.States;

public sealed class ActorStateWalk : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (pManager.UpdateActionCommand() || pManager.UpdateDrop())
            return;
        var way = pManager.GetMoveDirection();
        if (way == Vector2.Zero)
        {
            pManager.SendStandByActionCommand();
            return;
        }
        if (pManager.mDirectionChangeX)
        {
            pManager.SendWalkActionCommand(way, empty: false);
            return;
        }
        // Deeper into the picture or out of it: the legs go on.
        if (pManager.mDirectionChangeZ)
            pManager.SendWalkActionCommand(way, empty: true);
        if (pManager.IsAnimationFinish(1) && !pManager.UpdateNextAction())
            pManager.SendWalkActionCommand(way, empty: false);
    }

    /// <summary>From one walk to the next the way goes on.</summary>
    public override void EndState()
    {
        if (pManager.NextState != this)
            pManager.StopAutoMove();
    }
}
