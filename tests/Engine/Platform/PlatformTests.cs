/*
 * Checks where the game may write files and which addresses it hands to the browser. Each test
 * gets a temporary data folder through Folders.Use. Both the folders and the browser's opener are
 * static settings, so each is put back after use.
 */
using Zvk.Engine.Platform;

namespace Zvk.Tests.Engine.Platform;

public class PlatformTests : EngineTest
{
    /// <summary>
    /// Read before the constructor's body runs, and so before Folders.Use replaces it.
    /// </summary>
    private readonly string _before = Folders.Persistent;
    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory();

    public PlatformTests() => Folders.Use(_data.FullName);

    public override void Dispose()
    {
        base.Dispose();
        // Leaves the temporary folder before it is deleted with all that the test put there.
        Folders.Use(_before);
        _data.Delete(recursive: true);
    }

    [Fact]
    public void All_folders_that_the_game_writes_to_lie_in_the_data_folder()
    {
        Folders.Create();
        Assert.All([Folders.Persistent, Folders.Secure, Folders.Temporary], folder =>
        {
            Assert.StartsWith(_data.FullName, folder);
            Assert.True(Directory.Exists(folder));
        });
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(Folders.Secure));
    }

    [Fact]
    public void Content_can_not_change_a_reserved_file_under_any_of_its_names()
    {
        Folders.Reserve(Path.Combine(Folders.Secure, "VersionInfo"));
        string[] names = ["VersionInfo", "versioninfo", "VersionInfo.new", "../Secure/VersionInfo"];
        // Windows takes these for the same file: its short name, a dot at the end that is dropped,
        // and its data stream. Elsewhere they are names of other files, so they are tried only
        // there.
        string[] onWindows = ["VERSIO~1", "VersionInfo.", "VersionInfo::$DATA"];
        Assert.All(OperatingSystem.IsWindows() ? [.. names, .. onWindows] : names,
            static name => Assert.Throws<UnauthorizedAccessException>(() => Folders.Own($"Secure/{name}")));
        // A name that is merely the beginning of a reserved one stays allowed.
        Assert.Equal(Path.Combine(Folders.Secure, "Version"), Folders.Own("Secure/Version"));
    }

    [Theory]
    [InlineData("file:///etc/passwd")]
    [InlineData("javascript:alert(1)")]
    [InlineData("--help")]
    [InlineData("")]
    public void Only_web_pages_open_in_the_browser(string address) => Assert.False(Browser.Open(address));

    [Fact]
    public async Task An_address_reaches_the_browser_as_one_argument()
    {
        if (OperatingSystem.IsWindows())
            return;
        var seen = Path.Combine(_data.FullName, "seen");
        var opener = Path.Combine(_data.FullName, "opener");
        // Writes each argument with a bar after it, so one bar at the end proves a single
        // argument. The file gets its final name only when complete, so the loop below can't read
        // half of it.
        File.WriteAllText(opener, $"#!/bin/sh\nprintf '%s|' \"$@\" > '{seen}.part' && mv '{seen}.part' '{seen}'\n");
        File.SetUnixFileMode(opener, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        var before = Browser.Opener;
        Browser.Opener = opener;
        try
        {
            Assert.True(Browser.Open("https://example.org/a?b=1&c=$(id);touch x"));
        }
        finally
        {
            Browser.Opener = before;
        }
        // Waits up to five seconds, as the script may still be running when Open returns.
        for (var i = 0; i < 500 && !File.Exists(seen); i++)
            await Task.Delay(10);
        // Only the space is escaped; the signs that a shell would act on arrive unchanged.
        Assert.Equal("https://example.org/a?b=1&c=$(id);touch%20x|", File.ReadAllText(seen));
    }
}
