using System.Globalization;
using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

// Parsers for the values of attributes.
public sealed partial class UIHtmlLabel
{
    public static class ColorParser
    {
        private static readonly Dictionary<string, Color> _names = new()
        {
            ["red"] = new(1, 0, 0),
            ["green"] = new(0, 1, 0),
            ["blue"] = new(0, 0, 1),
            ["white"] = new(1, 1, 1),
            ["black"] = new(0, 0, 0),
            ["yellow"] = new(1, 235 / 255f, 4 / 255f),
            ["cyan"] = new(0, 1, 1),
            ["magenta"] = new(1, 0, 1),
            ["gray"] = new(0.5f, 0.5f, 0.5f),
            ["grey"] = new(0.5f, 0.5f, 0.5f),
            ["clear"] = new(0, 0, 0, 0),
        };

        /// <summary>
        /// Reads a name, "#RRGGBB" or "#RRGGBBAA"; a wrong digit counts as F. For anything else it returns false, and red.
        /// </summary>
        public static bool TryParse(string colorString, out Color resultColor)
        {
            resultColor = _names["red"];
            if (!colorString.StartsWith('#'))
            {
                if (!_names.TryGetValue(colorString, out var named))
                    return false;
                resultColor = named;
                return true;
            }
            if (colorString.Length is not (7 or 9))
                return false;
            resultColor = new(Part(colorString, 1), Part(colorString, 3), Part(colorString, 5), colorString.Length == 9 ? Part(colorString, 7) : 1);
            return true;
        }

        private static float Part(string text, int at) => (Digit(text[at]) * 16 + Digit(text[at + 1])) / 255f;

        private static int Digit(char c) => char.IsAsciiHexDigit(c) ? Convert.ToInt32(c.ToString(), 16) : 15;
    }

    public static class Vector2Parser
    {
        /// <summary>Reads two whole numbers with a comma between them.</summary>
        public static bool TryParse(string vector2String, out Vector2 resultVector)
        {
            resultVector = Vector2.Zero;
            var parts = vector2String.Split(',');
            if (parts.Length != 2 || !TryReadWhole(parts[0], out var x) || !TryReadWhole(parts[1], out var y))
                return false;
            resultVector = new(x, y);
            return true;
        }
    }

    private static bool TryReadWhole(ReadOnlySpan<char> text, out int number) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out number);

    /// <summary>Reads a sign, digits and a decimal point. Exponents and infinity are refused.</summary>
    private static bool TryReadDecimal(ReadOnlySpan<char> text, out float number)
    {
        const NumberStyles form = NumberStyles.Integer | NumberStyles.AllowDecimalPoint;
        if (float.TryParse(text, form, CultureInfo.InvariantCulture, out number) && float.IsFinite(number))
            return true;
        number = 0;
        return false;
    }

    /// <summary>Returns false if the attribute is missing or empty.</summary>
    private static bool TryGet(HtmlChunkTag tag, string name, out string value)
    {
        value = tag.GetAttr(name) ?? "";
        return value != "";
    }

    private static void ReadColor(HtmlChunkTag tag, string name, ref Color color)
    {
        if (TryGet(tag, name, out var text) && ColorParser.TryParse(text, out var read))
            color = read;
    }

    /// <summary>A sprite of an atlas and how it is drawn. Used for backgrounds and for pictures in the text.</summary>
    internal struct Drawing()
    {
        /// <summary>Null if the source has no atlas before its point.</summary>
        public string? Atlas;

        public string? Sprite;
        public Color Color = Color.White;
        public SpriteType Type;
        public SpriteFlip Flip;

        public readonly bool IsComplete => !string.IsNullOrEmpty(Atlas) && !string.IsNullOrEmpty(Sprite);

        public void Read(HtmlChunkTag tag)
        {
            if (TryGet(tag, "src", out var source))
            {
                var point = source.IndexOf('.');
                Atlas = point < 0 ? null : source[..point];
                Sprite = source[(point + 1)..];
            }
            if (TryGet(tag, "flip", out var flip))
                Flip = flip switch { "x" => SpriteFlip.X, "y" => SpriteFlip.Y, "xy" => SpriteFlip.Both, _ => Flip };
            if (TryGet(tag, "type", out var type))
                Type = type switch { "simple" => SpriteType.Simple, "sliced" => SpriteType.Sliced, _ => Type };
            ReadColor(tag, "color", ref Color);
        }

        /// <summary>Shows the sprite on a widget, at the sprite's own size.</summary>
        public readonly void Show(SpriteWidget widget, int depth)
        {
            (widget.atlasPath, widget.spriteName) = (Atlas!, Sprite!);
            (widget.type, widget.flip, widget.color, widget.depth) = (Type, Flip, Color, depth);
            widget.SetNativeSize();
        }
    }
}
