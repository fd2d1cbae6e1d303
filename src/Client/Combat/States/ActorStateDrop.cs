namespace Zvk.Client.Combat.States;

/// <summary>The actor falls until it reaches the ground.</summary>
public sealed class ActorStateDrop : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (!pManager.UpdateDropEnd() && !pManager.UpdateComboCommand())
            UpdateAfterAnimation();
    }
}
