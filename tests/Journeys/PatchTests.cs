/*
 * Checks how the game fetches patches from a local server that offers the archives in the game's
 * Patches folder. One test compares the routes the server was asked for in two visits on the same
 * data folder. The other replaces the server's list of patches and changes the checksum in it
 * while the game waits at its button.
 */
using System.IO.Hashing;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Starts while the server has patches that are newer than the program.</summary>
public sealed class PatchTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;
    private static readonly string _patches = Path.Combine(AppContext.BaseDirectory, "game/Patches");
    private readonly LoopbackServer _server = LoopbackServer.Start(new() { Patches = _patches });

    public void Dispose()
    {
        _server.Dispose();
        Directory.Delete(_data, recursive: true);
    }

    [Fact]
    public void The_first_start_fetches_all_patches_and_the_second_none()
    {
        var count = Directory.GetFiles(_patches, "*.zip").Length;
        // Without archives the comparisons below would have nothing to prove.
        Assert.NotEqual(0, count);
        using (var first = new Visit(_data, "1280x720", _server.Address))
        {
            // Has to come before the wait for the sign-in card, because these pictures show the
            // patches arriving, ten frames apart.
            foreach (var state in (string[])["patch-dark", "patch-lights", "patch-lit"])
            {
                first.Do("step 10");
                first.Picture(state);
            }
            first.Do("""
                wait Login/Card/Enter
                step 30
                """);
            first.Picture("login-patched");
            Assert.Equal($"{count}", first.Ask("CS.ResourceManager.Instance.VersionInfo.PatchVersion"));
            first.Leave();
        }
        // The list is asked for first, then each archive once and in rising order. With two
        // archives that is clientupdate, patch/1.zip, patch/2.zip.
        Assert.Equal(["clientupdate", .. Enumerable.Range(1, count).Select(static version => $"patch/{version}.zip")], Asked(0));

        // The server keeps the requests of the first visit, so the second is judged from this
        // position on.
        var before = _server.Requests.Count;
        using var second = new Visit(_data, server: _server.Address);
        second.Do("wait Login/Card/Enter");
        second.Leave();
        Assert.Equal(["clientupdate"], Asked(before));
    }

    /// <summary>
    /// The archive changes between the list of patches and the download, so its checksum is wrong. Besides, it is missing at the first of
    /// its addresses.
    /// </summary>
    [Fact]
    public void A_patch_that_changed_on_the_server_arrives_at_the_second_try()
    {
        // The answer below captures this variable and reads it at each request, so a later change
        // reaches the next list.
        var checksum = 1;
        _server.Answer("clientupdate", _ => HttpReply.Json($$"""
            {"history": [{"version": 1, "length": 1, "checksum": {{checksum}}, "urls": ["{{_server.Address}}/lost.zip", "{{_server.Address}}/patch/1.zip"]}]}
            """));
        using var visit = new Visit(_data, server: _server.Address);
        // The first click starts a download that fails on the checksum. The button's return offers
        // the second try.
        visit.Do("""
            wait Patch/Card/Button
            click Patch/Card/Button
            step 10
            wait Patch/Card/Button
            """);
        // The cast keeps the bits but can change the sign: 0xFFFFFFFF becomes -1.
        checksum = (int)Crc32.HashToUInt32(File.ReadAllBytes(Path.Combine(_patches, "1.zip")));
        visit.Do("""
            click Patch/Card/Button
            wait Login/Card/Enter
            """);
        Assert.Equal("1", visit.Ask("CS.ResourceManager.Instance.VersionInfo.PatchVersion"));
    }

    /// <summary>
    /// Keeps the order of the requests and drops routes that have nothing to do with patches.
    /// </summary>
    private string[] Asked(int from) => [.. _server.Requests.Skip(from).Select(static request => request.Route).Where(static route => route is "clientupdate" || route.StartsWith("patch/"))];
}
