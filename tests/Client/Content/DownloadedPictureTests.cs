/*
 * Downloads pictures from a loopback server and checks what widgets show, how often the server was
 * asked and what scripts are told. The loop is stepped, so the tests call Frames after starting a
 * download to let it get on. Show is the path for a picture that exists: it starts the routine on
 * the viewer, runs five frames and returns the width with the count of requests so far.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;
using Zvk.Server;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Content;

public sealed class DownloadedPictureTests : GameTest
{
    private sealed class Viewer : DelegatedBehaviour;

    private readonly LoopbackServer _server = LoopbackServer.Start();
    private readonly Viewer _viewer;

    public DownloadedPictureTests()
    {
        GameLoop.Stepped = true;
        Make<Loom>();
        Make<GameEvent>();
        _viewer = Make<Viewer>();
        // Width and height differ, so that a result of 3 or 5 tells which of the two was read.
        _server.Answer("lamp", static _ => new(200, "image/png", new Picture(3, 5).EncodePng()));
    }

    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void A_picture_is_downloaded_once_and_again_when_its_copy_is_damaged()
    {
        Assert.Equal((3, 1), Show());
        Assert.Equal((3, 1), Show());
        // Single throws unless the two calls before left exactly one file. With that file spoilt
        // the count of requests rises from 1 to 2, and it stays at 2 only if the new copy is good.
        File.WriteAllText(Directory.GetFiles(Path.Combine(Folders.Persistent, "ImageCache")).Single(), "damaged");
        Assert.Equal((3, 2), Show());
        Assert.Equal((3, 2), Show());
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_picture_that_can_not_be_downloaded_stays_black()
    {
        var widget = Make<TextureWidget>();
        _viewer.StartRoutine(AsyncImageDownload.Instance.SetAsyncImage($"{_server.Address}/none", widget));
        Assert.Same(Texture.Black, widget.mainTexture);
        Frames(5);
        Assert.Same(Texture.Black, widget.mainTexture);
    }

    [Fact]
    public void Scripts_are_told_whether_a_picture_could_be_downloaded()
    {
        var events = new List<string>();
        _viewer.RegisterGameEvent("OnWWWTextureSuccess", values => events.Add($"{values[0]} {((Texture)values[1]!).Height}"));
        _viewer.RegisterGameEvent("OnWWWTextureFailure", values => events.Add($"{values[0]}"));
        _viewer.SetWWWTexture($"{_server.Address}/lamp");
        _viewer.SetWWWTexture($"{_server.Address}/none");
        _viewer.SetWWWTexture("nowhere");
        _viewer.RemoteFetcherForTexture2D($"{_server.Address}/lamp", 3, 5, picture => events.Add($"{picture.Width}"));
        _viewer.RemoteFetcherForTexture2D($"{_server.Address}/none", 3, 5, null, () => events.Add("failed"));
        Frames(4);
        // Sorted, because the requests may end in any order.
        Assert.Equal(["3", "failed", $"{_server.Address}/lamp 5", $"{_server.Address}/none", "nowhere"], events.Order(StringComparer.Ordinal));
    }

    /// <summary>The width of the shown picture, and how many requests there were so far.</summary>
    private (int, int) Show()
    {
        // A new widget for each call, so that the width can't be left over from the one before.
        var widget = Make<TextureWidget>();
        _viewer.StartRoutine(AsyncImageDownload.Instance.SetAsyncImage($"{_server.Address}/lamp", widget));
        Frames(5);
        return (widget.mainTexture!.Width, _server.Requests.Count);
    }
}
