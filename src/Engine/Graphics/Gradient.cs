using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Colours at equal steps from 0 to 1, blended in between. In templates: "#FFF6DF, #B0D9DA, #7FB7BE00"; the last two digits are the
/// opacity.
/// </summary>
[OwnedData]
public sealed class Gradient
{
    public Gradient() { }

    public Gradient(params IEnumerable<Color> colors) => Colors = [.. colors];

    public List<Color> Colors { get; set; } = [];

    /// <summary>White when there are no colours.</summary>
    public Color Evaluate(float time)
    {
        if (Colors.Count == 0)
            return Color.White;
        var position = Math.Clamp(time, 0, 1) * (Colors.Count - 1);
        var step = Math.Min((int)position, Colors.Count - 1);
        return step == Colors.Count - 1 ? Colors[step] : Color.Lerp(Colors[step], Colors[step + 1], position - step);
    }

    public static bool TryParse(string text, out Gradient? gradient)
    {
        gradient = new();
        foreach (var part in text.Split(',', StringSplitOptions.TrimEntries))
        {
            if (!Color.TryParse(part, out var color))
            {
                gradient = null;
                return false;
            }
            gradient.Colors.Add(color);
        }
        return true;
    }
}
