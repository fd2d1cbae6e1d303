using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Hits;

public delegate void OnHurtHandlerDelegate(AttackCommand command);

/// <summary>A box in which somebody can be hit.</summary>
public sealed class CombatInjureComponent : Component
{
    public OnHurtHandlerDelegate? mCombatInjureHandler;

    public void SetCombatInjureHandler(OnHurtHandlerDelegate handler) => mCombatInjureHandler = handler;

    public void NotifyCombatInjure(AttackCommand command) => mCombatInjureHandler?.Invoke(command);
}
