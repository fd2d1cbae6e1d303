/*
 * Drives RemoteFetcher against a RawServer and records how each fetch ends. The two callbacks add
 * the received text or "failed" to _ends, so the tests can check the outcome, the order and that
 * nothing ends twice. The constructor makes a Loom and lets the tests step the frames themselves.
 * Retries are off unless a test turns them on, so each reply in a script belongs to one address.
 */
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Net;

public sealed class RemoteFetcherTests : GameTest
{
    private const string NotFound = "HTTP/1.1 404 No\r\ncontent-length: 0\r\n\r\n";

    private readonly RemoteFetcher _fetcher;
    private readonly List<string> _ends = [];

    public RemoteFetcherTests()
    {
        GameLoop.Stepped = true;
        Make<Loom>();
        _fetcher = Make<RemoteFetcher>();
        _fetcher.m_maxRetryCount = 0;
    }

    /// <summary>
    /// With a single reply, m_continueWhenNotFound is off and the 404 ends the fetch. With two, the
    /// fetch goes on to the second address after a 404, a 500 or a lost connection, and of these
    /// only the 500 leaves the counted log line.
    /// </summary>
    [Theory]
    [InlineData("body", 0, NotFound, "found")]
    [InlineData("failed", 0, NotFound)]
    [InlineData("body", 1, "HTTP/1.1 500 Oops\r\ncontent-length: 0\r\n\r\n", "found")]
    [InlineData("body", 0, "", "found")]
    [InlineData("failed", 0, "", "")]
    public void A_file_is_fetched_from_the_first_address_that_has_it(string end, int errors, params string[] replies)
    {
        // "found" is turned into a complete reply here, because attribute arguments must be
        // constants.
        using var server = new RawServer([.. replies.Select(reply => reply == "found" ? RawServer.Ok("body") : reply)]);
        _fetcher.m_continueWhenNotFound = replies.Length > 1;

        // The entry in the middle is no address and must be passed over without using up a reply.
        _fetcher.StartFetch([$"{server.Url}/1", "no address", $"{server.Url}/2"], Fetched, Failed, new Dictionary<string, object?> { ["a"] = 1, ["b"] = "x" });
        Frames(5);

        Assert.Equal([end], _ends);
        Assert.Equal(end == "body" ? "body" : null, _fetcher.Text);
        Assert.StartsWith("GET /1?a=1&b=x ", server.Requests[0]);
        Assert.Equal(errors, Logged.Count(line => line.EndsWith($"Remote fetch failed: {server.Url}/1?a=1&b=x")));
    }

    [Fact]
    public void A_new_fetch_ends_the_old_one()
    {
        using var server = new RawServer(null, RawServer.Ok("new"));
        GameLoop.Stepped = false;
        _fetcher.StartFetch(server.Url, Fetched, Failed);
        // The silent null reply must go to the old fetch, so the new one starts only after the
        // server has the first request.
        Assert.True(SpinWait.SpinUntil(() => server.Requests.Length == 1, 5000));

        _fetcher.StartFetch(server.Url, Fetched, Failed);
        // The old fetch has reported its failure before the second StartFetch returns.
        Assert.Equal(["failed"], _ends);
        Wait(() => _ends.Count > 1);

        Assert.Equal(["failed", "new"], _ends);
        // The server never answers the old one, which would otherwise go on for half a minute.
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(5)));
        _fetcher.CancelRequest();
        Assert.Equal(2, _ends.Count);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_download_that_must_be_safe_refuses_unencrypted_addresses(bool redirected)
    {
        const string Open = "http://192.0.2.1/patch";
        using var server = new RawServer($"HTTP/1.1 302 There\r\nlocation: {Open}\r\ncontent-length: 0\r\n\r\n");
        _fetcher.m_onlySafe = true;
        // Retries are allowed here, yet the single log line shows that a refusal is final. The
        // server's own address is unencrypted too, but it is on loopback and is let through.
        _fetcher.m_maxRetryCount = 5;
        _fetcher.StartFetch(redirected ? server.Url : Open, Fetched, Failed);
        Frames(3);
        Assert.Equal(["failed"], _ends);
        Assert.Contains($"{Open} is refused", Assert.Single(Logged));
    }

    [Fact]
    public void An_upload_names_its_file()
    {
        using var server = new RawServer(RawServer.Ok("thanks"));
        var path = Path.Combine(Folders.Persistent, "last.log");
        File.WriteAllText(path, "a line");
        _fetcher.Upload([server.Url], path, Fetched, Failed);
        Frames(2);

        Assert.Equal(["thanks"], _ends);
        Assert.StartsWith($"POST / HTTP/1.1\r\ncontent-disposition: attachment\r\ncontent-type: application/octet-stream\r\nx-session-id: {Path.GetFileName(path)}\r\n", server.Requests[0]);
        Assert.EndsWith("\r\n\r\na line", server.Requests[0]);
    }

    private void Fetched(RemoteFetcher fetcher) => _ends.Add(fetcher.Text!);

    private void Failed() => _ends.Add("failed");
}
