/*
 * Checks the parsing of the command line, with one test for options that are read back as values
 * and one for mistakes that are refused with a message.
 */
using Zvk.Desktop;

namespace Zvk.Tests.Desktop;

public class OptionsTests
{
    [Fact]
    public void All_options_are_understood()
    {
        Assert.True(Options.TryParse(["--offscreen", "--size", "1600x900", "--frames", "300", "--shot", "a.png", "--data", "d", "--server", "http://127.0.0.1:8080"], out var options, out _));
        Assert.Equal((true, 1600, 900, 300), (options.Offscreen, options.Width, options.Height, options.Frames));
        // Uri adds the slash at the end, as the address has no path of its own.
        Assert.Equal(("a.png", "d", "http://127.0.0.1:8080/"), (options.Shot, options.Data, options.Server?.ToString()));
    }

    [Theory]
    [InlineData("--nope")]
    [InlineData("picture.png")]
    [InlineData("--frames")]
    [InlineData("--frames", "-1")]
    [InlineData("--frames", "99999999999")]
    [InlineData("--size", "1280")]
    [InlineData("--size", "1280x0")]
    [InlineData("--size", "1280x720x2")]
    [InlineData("--server", "file:///etc/passwd")]
    [InlineData("--source", "no/such/folder")]
    [InlineData("--drive", "--frames", "3")]
    [InlineData("--window", "Gallery", "--scene", "SceneCity")]
    [InlineData("--window", "Gallery", "--server", "http://127.0.0.1:8080")]
    public void A_wrong_option_is_named(params string[] args)
    {
        Assert.False(Options.TryParse(args, out _, out var fault));
        // Where two options exclude each other, the message has to name the first: "--drive" with
        // "--frames" is blamed on "--drive". The number 99999999999 doesn't fit into an int.
        Assert.Contains(args[0], fault);
    }
}
