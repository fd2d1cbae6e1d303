/*
 * Tests the stages below the layout on their own: the compiler that splits a rich text into tag
 * and text chunks, the parsers for attribute values, the character reader and the object pool. The
 * compiler tests take an instance from the pool, call Compile and then inspect the chunks, and the
 * using declaration disposes of it at the end. Malformed input is part of the expectations: it
 * yields fewer chunks or a false result rather than an exception.
 */
using Zvk.Client.Ui.RichText;

namespace Zvk.Tests.Client.Ui.RichText;

/// <summary>The tags that authors may write in a rich text, and how they are parsed.</summary>
public class TagTests
{
    [Theory]
    [InlineData("<b>Hello</b> <i>World</i>", "[<b>],[Text:Hello],[</b>],[<i>],[Text:World],[</i>]")]
    [InlineData("a &lt; b&nbsp;", "[Text:a < b ]")]
    [InlineData("<B>x</B><hr><blink>y", "[Text:x],[Text:y]")]
    [InlineData("<b>x", "[<b>],[Text:x]")]
    [InlineData("x<b", "[Text:x]")]
    [InlineData("<img\tsrc='a.b'/>x", "[Text:x]")]
    [InlineData("一<b>　　</b>二", "[Text:一],[<b>],[</b>],[Text:二]")]
    public void A_rich_text_is_split_into_tags_and_words(string text, string expected)
    {
        using var chunks = UIHtmlLabel.ObjectPool<UIHtmlLabel.HtmlCompiler>.Acquire();
        chunks.Compile(text);
        Assert.Equal(expected, chunks.ToString());
    }

    /// <summary>
    /// Names are found in lower case however they were written, and the last of two equal
    /// attributes wins. Without quotes a value ends at a slash, so shop/1 gives shop, while quotes
    /// keep it whole.
    /// </summary>
    [Theory]
    [InlineData("< font  COLOR = 'red' size=30 >x</font >", "color=red size=30")]
    [InlineData("<a href=shop/1>go</a>", "href=shop")]
    [InlineData("<a href='shop/1'>", "href=shop/1")]
    [InlineData("<a href='it\\'s'>", "href=it's")]
    [InlineData("<c width=5 width=6>", "width=6")]
    public void The_attributes_of_a_tag_are_read(string text, string expected)
    {
        using var chunks = UIHtmlLabel.ObjectPool<UIHtmlLabel.HtmlCompiler>.Acquire();
        chunks.Compile(text);
        var tag = Assert.IsType<UIHtmlLabel.HtmlChunkTag>(chunks[0]);
        Assert.All(expected.Split(' '), pair => Assert.Equal(pair.Split('=')[1], tag.GetAttr(pair.Split('=')[0])));
    }

    [Theory]
    [InlineData("#FF0000", "#FF0000FF")]
    [InlineData("#ff000080", "#FF000080")]
    [InlineData("#zz0000", "#FF0000FF")]
    [InlineData("yellow", "#FFEB04FF")]
    [InlineData("#fff", null)]
    [InlineData("Red", null)]
    public void Colours_are_given_by_name_or_in_hexadecimal_digits(string text, string? expected)
    {
        Assert.Equal(expected is not null, UIHtmlLabel.ColorParser.TryParse(text, out var color));
        // A failed parse also leaves red in the out parameter, so only the returned bool tells
        // "#fff" from a valid red. "#zz0000" does count as valid.
        Assert.Equal(expected ?? "#FF0000FF", color.ToString());
    }

    [Theory]
    [InlineData("1,-2", 1, -2, true)]
    [InlineData("1, 2", 1, 2, true)]
    [InlineData("1.5,2", 0, 0, false)]
    [InlineData("1,2,3", 0, 0, false)]
    public void A_distance_is_given_as_two_whole_numbers(string text, float x, float y, bool right)
    {
        Assert.Equal(right, UIHtmlLabel.Vector2Parser.TryParse(text, out var read));
        // After a failure the result is the zero vector, even if the first number could be read,
        // as in "1,2,3".
        Assert.Equal(new(x, y), read);
    }

    [Fact]
    public void The_parser_of_rich_texts_skips_comments()
    {
        var reader = new UIHtmlLabel.HtmlReader { AutoSkipSLComments = true, AutoSkipMLComments = true, AutoSkipWhitespace = true };
        reader.SetSource("// one\n /* two **/ /*/ abc = 'x' 1 /* never closed");
        Assert.Equal("abc ", reader.ReadToStopChar('='));
        reader.Skip(1);
        Assert.Equal("x", reader.ReadQuotedString());
        Assert.True(reader.SkipToChar('1', thenSkipThisChar: true) || reader.IsEof);
        // The comment that is never closed swallows the rest, so the reader stands at the end and
        // returns an empty word.
        Assert.Equal(("", '\0', "(eof)"), (reader.ReadToWhitespace(), reader.CurrChar, reader.CurrentText));
    }

    [Fact]
    public void A_pool_doubles_when_it_is_empty_and_takes_each_object_back_once()
    {
        // Count tells how many objects are free. Starting from nothing, the pool grows to 1, 2 and
        // then 4 objects in total, so one is free after the third call.
        var pool = new UIHtmlLabel.ObjectPool<Thing>(0);
        var first = pool.AcquireInternal();
        var second = pool.AcquireInternal();
        Assert.Equal(0, pool.Count);
        using var third = pool.AcquireInternal();
        Assert.Equal(1, pool.Count);
        first.Dispose();
        first.Dispose();
        second.Dispose();
        // The free one plus first and second make 3, as the repeated Dispose of first adds
        // nothing; third is still in use.
        Assert.Equal(3, pool.Count);
        Assert.Equal("+-", first.Calls);
    }

    private sealed class Thing : UIHtmlLabel.PoolableObject
    {
        /// <summary>
        /// Logs the pool's callbacks in order, so "+-" proves one acquisition followed by one
        /// release.
        /// </summary>
        public string Calls = "";
        public override void OnAcquire() => Calls += "+";
        public override void OnRelease() => Calls += "-";
    }
}
