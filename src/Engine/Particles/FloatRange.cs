using System.Globalization;

namespace Zvk.Engine.Particles;

/// <summary>Anywhere between two numbers. In templates: "0.5 0.8", or one number for exactly that.</summary>
public readonly record struct FloatRange(float Min, float Max)
{
    public static implicit operator FloatRange(float value) => new(value, value);

    public static FloatRange operator *(FloatRange range, float factor) => new(range.Min * factor, range.Max * factor);

    /// <summary>The place between both ends, from 0 to 1.</summary>
    public float At(float place) => Min + (Max - Min) * place;

    public static bool TryParse(string text, out FloatRange range)
    {
        range = default;
        var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (words.Length is not (1 or 2) || !TryRead(words[0], out var min) || !TryRead(words[^1], out var max))
            return false;
        range = new(min, max);
        return true;
    }

    private static bool TryRead(string word, out float number) =>
        float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out number);
}
