using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Engine.Templates;
using Zvk.Widgets;

namespace Zvk.Client.Core.Start;

/// <summary>
/// The names that templates use: component classes and object layers, with who meets whom. The game and the packer
/// declare them before they read the first template.
/// </summary>
public static class Vocabulary
{
    /// <summary>From layer 1 on.</summary>
    private static readonly string[] _layers =
    [
        "UI", "UIModel", "AttackPlayer", "AttackMonster", "AttackObject", "AttackAll", "InjuredPlayer", "InjuredMonster", "InjuredObject",
        "InjuredAll", "ColliderPlayer", "ColliderMonster", "ColliderObject", "ColliderPlane", "ColliderWall", "ColliderToPlane",
        "ColliderToWall", "ColliderNothing", "ParticleBack", "ParticleForward", "SceneMain", "SceneFront", "RenderTexture",
    ];

    /// <summary>
    /// All other pairs pass through each other; rays find everybody. Players of both teams do too, or a walk to the enemy's
    /// second row would end at the first.
    /// </summary>
    private static readonly (string Layer, string[] Meets)[] _meetings =
    [
        ("AttackPlayer", ["InjuredMonster", "InjuredObject", "InjuredAll"]),
        ("AttackMonster", ["InjuredPlayer", "InjuredAll"]),
        ("AttackObject", ["InjuredPlayer", "InjuredMonster", "InjuredAll"]),
        ("AttackAll", ["InjuredPlayer", "InjuredMonster", "InjuredObject", "InjuredAll"]),
        ("ColliderPlayer", ["ColliderPlane", "ColliderWall", "ColliderMonster", "ColliderObject"]),
        ("ColliderMonster", ["ColliderPlane", "ColliderWall", "ColliderObject"]),
        ("ColliderToPlane", ["ColliderPlane"]),
        ("ColliderToWall", ["ColliderWall", "ColliderPlane"]),
    ];

    /// <summary>Back to front.</summary>
    private static readonly string[] _sortingLayers =
    [
        "Default", "SKY", "BACKGROUND", "SCREEN_EFFECT_BEHIND", "SHADOW", "EFFECT_BEHIND", "ROLE_BEHIND", "CHARACTOR", "BOSS",
        "PARTNER", "HERO", "ROLE_FRONT", "EFFECT_FRONT", "SCREEN_EFFECT_FRONT", "HUD",
    ];

    public static void Declare()
    {
        SortingLayers.Declare(_sortingLayers);
        ComponentTypes.Add(typeof(Panel).Assembly);
        ComponentTypes.Add(typeof(Vocabulary).Assembly);
        for (var i = 0; i < _layers.Length; i++)
            Layers.SetName(i + 1, _layers[i]);
        LayerPairs.SetAll(false);
        foreach (var (layer, meets) in _meetings)
        {
            foreach (var other in meets)
                LayerPairs.Set(Layers.Find(layer), Layers.Find(other), true);
        }
    }
}
