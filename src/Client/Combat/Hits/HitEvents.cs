using Zvk.Client.Core.Events;

namespace Zvk.Client.Combat.Hits;

/// <summary>What windows and scripts hear of hits.</summary>
internal static class HitEvents
{
    /// <summary>Team and seat of the victim, what the script took or gave, and whether it was a lucky one.</summary>
    public static readonly NamedEvent<int, int, int, bool> Damage = new("CombatInjureDamage");

    /// <summary>The team of the victim, how much it lost, and whether that was a lucky one.</summary>
    public static readonly NamedEvent<int, int, bool> Hurt = new("FightUI_HurtVal");

    /// <summary>The player has landed so many more hits.</summary>
    public static readonly NamedEvent<int> Combo = new("FightUI_Combo");
}
