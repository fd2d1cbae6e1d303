namespace Zvk.Engine.Text;

/// <summary>The range of a line's characters in the text, without <paramref name="End"/>, and the line's width.</summary>
public readonly record struct TextLine(int Start, int End, float Width);

/// <summary>
/// Breaks texts into lines, for plain and rich labels. A line may break between two characters unless both are parts of a word. Chinese,
/// Japanese and Korean characters don't count as such, so lines may break anywhere between them.
/// </summary>
public static class LineBreaker
{
    // Rounding errors may make a text slightly wider than the width that it fills exactly.
    private const float Tolerance = 0.01f;

    // If possible, no line begins with one of the first marks, and none ends with one of the second.
    private const string Closing = ",;:!?)]-'’”…—，。、；：！？）》」』】";
    private const string Opening = "([“‘（《「『【";

    /// <summary>How many characters fit, and after how many of them the text may break; 0 for nowhere.</summary>
    public readonly record struct Fit(int Count, int Break);

    /// <summary>Whether a character is a mark that stays with the word before it.</summary>
    public static bool IsClosing(int code) => code <= char.MaxValue && Closing.Contains((char)code);

    // The letters of Vietnamese and of ancient Greek begin at U+1E00.
    public static bool IsWordPart(int code) =>
        code < 0x80 ? char.IsAsciiLetterOrDigit((char)code) || code is '%' or '.' : code is < 0x800 or >= 0x1E00 and < 0x2000;

    /// <summary>How many characters fit into a width, with this spacing between them. Marks stay with their words where possible.</summary>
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
    /// Adds the lines of a text, each at most this wide. A line feed always ends a line. A word that is wider than a line is cut; the method
    /// then returns false.
    /// </summary>
    public static bool Break(ReadOnlySpan<Letter> letters, float width, float spacing, List<TextLine> lines)
    {
        var isUncut = true;
        var start = 0;
        while (true)
        {
            var feed = letters[start..].IndexOfCode('\n');
            var end = feed < 0 ? letters.Length : start + feed;
            isUncut &= Wrap(letters[..end], start, width, spacing, lines);
            if (feed < 0)
                return isUncut;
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
        var isUncut = true;
        do
        {
            var fit = Measure(letters[start..], width, spacing);
            var count = fit.Break;
            if (count == 0 && start < letters.Length)
            {
                count = Math.Max(1, fit.Count);
                isUncut = false;
            }
            var end = start + count;
            var shown = end;
            // Spaces at the end of a wrapped line don't count for its width, and the next line doesn't begin with one.
            while (end < letters.Length && shown > start && letters[shown - 1].Code == ' ')
                shown--;
            lines.Add(new(start, shown, Width(letters[start..shown], spacing)));
            if (end < letters.Length && letters[end].Code == ' ' && end + 1 < letters.Length)
                end++;
            start = end;
        }
        while (start < letters.Length);
        return isUncut;
    }

    /// <summary>
    /// Moves a break to an earlier place if it would separate a mark from its word, or a number at its comma. If there is none, it stays.
    /// </summary>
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
