using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>What a fight asks its scripts.</summary>
public sealed class FightLuaLogic : SingletonBehaviour<FightLuaLogic>
{
    /// <summary>The functions of the round script.</summary>
    public LuaTable? mFightRoundSandBox;

    /// <summary>An actor falls: scripts show it.</summary>
    public Action<ActorProcess>? ActorEffect;

    public bool NoDamage() => FightConfig.Instance?.NoDeadMode == true;
}
