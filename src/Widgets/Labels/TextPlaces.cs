using System.Numerics;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>The positions of a label's characters in its local space, for drawing them and for finding the one under the pointer.</summary>
internal static class TextPlaces
{
    private static float[] _starts = new float[256];

    /// <summary>The x of each character of a line, and last the x at which the line ends. Valid until the next call.</summary>
    public static ReadOnlySpan<float> Letters(Label label, TextLine line)
    {
        var box = label.Box;
        var letters = label.Block.Letters[line.Start..line.End];
        var free = box.Width - line.Width;
        var alignment = label.alignment == HorizontalAlignment.Automatic ? label.pivot.Column() switch
        {
            0 => HorizontalAlignment.Left,
            1 => HorizontalAlignment.Center,
            _ => HorizontalAlignment.Right,
        } : label.alignment;
        var x = box.X + alignment switch
        {
            HorizontalAlignment.Center => free / 2,
            HorizontalAlignment.Right => free,
            _ => 0,
        };
        // A line that nearly fills its label is not justified: it would only look uneven.
        var spread = alignment == HorizontalAlignment.Justified && free >= 2 && line.Width > 0;
        var stretch = spread ? (box.Width - 2 * label.padding) / line.Width : 1;
        var reached = 0f;
        if (_starts.Length <= letters.Length)
            _starts = new float[letters.Length * 2];
        var starts = _starts.AsSpan(0, letters.Length + 1);
        for (var i = 0; i < letters.Length; i++)
        {
            starts[i] = spread ? x + MathF.Round(reached * stretch + label.padding) : x + reached;
            reached += letters[i].Advance + label.Block.Spacing.X;
        }
        starts[letters.Length] = letters.Length == 0 ? x : starts[letters.Length - 1] + letters[^1].Advance;
        return starts;
    }

    /// <summary>The upper edge of a line and its height.</summary>
    public static (float Top, float Height) Line(Label label, int index)
    {
        var block = label.Block;
        var box = label.Box;
        var height = block.LineHeight;
        var free = box.Height - block.Lines.Count * height;
        var alignment = label.verticalAlignment == VerticalAlignment.Automatic ? label.pivot.Row() switch
        {
            0 => VerticalAlignment.Top,
            1 => VerticalAlignment.Center,
            _ => VerticalAlignment.Bottom,
        } : label.verticalAlignment;
        var gap = alignment == VerticalAlignment.Justified && free > 0 && block.Lines.Count > 1 ? free / (block.Lines.Count - 1) : 0;
        var top = box.Top - alignment switch
        {
            VerticalAlignment.Center => free / 2,
            VerticalAlignment.Bottom => free,
            _ => 0,
        };
        return (top - index * (height + gap), height);
    }

    /// <summary>The x at which the characters between two indices begin and end in a line; null when it has none of them.</summary>
    public static (float From, float To)? Span(Label label, int index, int start, int end)
    {
        var line = label.Block.Lines[index];
        var (first, last) = (Math.Clamp(start, line.Start, line.End), Math.Clamp(end, line.Start, line.End));
        if (first >= last)
            return null;
        var starts = Letters(label, line);
        return (starts[first - line.Start], starts[last - line.Start]);
    }

    /// <summary>The line and the x of the caret before a character.</summary>
    public static (int Line, float X) Caret(Label label, int letter)
    {
        var lines = label.Block.Lines;
        // A loop instead of FindLastIndex, whose lambda would allocate whenever the caret blinks.
        var index = lines.Count - 1;
        while (index >= 0 && lines[index].Start > letter)
            index--;
        if (index < 0)
            return (0, label.Box.X);
        var starts = Letters(label, lines[index]);
        return (index, starts[Math.Min(letter - lines[index].Start, starts.Length - 1)]);
    }

    /// <summary>The position of the caret that is nearest to a point.</summary>
    public static int Nearest(Label label, Vector2 point)
    {
        var lines = label.Block.Lines;
        if (lines.Count == 0)
            return 0;
        var index = 0;
        while (index + 1 < lines.Count && point.Y < Line(label, index + 1).Top)
            index++;
        var line = lines[index];
        var starts = Letters(label, line);
        var nearest = 0;
        for (var i = 1; i < starts.Length; i++)
        {
            // At the same place, the last one lies behind the letter's accents.
            if (MathF.Abs(starts[i] - point.X) <= MathF.Abs(starts[nearest] - point.X))
                nearest = i;
        }
        return line.Start + nearest;
    }
}
