namespace Zvk.Client.Combat.States;

/// <summary>The actor reacts to a hit.</summary>
public sealed class ActorStatePassive : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (!pManager.UpdateDropEnd() && !pManager.UpdateComboCommand())
            UpdateAfterAnimation();
    }
}
