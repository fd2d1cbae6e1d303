namespace Zvk.Client.Combat.States;

public sealed class ActorStateDrop : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (!pManager.UpdateDropEnd() && !pManager.UpdateComboCommand())
            UpdateAfterAnimation();
    }
}
