using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Events;

namespace Zvk.Client.Combat.Flow;

/// <summary>Events between a fight, its actors and its windows.</summary>
internal static class FightEvents
{
    /// <summary>The id of an actor, and the phase of its death, an <see cref="ActorDeath"/>.</summary>
    public static readonly NamedEvent<int, int> ActorDead = new("FightBase_ActorDead");

    /// <summary>An attacker starts to carry its victim: its id, the victim's offset in hundredths of a unit, and the victim.</summary>
    public static readonly NamedEvent<int, Vector2, ActorProcess> ActorBind = new("FightBase_ActorBind");

    /// <summary>An actor needs a new target: the actor, and the seat to aim at.</summary>
    public static readonly NamedEvent<ActorProcess, int> AITarget = new("FightRoundBase_AITarget");

    /// <summary>The id of an actor, the share of its health that is left, and the health itself.</summary>
    public static readonly NamedEvent<int, float, int> HpChange = new("FightUI_HpChange");

    /// <summary>A temporary time scale, and how many real seconds it lasts.</summary>
    public static readonly NamedEvent<float, float> ActorTimeScale = new("FightBase_ActorTimeScale");

    /// <summary>The new opacity of actors, and which ones it is for, a <see cref="Schema.SceneFadeEnum"/>.</summary>
    public static readonly NamedEvent<float, int> ActorAlpha = new("FightRoundBase_ActorAlpha");

    /// <summary>
    /// The new opacity of what stands in front of the actors, and the type of the fade, a <see cref="Schema.SceneFadeEnum"/>.
    /// </summary>
    public static readonly NamedEvent<float, int> SceneAlpha = new("FightUI_SceneAlpha");

    public static readonly NamedEvent<bool> BackgroundCamera = new("FightUI_SetBGCamera");

    public static readonly NamedEvent<int> GameRound = new("FightUI_ShowGameRound");

    /// <summary>Shows or hides the display over an actor's head.</summary>
    public static NamedEvent<bool> HeadVisible(int uniqueID) => new($"OnRoleUIEffect{uniqueID}");
}
