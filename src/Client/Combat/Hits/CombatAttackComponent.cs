/*
 * Passes touches of the neighbouring collider to a single handler; setting another replaces it.
 * The collider must exist before OnCreated, which subscribes to it.
 */
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Combat.Hits;

public delegate void OnHitHandlerDelegate(SceneObject touched);

/// <summary>Reports in each fixed step which objects the collider beside it touches.</summary>
public sealed class CombatAttackComponent : Component
{
    public OnHitHandlerDelegate? mHitHandler;

    public void SetHitHandler(OnHitHandlerDelegate handler) => mHitHandler = handler;

    protected override void OnCreated() => Get<Collider>()!.Touching += CheckAttack;

    private void CheckAttack(Collider other)
    {
        // Objects under the same parent are ignored, so siblings never hit each other.
        if (other.Owner.Parent != Owner.Parent)
            mHitHandler?.Invoke(other.Owner);
    }
}
