using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using static Zvk.Client.Combat.GameLogic;

namespace Zvk.Client.Combat.Hits;

/// <summary>
/// Which layers can touch each other. All others pass through each other, but rays find everything. Players of both teams pass through each
/// other too, or a walk to the enemy's second row would end at the first.
/// </summary>
internal static class FightContacts
{
    private static readonly (string Layer, string[] Others)[] _contacts =
    [
        (g_LayerAttackPlayer, [g_LayerInjuredMonster, g_LayerInjuredObject, g_LayerInjuredAll]),
        (g_LayerAttackMonster, [g_LayerInjuredPlayer, g_LayerInjuredAll]),
        (g_LayerAttackObject, [g_LayerInjuredPlayer, g_LayerInjuredMonster, g_LayerInjuredAll]),
        (g_LayerAttackAll, [g_LayerInjuredPlayer, g_LayerInjuredMonster, g_LayerInjuredObject, g_LayerInjuredAll]),
        (g_LayerColliderPlayer, [g_LayerColliderPlane, g_LayerColliderWall, g_LayerColliderMonster, g_LayerColliderObject]),
        (g_LayerColliderMonster, [g_LayerColliderPlane, g_LayerColliderWall, g_LayerColliderObject]),
        (g_LayerColliderToPlane, [g_LayerColliderPlane]),
        (g_LayerColliderToWall, [g_LayerColliderWall, g_LayerColliderPlane]),
    ];

    /// <summary>Call it after the layers have been named.</summary>
    public static void Declare()
    {
        LayerPairs.SetAll(false);
        foreach (var (layer, others) in _contacts)
        {
            foreach (var other in others)
                LayerPairs.Set(Layers.Find(layer), Layers.Find(other), true);
        }
    }
}
