/*
 * Once neither drop check reports true and the animation has finished, a next action wins over
 * standby.
 */
namespace Zvk.Client.Combat.States;

/// <summary>The actor poses.</summary>
public sealed class ActorStatePose : ActorStateImpl
{
    public override void UpdateState(float delta)
    {
        if (!pManager.UpdateDrop() && !pManager.UpdateDropEnd() && pManager.IsAnimationFinish(1) && !pManager.UpdateNextAction())
            pManager.SendStandByActionCommand();
    }
}
