using System.Text;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Text;

/// <summary>
/// Reads the codes that style parts of a text: [b] [i] [u] [s] with their closing forms, [RRGGBB] or [RRGGBBAA] for a colour,
/// [-] to return to the previous colour. Anything else in brackets is text.
/// </summary>
public static class InlineCodes
{
    private const int LongestCode = 8;

    /// <summary>Adds the characters of a text with their styles. Without <paramref name="codes"/>, brackets are ordinary characters.</summary>
    public static void Read(string text, bool codes, List<Letter> letters)
    {
        var style = new Letter();
        List<Color?>? previousColors = null;
        for (var i = 0; i < text.Length;)
        {
            if (codes && text[i] == '[' && Apply(text, ref i, ref style, ref previousColors))
                continue;
            var letter = style;
            letter.Index = i;
            letter.Code = char.IsHighSurrogate(text[i]) && Rune.TryGetRuneAt(text, i, out var rune) ? rune.Value : text[i];
            i += letter.Code > char.MaxValue ? 2 : 1;
            if (letter.Code != '\r')
                letters.Add(letter);
        }
    }

    /// <summary>The text without its codes.</summary>
    public static string Strip(string text)
    {
        if (!text.Contains('['))
            return text;
        var letters = new List<Letter>(text.Length);
        Read(text, true, letters);
        var plain = new StringBuilder(text.Length);
        foreach (var letter in letters)
            plain.Append(char.ConvertFromUtf32(letter.Code));
        return plain.ToString();
    }

    private static bool Apply(string text, ref int i, ref Letter style, ref List<Color?>? previousColors)
    {
        var rest = text.AsSpan(i + 1);
        var end = rest[..Math.Min(rest.Length, LongestCode + 1)].IndexOf(']');
        if (end < 1)
            return false;
        var code = rest[..end];
        switch (code)
        {
            case "b" or "/b":
                style.Style = Switch(style.Style, FontStyle.Bold, on: end == 1);
                break;
            case "i" or "/i":
                style.Style = Switch(style.Style, FontStyle.Italic, on: end == 1);
                break;
            case "u" or "/u":
                style.Underlined = end == 1;
                break;
            case "s" or "/s":
                style.Struck = end == 1;
                break;
            case "-":
                if (previousColors is { Count: > 0 })
                {
                    style.Color = previousColors[^1];
                    previousColors.RemoveAt(previousColors.Count - 1);
                }
                break;
            default:
                if (code[0] == '#' || !Color.TryParse(code, out var color))
                    return false;
                (previousColors ??= []).Add(style.Color);
                style.Color = color;
                break;
        }
        i += end + 2;
        return true;
    }

    private static FontStyle Switch(FontStyle style, FontStyle part, bool on) => on ? style | part : style & ~part;
}
