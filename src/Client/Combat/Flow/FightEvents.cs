using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Events;

namespace Zvk.Client.Combat.Flow;

/// <summary>What a fight, those who stand in it and its windows tell each other.</summary>
internal static class FightEvents
{
    /// <summary>Who, and how far it has come with dying: <see cref="ActorDeath"/>.</summary>
    public static readonly NamedEvent<int, int> ActorDead = new("FightBase_ActorDead");

    /// <summary>The attacker takes hold of its victim, so far from itself.</summary>
    public static readonly NamedEvent<int, Vector2, ActorProcess> ActorBind = new("FightBase_ActorBind");

    /// <summary>Somebody looks for a target by chance.</summary>
    public static readonly NamedEvent<ActorProcess, int> AITarget = new("FightRoundBase_AITarget");

    /// <summary>Who, which part of all health is left, and how much that is.</summary>
    public static readonly NamedEvent<int, float, int> HpChange = new("FightUI_HpChange");

    /// <summary>How fast time goes for a while, and how many real seconds that lasts.</summary>
    public static readonly NamedEvent<float, float> ActorTimeScale = new("FightBase_ActorTimeScale");

    /// <summary>How much is seen of the fighters, and whom that concerns: a <see cref="Schema.SceneFadeEnum"/>.</summary>
    public static readonly NamedEvent<float, int> ActorAlpha = new("FightRoundBase_ActorAlpha");

    /// <summary>How much is seen of what stands before the fighters, and whom that concerns.</summary>
    public static readonly NamedEvent<float, int> SceneAlpha = new("FightUI_SceneAlpha");

    public static readonly NamedEvent<bool> BackgroundCamera = new("FightUI_SetBGCamera");

    public static readonly NamedEvent<int> GameRound = new("FightUI_ShowGameRound");

    /// <summary>What stands over somebody's head comes or goes.</summary>
    public static NamedEvent<bool> HeadVisible(int uniqueID) => new($"OnRoleUIEffect{uniqueID}");
}
