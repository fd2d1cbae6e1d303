using System.Numerics;

namespace Zvk.Client.Combat.States;

/// <summary>The actor runs, which scripts start. It neither turns nor starts to run again by itself.</summary>
public sealed class ActorStateRun : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (pManager.UpdateComboCommand() || pManager.UpdateDrop())
            return;
        if (pManager.GetMoveDirection() == Vector2.Zero)
            pManager.SendStandByActionCommand();
        else if (!pManager.mDirectionChangeX && pManager.IsAnimationFinish(1))
            pManager.UpdateNextAction();
    }

    public override void EndState()
    {
        if (pManager.NextState == this)
            return;
        pManager.mInDashInputMode = false;
        pManager.StopAutoMove();
    }
}
