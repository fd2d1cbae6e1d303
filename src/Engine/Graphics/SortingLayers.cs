using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Engine.Graphics;

/// <summary>The named sorting layers, back to front. The game declares them once at start.</summary>
public static class SortingLayers
{
    private static string[] _names = ["Default"];

    /// <summary>At most 127, the rearmost first.</summary>
    public static void Declare(params ReadOnlySpan<string> names)
    {
        if (names.Length is 0 or > 127)
            throw new ArgumentException("There must be 1 to 127 sorting layers", nameof(names));
        _names = names.ToArray();
        Renderers.ChangeAll();
    }

    /// <summary>The position of a layer from the back. Names that were never declared count as the rearmost layer.</summary>
    internal static int Rank(string name) => Math.Max(0, Array.IndexOf(_names, name));
}
