using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>What a fight asks its scripts.</summary>
public sealed class FightLuaLogic : SingletonBehaviour<FightLuaLogic>
{
    /// <summary>An actor falls: scripts show it.</summary>
    public Action<ActorProcess>? ActorEffect;

    public bool NoDamage() => FightConfig.Instance?.NoDeadMode == true;
}
