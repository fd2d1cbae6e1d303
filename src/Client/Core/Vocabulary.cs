using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;

namespace Zvk.Client.Core;

/// <summary>
/// The names that templates use: component classes and object layers. The game and the packer declare them before they
/// read the first template.
/// </summary>
public static class Vocabulary
{
    /// <summary>From layer 1 on.</summary>
    private static readonly string[] _layers = ["UI", "UIModel", "ColliderObject", "ColliderPlane"];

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
    }
}
