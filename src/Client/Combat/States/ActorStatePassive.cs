namespace Zvk.Client.Combat.States;

/// <summary>Something was done to the actor.</summary>
public sealed class ActorStatePassive : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (!pManager.UpdateDropEnd() && !pManager.UpdateComboCommand())
            GoOn();
    }
}
