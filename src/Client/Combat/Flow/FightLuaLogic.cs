using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>What a fight asks its scripts.</summary>
public sealed class FightLuaLogic : SingletonBehaviour<FightLuaLogic>
{
    /// <summary>The functions of the round script.</summary>
    public LuaTable? mFightRoundSandBox;

    /// <summary>An actor falls: scripts show it.</summary>
    public Action<ActorProcess>? ActorEffect;

    /// <summary>
    /// How much a hit hurts: skill and action of the attacker, team and seat of the victim, and a list for effects to add. It answers in the
    /// form of a <see cref="DamageOutput"/>; without an answer the hit does no harm.
    /// </summary>
    public Func<int, string, int, int, List<EffectObjectData>, LuaTable?>? GetDamageResult;

    /// <summary>Lets a number rise over somebody: the windows of the fight watch for them.</summary>
    /// <param name="type">1 and 2 for the two parts of a damage, 3 for healing.</param>
    public void FightRoundHudText(int type, int val, ActorProcess ap, bool critical, bool showZero, object? param)
    {
        var number = LuaManager.Instance!.NewTable();
        number.Set("type", type);
        number.Set("val", val);
        number.Set("actorProcess", ap);
        number.Set("critical", critical);
        number.Set("showZero", showZero);
        if (param is not null)
            number.Set("param", param);
        SetData("FightUI/HudText", number);
    }

    public bool NoDamage() => FightConfig.Instance?.NoDeadMode == true;
}
