/*
 * Checks which messages GameDebug lets through, by tag and by time, and that StringHash gives
 * lasting results. The tests compare the lines collected in Logged.
 */
using System.Text.RegularExpressions;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;

namespace Zvk.Tests.Client.Core;

public class GameDebugTests : GameTest
{
    /// <summary>
    /// Infos need their tag in LogTags, with the same case, and Log writes nothing even for a
    /// listed tag. Assert returns its condition and logs only when it is false; a null message
    /// leaves the text empty.
    /// </summary>
    [Fact]
    public void Infos_are_logged_only_for_the_chosen_tags()
    {
        GameDebug.LogInfo("Loom", "before the list");
        GameDebug.LogTags = ["Loom"];
        GameDebug.LogInfo("Loom", "written");
        GameDebug.LogInfo("loom", "other tag");
        GameDebug.Log("Loom", "never");
        Assert.False(GameDebug.Assert(false, "Time", null));
        Assert.True(GameDebug.Assert(true, "Time", "fine"));

        Assert.Equal(2, Logged.Count);
        Assert.Matches(new Regex(@"^\[\d\d:\d\d:\d\d\|CS-Info\|Loom\]\nwritten$"), Logged[0]);
        Assert.EndsWith("|CS-Error|Time]\n", Logged[1]);
    }

    [Fact]
    public void Repeated_messages_are_logged_once_in_each_interval()
    {
        var time = new ManualTime();
        // With a clock moved by hand, no time passes during the loops, however slow the machine
        // is.
        GameTime.Device = time;
        for (var i = 0; i < 100; i++)
            GameDebug.LogWithInterval("Tag", "same");
        Assert.Single(Logged);

        time.Advance(1000);
        for (var i = 0; i < 100; i++)
            GameDebug.LogWithInterval("Tag", "same");
        Assert.Equal(2, Logged.Count);

        // Each message has its own interval: "other" is new and gets through, "same" is still held
        // back, and an interval of 0 lets "third" pass.
        GameDebug.LogWithInterval("Tag", "other");
        GameDebug.LogWithInterval("Tag", "same");
        GameDebug.LogWithInterval("Tag", "third", outputInterval: 0);
        Assert.Equal(4, Logged.Count);
    }

    [Theory]
    [InlineData("", 0x050C5D1FU)]
    [InlineData("Window_NetworkError", 0x834F18D6U)]
    public void The_hash_of_a_text_never_changes(string text, uint hash) => Assert.Equal(hash, StringHash.CalculateHash(text));

    /// <summary>
    /// The character U+4E2D has the low byte 0x2D, which is the code of the hyphen, so both texts
    /// give the same hash.
    /// </summary>
    [Fact]
    public void The_hash_of_a_text_ignores_the_high_byte_of_each_character() =>
        Assert.Equal(StringHash.CalculateHash("-"), StringHash.CalculateHash("\u4E2D"));
}
