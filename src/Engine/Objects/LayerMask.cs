using System.Globalization;

namespace Zvk.Engine.Objects;

/// <summary>
/// A set of the 32 object layers, one bit for each. Templates write the names: "SceneMain, ColliderObject", "all but UI, UIModel",
/// "none".
/// </summary>
public readonly record struct LayerMask(int Bits)
{
    private const string AllBut = "all but ";

    public static implicit operator int(LayerMask mask) => mask.Bits;
    public static implicit operator LayerMask(int bits) => new(bits);

    /// <summary>False when there is no layer of one of the names.</summary>
    public static bool TryParse(string text, out LayerMask mask)
    {
        mask = 0;
        if (text == "none")
            return true;
        if (int.TryParse(text, CultureInfo.InvariantCulture, out var bits))
        {
            mask = bits;
            return true;
        }
        var others = text.StartsWith(AllBut, StringComparison.Ordinal);
        foreach (var name in (others ? text[AllBut.Length..] : text).Split(',', StringSplitOptions.TrimEntries))
        {
            if (Layers.Find(name) is not (>= 0 and var layer))
                return false;
            mask |= 1 << layer;
        }
        if (others)
            mask = ~mask.Bits;
        return true;
    }
}
