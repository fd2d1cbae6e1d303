/*
 * Checks how text is cut into lines and how bracket codes style it. Letters turns a string into
 * letters that all advance by 10, so the line tests use round numbers and need no font.
 * LineBreaker fills a list the test passes in, and its lines are checked as ranges of the original
 * string. The codes test reads its text itself, with the flag that Letters leaves off.
 */
using System.Runtime.InteropServices;
using Zvk.Engine.Text;

namespace Zvk.Tests.Engine.Text;

public class TextTests
{
    /// <summary>Each character is 10 wide, so a width of 100 takes ten.</summary>
    [Theory]
    [InlineData("Bread and kites", 100, "Bread and|kites")]
    [InlineData("one  two", 40, "one|two")]
    [InlineData("3.5% more", 60, "3.5%|more")]
    [InlineData("oil 9,999", 60, "oil|9,999")]
    [InlineData("灯塔照亮港口", 30, "灯塔照|亮港口")]
    [InlineData("灯ab塔", 20, "灯|ab|塔")]
    [InlineData("灯亮了，走吧", 30, "灯亮|了，走|吧")]
    [InlineData("她说“好”吗", 30, "她说|“好”|吗")]
    [InlineData("I say, don’t go", 60, "I say,|don’t|go")]
    [InlineData("I say, you!", 50, "I|say,|you!")]
    [InlineData("éàü-é", 40, "éàü-|é")]
    [InlineData("người bạn", 80, "người|bạn")]
    [InlineData("Lamplighter", 40, "Lamp|ligh|ter")]
    [InlineData("a\n\nb", 100, "a||b")]
    [InlineData("", 100, "")]
    [InlineData("wide", 5, "w|i|d|e")]
    public void Lines_break_between_words_and_ideographs_and_keep_punctuation_with_them(string text, float width, string expected)
    {
        var letters = Letters(text);
        var lines = new List<TextLine>();

        LineBreaker.Break(letters, width, 0, lines);

        // Start and End count letters but cut the string, which works because each character here
        // gives one letter. Empty text must still give one empty line. Spaces at a break belong to
        // neither line: "one  two" gives two lines of 30.
        Assert.Equal(expected.Split('|'), lines.Select(line => string.Concat(text.Skip(line.Start).Take(line.End - line.Start))));
        Assert.All(lines, line => Assert.Equal((line.End - line.Start) * 10, line.Width));
    }

    [Fact]
    public void Spacing_counts_only_between_characters()
    {
        // Three letters take 3 × 10 + 2 × 2 = 34 and just fit below; a fourth would need 46.
        Assert.Equal(34, LineBreaker.Width(Letters("abc"), 2));
        Assert.Equal(3, LineBreaker.Measure(Letters("abcd"), 34, 2).Count);
    }

    [Theory]
    [InlineData("[b]a[/b]b", "a:Bold b:Normal")]
    [InlineData("[b][i]a[/b]b[/i]", "a:BoldAndItalic b:Italic")]
    [InlineData("[FF0000]a[00FF0080]b[-]c[-]d[-]e", "a:Normal#FF0000FF b:Normal#00FF0080 c:Normal#FF0000FF d:Normal e:Normal")]
    [InlineData("[x][12][b", "[:Normal x:Normal ]:Normal [:Normal 1:Normal 2:Normal ]:Normal [:Normal b:Normal")]
    public void Codes_in_brackets_change_the_style_of_what_follows(string text, string expected)
    {
        var letters = new List<Letter>();

        // Each [-] goes back one colour, and one too many changes nothing: after the third, e is
        // plain.
        InlineCodes.Read(text, true, letters);

        Assert.Equal(expected, string.Join(' ', letters.Select(letter => $"{(char)letter.Code}:{letter.Style}{letter.Color}")));
        Assert.Equal(string.Concat(letters.Select(letter => (char)letter.Code)), InlineCodes.Strip(text));
    }

    private static Span<Letter> Letters(string text)
    {
        var letters = new List<Letter>();
        InlineCodes.Read(text, false, letters);
        foreach (ref var letter in CollectionsMarshal.AsSpan(letters))
            letter.Advance = 10;
        return CollectionsMarshal.AsSpan(letters);
    }
}
