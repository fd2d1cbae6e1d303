/*
 * Checks the static helpers for encryption, kinds of text, files, processes and pictures. Most
 * tests make a round trip, writing or encoding a value and reading it back, and then try input
 * that can't be read.
 */
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Core;

public class UtilityToolsTests : GameTest
{
    [Fact]
    public void An_encrypted_text_can_be_read_again()
    {
        // A negative key and characters beyond ASCII must survive the round trip.
        Assert.Equal("Größe 大", UtilityTools.DecryptString(-1234, UtilityTools.EncryptString(-1234, "Größe 大")));
        Assert.Equal("", UtilityTools.DecryptString(7, UtilityTools.EncryptString(7, "")));
        Assert.Throws<FormatException>(() => UtilityTools.DecryptString(7, "123"));
        Assert.Throws<FormatException>(() => UtilityTools.DecryptString(7, ""));
    }

    /// <summary>
    /// The tests aren't nested: "½" is a number to Unicode but not a digit, so it passes the first
    /// and fails the second. For Chinese, one such character is enough.
    /// </summary>
    [Theory]
    [InlineData("12", true, true, false)]
    [InlineData("12a", false, true, false)]
    [InlineData("", false, false, false)]
    [InlineData("½", true, false, false)]
    [InlineData("a大", false, false, true)]
    public void Texts_of_digits_of_letters_and_in_Chinese_are_told_apart(string text, bool number, bool numberOrLetter, bool chinese) => Assert.Equal(
        (number, numberOrLetter, chinese),
        (UtilityTools.IsInterger(text), UtilityTools.IsIntergerOrLetter(text), UtilityTools.HasChinese(text)));

    [Fact]
    public void Files_are_written_and_read()
    {
        Folders.BuiltIn = Directory.CreateTempSubdirectory().FullName;
        UtilityTools.WriteTextToFile("notes/town.ini", "lamps=3\nno sign\nlamps=4\nplace=a=b");
        // A line without a sign is skipped, the last value of a repeated key wins, and only the
        // first "=" separates, so place keeps "a=b".
        Assert.Equal(new() { ["lamps"] = "3", ["place"] = "a=b" }, UtilityTools.ReadIniFile("notes/town.ini"));
        Assert.Equal("", UtilityTools.GetTextFromFile("missing"));
        Directory.Delete(Folders.BuiltIn, true);
    }

    [Fact]
    public void A_program_with_much_output_runs_to_its_end()
    {
        // Each command fills both output streams with more than a pipe usually holds. If either
        // weren't read while the program runs, it would block and never exit.
        var (shell, script) = OperatingSystem.IsWindows()
            ? ("cmd", "/c for /L %i in (1,1,2000) do @(echo %PATH% & echo %PATH% >&2)")
            : ("sh", "-c \"head -c 300000 /dev/zero; head -c 300000 /dev/zero >&2\"");
        Assert.True(UtilityTools.StartProcess(shell, script));
        Assert.False(UtilityTools.StartProcess("no such program", ""));
    }

    [Fact]
    public void A_picture_can_be_written_as_text_and_read_again()
    {
        var noise = UtilityTools.GetNoiseTexture(8);
        var copy = UtilityTools.BttetoPic(Convert.ToBase64String(noise.Picture!.EncodePng()));
        // Compares only the alpha of the pixels; PNG is lossless, so it must match exactly.
        Assert.Equal(noise.Picture.Pixels.Select(pixel => pixel.A), copy.Picture!.Pixels.Select(pixel => pixel.A));
        Assert.Equal((200, 200), (UtilityTools.BttetoPic("").Width, UtilityTools.BttetoPic("").Height));
    }
}
