using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>The content that comes with the program, and what is newer on the server.</summary>
public sealed class PatchTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;
    private readonly LoopbackServer _server = LoopbackServer.Start(new() { Patches = Path.Combine(AppContext.BaseDirectory, "game/Patches") });

    public void Dispose()
    {
        _server.Dispose();
        Directory.Delete(_data, recursive: true);
    }

    [Fact]
    public void The_first_start_fetches_two_patches_and_the_second_none()
    {
        using (var first = new Visit(_data, "1280x720", _server.Address))
        {
            foreach (var state in (string[])["patch-dark", "patch-lights", "patch-lit"])
            {
                first.Do("step 25");
                first.Picture(state);
            }
            first.Do("""
                wait Login/Card/Enter
                step 30
                """);
            first.Picture("login-patched");
            Assert.Equal("2", first.Ask("CS.ResourceManager.Instance.VersionInfo.PatchVersion"));
            first.Leave();
        }
        Assert.Equal(["clientupdate", "patch/1.zip", "patch/2.zip"], Asked(0));

        var before = _server.Requests.Count;
        using var second = new Visit(_data, server: _server.Address);
        second.Do("wait Login/Card/Enter");
        second.Leave();
        Assert.Equal(["clientupdate"], Asked(before));
    }

    private string[] Asked(int from) => [.. _server.Requests.Skip(from).Select(static request => request.Route).Where(static route => route is "clientupdate" || route.StartsWith("patch/"))];
}
