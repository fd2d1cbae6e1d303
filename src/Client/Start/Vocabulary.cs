using Zvk.Client.Combat.Hits;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using static Zvk.Client.Combat.GameLogic;

namespace Zvk.Client.Start;

/// <summary>
/// The names that templates use: component classes, object layers and sorting layers. The game and the packer
/// declare them before they read the first template.
/// </summary>
public static class Vocabulary
{
    /// <summary>The object layers, from layer 1 on.</summary>
    private static readonly string[] _layers =
    [
        g_LayerUINormal, g_LayerUIModel, g_LayerAttackPlayer, g_LayerAttackMonster, g_LayerAttackObject, g_LayerAttackAll,
        g_LayerInjuredPlayer, g_LayerInjuredMonster, g_LayerInjuredObject, g_LayerInjuredAll, g_LayerColliderPlayer, g_LayerColliderMonster,
        g_LayerColliderObject, g_LayerColliderPlane, g_LayerColliderWall, g_LayerColliderToPlane, g_LayerColliderToWall,
        g_LayerColliderNothing, g_LayerParticleBack, g_LayerParticleForward, g_LayerSceneMain, g_LayerSceneFront, g_LayerRenderTexture,
    ];

    /// <summary>The sorting layers, from back to front.</summary>
    private static readonly string[] _sortingLayers =
    [
        g_DEFAULT, g_SKY, g_BACKGROUND, g_SCREEN_EFFECT_BEHIND, g_SHADOW, g_EFFECT_BEHIND, g_ROLE_BEHIND, g_CHARACTOR, g_BOSS,
        g_PARTNER, g_HERO, g_ROLE_FRONT, g_EFFECT_FRONT, g_SCREEN_EFFECT_FRONT, "HUD",
    ];

    public static void Declare()
    {
        SortingLayers.Declare(_sortingLayers);
        DeclareComponents();
        for (var i = 0; i < _layers.Length; i++)
            Layers.SetName(i + 1, _layers[i]);
        FightContacts.Declare();
    }

    /// <summary>The slowest part of <see cref="Declare"/>. It may be called earlier, also on another thread.</summary>
    public static void DeclareComponents()
    {
        ComponentTypes.Add(typeof(Panel).Assembly);
        ComponentTypes.Add(typeof(Vocabulary).Assembly);
    }
}
