using Zvk.Client.Core.Events;

namespace Zvk.Client.Combat.Hits;

/// <summary>Events for windows and scripts about hits.</summary>
internal static class HitEvents
{
    /// <summary>Team and seat of the victim, the change of its health, and whether the hit was critical.</summary>
    public static readonly NamedEvent<int, int, int, bool> Damage = new("CombatInjureDamage");

    /// <summary>The team of the victim, the health that it has lost, and whether the hit was critical.</summary>
    public static readonly NamedEvent<int, int, bool> Hurt = new("FightUI_HurtVal");

    /// <summary>How many more hits the player has landed.</summary>
    public static readonly NamedEvent<int> Combo = new("FightUI_Combo");
}
