namespace Zvk.Engine.Text;

/// <summary>A run of letters, the end not included, and how wide it prints.</summary>
public readonly record struct TextLine(int Start, int End, float Width);

/// <summary>
/// Where texts break, for plain and rich labels alike: between any two letters of which one belongs to no word.
/// Chinese, Japanese and Korean characters belong to none, so they break anywhere.
/// </summary>
public static class LineBreaker
{
    // Sums of fractional advances may pass a width they fill exactly.
    private const float Tolerance = 0.01f;

    // Plain labels begin no line with the first, and end none with the second.
    private const string Closing = ",;:!?)]-'’”…—，。、；：！？）》」』】";
    private const string Opening = "([“‘（《「『【";

    /// <summary>How many letters fit, and after how many of them the text may break; 0 for nowhere.</summary>
    public readonly record struct Fit(int Count, int Break);

    /// <summary>A mark that stays with the word before it.</summary>
    public static bool IsClosing(int code) => code <= char.MaxValue && Closing.Contains((char)code);

    public static bool IsWordPart(int code) =>
        code < 0x80 ? char.IsAsciiLetterOrDigit((char)code) || code is '%' or '.' : code < 0x800;

    /// <summary>What of the letters goes into the width, with that much space between each two. Marks stay with their words where they can.</summary>
    public static Fit Measure(ReadOnlySpan<Letter> letters, float width, float spacing)
    {
        var last = 0;
        var reached = 0f;
        for (var i = 0; i < letters.Length; i++)
        {
            reached += letters[i].Advance + (i > 0 ? spacing : 0);
            if (reached > width + Tolerance)
                return new(i, KeepMarks(letters, last));
            if (i + 1 == letters.Length || !IsWordPart(letters[i].Code) || !IsWordPart(letters[i + 1].Code))
                last = i + 1;
        }
        return new(letters.Length, last);
    }

    /// <summary>
    /// Adds the lines of a text no wider than that, each line feed ending one. A word wider than a line is cut;
    /// false tells that this happened.
    /// </summary>
    public static bool Break(ReadOnlySpan<Letter> letters, float width, float spacing, List<TextLine> lines)
    {
        var whole = true;
        var start = 0;
        while (true)
        {
            var feed = letters[start..].IndexOfCode('\n');
            var end = feed < 0 ? letters.Length : start + feed;
            whole &= Wrap(letters[..end], start, width, spacing, lines);
            if (feed < 0)
                return whole;
            start = end + 1;
        }
    }

    public static float Width(ReadOnlySpan<Letter> letters, float spacing)
    {
        var width = 0f;
        foreach (ref readonly var letter in letters)
            width += letter.Advance + spacing;
        return letters.IsEmpty ? 0 : width - spacing;
    }

    private static bool Wrap(ReadOnlySpan<Letter> letters, int start, float width, float spacing, List<TextLine> lines)
    {
        var whole = true;
        do
        {
            var fit = Measure(letters[start..], width, spacing);
            var count = fit.Break;
            if (count == 0 && start < letters.Length)
            {
                count = Math.Max(1, fit.Count);
                whole = false;
            }
            var end = start + count;
            var shown = end;
            // Spaces at the end of a wrapped line hang over the edge, and the next line starts with a letter.
            while (end < letters.Length && shown > start && letters[shown - 1].Code == ' ')
                shown--;
            lines.Add(new(start, shown, Width(letters[start..shown], spacing)));
            if (end < letters.Length && letters[end].Code == ' ' && end + 1 < letters.Length)
                end++;
            start = end;
        }
        while (start < letters.Length);
        return whole;
    }

    /// <summary>An earlier break when this one would part a mark from its word, or a number at its comma, if there is one.</summary>
    private static int KeepMarks(ReadOnlySpan<Letter> letters, int last)
    {
        for (var i = last; i > 0; i--)
        {
            var (before, after) = (letters[i - 1].Code, letters[i].Code);
            if (IsWordPart(before) && IsWordPart(after) || IsClosing(after) || Opening.Contains((char)before))
                continue;
            if (before is not ('\'' or '’' or ',') || !IsWordPart(after))
                return i;
        }
        return last;
    }

    private static int IndexOfCode(this ReadOnlySpan<Letter> letters, int code)
    {
        for (var i = 0; i < letters.Length; i++)
        {
            if (letters[i].Code == code)
                return i;
        }
        return -1;
    }
}
