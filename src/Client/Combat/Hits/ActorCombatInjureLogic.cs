using Zvk.Client.Combat.Actors;

namespace Zvk.Client.Combat.Hits;

/// <summary>What a hit does to an actor.</summary>
public sealed class ActorCombatInjureLogic
{
    public void InitActorCombat(ActorProcess process) { }

    public void ProcessCombatInjure(AttackCommand command) { }
}
