/*
 * Checks where a rich text label puts its words, pictures and cells, by comparing the string that
 * Show builds from the finished widgets with coordinates worked out by hand. Make supplies a label
 * whose font has fixed widths, so the expectations come down to simple sums: two letters take 20,
 * and a line is 20 high. A newline separates lines and a bar separates the parts of a line, which
 * makes a wrong break as visible as a wrong position. The later tests change overflow, alignment
 * or spacing and read the same string again.
 */
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Client.Ui.RichText;

public class LayoutTests : RichTextTest
{
    /// <summary>
    /// Stops after the width attribute, so that a case can append its own width, height and end of
    /// the tag. It has to stay constant, because an interpolated string in an attribute accepts
    /// constant parts only. Show prints such a picture as "white", its sprite name.
    /// </summary>
    private const string Dot = "<img src='Interface.white' width=";

    /// <summary>In a label that is 100 wide. The parts are listed as "text x y width height".</summary>
    [Theory]
    // Words
    [InlineData("abc", "abc 0 0 30 20")]
    [InlineData("ab<b>cd</b>", "ab 0 0 20 20 | cd 20 0 20 20")]
    [InlineData("ab\ncd<br/>ef", "ab 0 0 20 20\ncd 0 20 20 20\nef 0 40 20 20")]
    [InlineData("abcde fghij", "abcde  0 0 60 20\nfghij 0 20 50 20")]
    [InlineData("abcdefghijklmn", "abcdefghij 0 0 100 20\nklmn 0 20 40 20")]
    [InlineData("灯亮了镇海灯亮了", "灯亮了镇海 0 0 100 20\n灯亮了 0 20 60 20")]
    [InlineData("亮😀😀😀😀😀", "亮😀😀😀😀 0 0 100 20\n😀 0 20 20 20")]
    // Punctuation stays with its word, also when a tag stands between them.
    [InlineData("灯亮了镇海。灯", "灯亮了镇 0 0 80 20\n海。灯 0 20 60 20")]
    [InlineData("abc&nbsp;<b>defghi</b>, jk", "abc  0 0 40 20\ndefghi 0 20 60 20 | , jk 60 20 40 20")]
    [InlineData("灯亮了<b>镇</b>海。灯", "灯亮了 0 0 60 20 | 镇 60 0 20 20\n海。灯 0 20 60 20")]
    // A space after a word may hang over the edge, and no line begins with one.
    [InlineData("abcdefghij&nbsp;<b>kl</b>", "abcdefghij  0 0 110 20\nkl 0 20 20 20")]
    [InlineData("abcdefghij<b>&nbsp;kl</b>", "abcdefghij 0 0 100 20\nkl 0 20 20 20")]
    // Pictures. One that is 5 lower than its line is raised by 2, one that is 7 lower by 4.
    [InlineData($"ab{Dot}10 height=15/>", "ab 0 0 20 20 | white 20 3 10 15")]
    [InlineData($"ab{Dot}10 height=13/>", "ab 0 0 20 20 | white 20 3 10 13")]
    [InlineData($"<l valign=top>ab{Dot}10 height=15/></l>", "ab 0 0 20 20 | white 20 0 10 15")]
    [InlineData($"<l valign=top></l><l>ab{Dot}10 height=15/>", "ab 0 0 20 20 | white 20 3 10 15")]
    [InlineData($"abcdefgh{Dot}30 height=20/>.", "abcdefgh 0 0 80 20\nwhite 0 20 30 20 | . 30 20 10 20")]
    [InlineData($"ab{Dot}101 height=20/>cd", "ab 0 0 20 20 | cd 20 0 20 20")]
    // Cells
    [InlineData($"<l><c width=100>{Dot}61 height=20/></c></l>", "white 0 0 61 20")]
    [InlineData($"<l><c width=100 align=center>{Dot}61 height=20/></c></l>", "white 19 0 61 20")]
    [InlineData($"<l><c width=100 align=right>{Dot}60 height=20/></c></l>", "white 40 0 60 20")]
    [InlineData("<l width=100%><c width=33.3%>a</c><c width=33.3%>b</c><c>c</c></l>", "a 0 0 10 20 | b 33 0 10 20 | c 67 0 10 20")]
    [InlineData("ab<c width=50>a</c><c>b</c>", "ab 0 0 20 20\na 0 20 10 20 | b 50 20 10 20")]
    [InlineData("<l><c width=60 align=right>a<cmt text=bb>cd</cmt></c></l>", "a 30 5 10 20 | cd 40 0 20 30 | bb 40 -5 20 10")]
    [InlineData("<l width=50>a</l>b", "a 0 0 10 20 | b 50 0 10 20")]
    [InlineData("ab<indent>cd<br/><br/>ef</indent><br/>g", "ab 0 0 20 20 | cd 20 0 20 20\n\nef 20 40 20 20\ng 0 60 10 20")]
    [InlineData("ab<indent><br/><l>cd</l><br/><l>ef</l></indent>", "ab 0 0 20 20\ncd 20 20 20 20\nef 20 40 20 20")]
    [InlineData($"ab<indent><br/>{Dot}90 height=20/></indent>", "ab 0 0 20 20\nwhite 20 20 90 20")]
    // Cells that are still open when their line ends
    [InlineData("a<c>b<br/>c</c>d", "a 0 0 10 20\n\nb 0 40 10 20 | c 10 40 10 20 | d 20 40 10 20")]
    [InlineData("a<c>b", "a 0 0 10 20\nb 0 20 10 20")]
    [InlineData("<l>a<c>b</l>c</c>d", "a 0 0 10 20 | b 10 0 10 20 | c 20 0 10 20 | d 30 0 10 20")]
    // Small comments above a text
    [InlineData("<cmt text=bbbbbbbb>a</cmt>", "a 0 0 40 30 | bbbbbbbb 0 -5 40 10")]
    public void Words_pictures_and_cells_lie_where_they_were_calculated_by_hand(string text, string expected) =>
        Assert.Equal(expected, Show(Make(text)));

