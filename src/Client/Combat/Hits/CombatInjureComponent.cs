using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Hits;

public delegate void OnHurtHandlerDelegate(AttackCommand command);

/// <summary>Stands on a collider in which an actor or a bullet can be hit, and passes on its hits.</summary>
public sealed class CombatInjureComponent : Component
{
    public OnHurtHandlerDelegate? mCombatInjureHandler;

    public void SetCombatInjureHandler(OnHurtHandlerDelegate handler) => mCombatInjureHandler = handler;

    public void NotifyCombatInjure(AttackCommand command) => mCombatInjureHandler?.Invoke(command);
}
