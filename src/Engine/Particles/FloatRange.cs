using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

/// <summary>A range from which numbers are chosen. In templates: "0.5 0.8", or a single number.</summary>
public readonly record struct FloatRange(float Min, float Max)
{
    public static implicit operator FloatRange(float value) => new(value, value);

    public static FloatRange operator *(FloatRange range, float factor) => new(range.Min * factor, range.Max * factor);

    /// <summary>The number at a fraction of the range, from 0 to 1.</summary>
    public float At(float fraction) => Min + (Max - Min) * fraction;

    public static bool TryParse(string text, out FloatRange range)
    {
        var ends = ValueText.Numbers(text);
        range = ends is [var min, ..] ? new(min, ends[^1]) : default;
        return ends is { Length: 1 or 2 };
    }
}