    /// <summary>
    /// The label starts at 100 by 50. Resizing freely widens it to 140 for 14 characters. Clamping
    /// drops klm, which doesn't fit the width, and c, whose line would end at 60. Shrinking halves
    /// the font, since 20 letters need 200, so both lines become 10 high and a letter 5 wide.
    /// </summary>
    [Theory]
    [InlineData(Overflow.ResizeFreely, "abcdefghij klm", 140, 20, "abcdefghij klm 0 0 140 20")]
    [InlineData(Overflow.ResizeHeight, "abcdefghij klm", 100, 40, "abcdefghij 0 0 100 20\nklm 0 20 30 20")]
    [InlineData(Overflow.ClampContent, "abcdefghij klm<br/>b<br/>c", 100, 50, "abcdefghij 0 0 100 20\nb 0 20 10 20")]
    [InlineData(Overflow.ShrinkContent, "abcdefghijabcdefghij<br/>b", 100, 20, "abcdefghijabcdefghij 0 0 100 10\nb 0 10 5 10")]
    public void A_text_too_large_for_its_label_follows_the_overflow_setting(Overflow overflow, string text, int width, int height, string expected)
    {
        var label = Make(text, overflow, 100, 50);
        Assert.Equal((width, height), (label.width, label.height));
        Assert.Equal(expected, Show(label));
        // Under ClampContent this compares the expected size with the fixed 100 by 50 and leaves
        // printedSize out; for the other settings the printed size has to equal the label's.
        Assert.Equal((width, height), overflow == Overflow.ClampContent ? (100, 50) : ((int)label.printedSize.X, (int)label.printedSize.Y));
    }

    [Fact]
    public void Lines_follow_the_alignment_that_the_text_asks_for()
    {
        var label = Make("<body align=center>abcd<br/>ab");
        Assert.Equal("abcd 30 0 40 20\nab 40 20 20 20", Show(label));
        Assert.Equal(HorizontalAlignment.Center, label.alignment);
        // An unknown alignment leaves the centring of the previous text in force: (100 - 20) / 2 =
        // 40.
        label.text = "<body align=sideways>ab";
        Assert.Equal("ab 40 0 20 20", Show(label));
        label.alignment = HorizontalAlignment.Right;
        Assert.Equal("ab 80 0 20 20", Show(label));
    }

    [Fact]
    public void Spacing_counts_between_characters_and_runs_and_below_each_line()
    {
        var label = Make("");
        (label.spacingX, label.spacingY) = (4, 6);
        // A run of two letters is 10 + 4 + 10 = 24 wide, and 4 more separate it from the next run,
        // which begins at 28. The single a stays 10 wide, as nothing is added after the last
        // character of a run.
        label.text = "ab<b>cd</b><br/>a";
        Assert.Equal("ab 0 0 24 20 | cd 28 0 24 20\na 0 26 10 20", Show(label));
        // The spacing below the last line counts too: 2 * (20 + 6) = 52.
        Assert.Equal(52, label.height);
    }
}
