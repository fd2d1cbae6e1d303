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

    public static void Declare()
    {
        ComponentTypes.Add(typeof(Panel).Assembly);
        ComponentTypes.Add(typeof(Vocabulary).Assembly);
        for (var i = 0; i < _layers.Length; i++)
            Layers.SetName(i + 1, _layers[i]);
    }
}
