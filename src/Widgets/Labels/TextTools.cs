using System.Numerics;
using System.Text;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>Measures and prepares texts that no label shows yet.</summary>
public static class TextTools
{
    /// <summary>The text without inline codes, such as [b].</summary>
    public static string StripCodes(string text) => InlineCodes.Strip(text);

    /// <summary>The size of a text that breaks at line feeds only, not rounded.</summary>
    public static Vector2 CalculatePrintedSize(Font font, string text, int fontSize, float spacingX = 0, float spacingY = 0)
    {
        if (text == "")
            return Vector2.Zero;
        var lines = text.Split('\n');
        return new(lines.Max(line => font.Measure(InlineCodes.Strip(line), fontSize, spacingX)), lines.Length * (fontSize + spacingY));
    }

    /// <summary>The text with a line feed wherever the label would break it.</summary>
    public static string Wrap(Label label, string text)
    {
        if (label.UsedFont is not { } font)
            return text;
        var letters = new List<Letter>();
        InlineCodes.Read(text, label.inlineCodes, letters);
        for (var i = 0; i < letters.Count; i++)
            letters[i] = letters[i] with { Advance = font.Advance(letters[i].Code) * label.fontSize };
        var lines = new List<TextLine>();
        LineBreaker.Break(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(letters), label.width, label.Spacing.X, lines);
        // The lines are cut out of the text itself, so that its codes stay.
        var wrapped = new StringBuilder(text.Length + lines.Count);
        for (var i = 0; i < lines.Count; i++)
        {
            var from = i == 0 ? 0 : EndOf(lines[i - 1]);
            var to = i == lines.Count - 1 ? text.Length : EndOf(lines[i]);
            wrapped.Append(text[from..to].Trim('\n'));
            if (i < lines.Count - 1)
                wrapped.Append('\n');
        }
        return wrapped.ToString();

        int EndOf(TextLine line) => line.End < letters.Count ? letters[line.End].Index : text.Length;
    }
}
