/*
 * Sends requests to a RawServer and checks what goes over the wire, when a request is repeated or
 * redirected, which connections are used again and when callbacks run. Most tests call Send, which
 * blocks until the request is done; the list given to the server is then the script of the
 * attempts, with one reply for each request received. Tests of timeouts put a ManualTime into
 * GameTime.Device and go through SendUntilTimeout. Because a connection can outlive its request,
 * the order of the sends decides which reply meets a reused connection.
 */
using System.Net;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Tests.Client.Net;

public sealed class RequestTests : GameTest
{
    private const string Agent = "user-agent: *\r\n";
    private const string Plain = "accept-encoding: lz4\r\nconnection: keep-alive\r\n\r\n";

    /// <summary>
    /// Rows build their request from the server's address, which is known only at run time.
    /// Expected texts are Latin-1 views of the bytes sent, so the two UTF-8 bytes of é count twice
    /// and the JSON body is 35 long. Setting a header to null keeps its place: with keepAlive off,
    /// "connection: close" comes first, where " Connection " was set. Compression starts at 100
    /// bytes; there, 4 bytes of length and 11 of LZ4 data make 15.
    /// </summary>
    public static TheoryData<string, Func<string, Request>, string> Wire => new()
    {
        { "path and query", url => new Request("get", $"{url}/a b/ü?x={{\"y\"}}#z"),
            $"GET /a%20b/%C3%BC?x=%7B%22y%22%7D HTTP/1.1\r\nhost: 127.0.0.1\r\n{Agent}content-length: 0\r\n{Plain}" },
        { "user information", url => new Request("GET", url.Replace("//", "//me:secret@")),
            $"GET / HTTP/1.1\r\nhost: 127.0.0.1\r\n{Agent}authorization: Basic bWU6c2VjcmV0\r\ncontent-length: 0\r\n{Plain}" },
        { "headers keep their places", url => With(new Request("GET", url) { keepAlive = false }, (" Connection ", "mine"), ("X-A", " b "), ("CONNECTION", null)),
            $"GET / HTTP/1.1\r\nconnection: close\r\nx-a: b\r\nhost: 127.0.0.1\r\n{Agent}content-length: 0\r\naccept-encoding: lz4\r\n\r\n" },
        { "a table is sent as JSON", url => new Request("post", url, new OrderedDictionary<string, object?> { ["a"] = 1, ["b"] = "\"é\"", ["c"] = new[] { 0.5, 2 } }),
            $"POST / HTTP/1.1\r\ncontent-type: application/json\r\nhost: 127.0.0.1\r\n{Agent}content-length: 35\r\n{Plain}{{\"a\":1, \"b\":\"\\\"Ã©\\\"\", \"c\":[0.5, 2]}}" },
        { "a message is sent in its binary form", url => new Request("PUT", url, new Kick { Reason = 7 }),
            $"PUT / HTTP/1.1\r\ncontent-type: application/wireformat\r\nhost: 127.0.0.1\r\n{Agent}content-length: 2\r\n{Plain}\u0008\u0007" },
        { "99 bytes stay as they are", url => new Request("PUT", url) { Text = new string('a', 99) },
            $"PUT / HTTP/1.1\r\nhost: 127.0.0.1\r\n{Agent}content-length: 99\r\n{Plain}{new string('a', 99)}" },
        { "100 bytes are compressed", url => new Request("PUT", url) { Text = new string('a', 100) },
            $"PUT / HTTP/1.1\r\nhost: 127.0.0.1\r\n{Agent}content-encoding: lz4\r\ncontent-length: 15\r\n{Plain}d\0\0\0\u001fa\u0001\0K\u0050aaaaa" },
        { "an upgrade", url => new Request("GET", url.Replace("http", "ws")),
            $"GET / HTTP/1.1\r\nhost: 127.0.0.1\r\n{Agent}content-length: 0\r\nupgrade: websocket\r\nconnection: Upgrade\r\nsec-websocket-key: WnZrIGNvbm5lY3Rpb24gMQ==\r\nsec-websocket-version: 13\r\n\r\n" },
    };

    /// <summary>
    /// The rows hold delegates, which cannot be serialized, so they are enumerated when the test
    /// runs and not at discovery.
    /// </summary>
    [Theory]
    [MemberData(nameof(Wire), DisableDiscoveryEnumeration = true)]
    public void Requests_are_sent_byte_for_byte_as_servers_expect_them(string name, Func<string, Request> make, string expected)
    {
        using var server = new RawServer(RawServer.Ok(name));

        Send(make(server.Url));

        // Only the beginning of the user agent line is checked; the rest of it is cut away to
        // match Agent.
        var sent = string.Join("\r\n", server.Requests.Single().Split("\r\n").Select(line => line.StartsWith("user-agent: Tollan/1.0 (") ? "user-agent: *" : line));
        Assert.Equal(expected, sent);
    }

    [Fact]
    public void A_request_is_repeated_after_a_lost_connection_a_500_or_a_401_but_not_after_a_404()
    {
        // The lost connection, the 500 and the 401 each cost one retry before the fourth request
        // succeeds; the 404 is final after one request.
        using var server = new RawServer("", "HTTP/1.1 500 Oops\r\ncontent-length: 0\r\n\r\n", "HTTP/1.1 401 Who\r\ncontent-length: 0\r\n\r\n", RawServer.Ok("at last"), "HTTP/1.1 404 No\r\ncontent-length: 0\r\n\r\n");

        Assert.Equal("at last", Encoding.UTF8.GetString(Send(new Request("GET", server.Url)).response!.bytes!));
        Assert.Equal(404, Send(new Request("GET", server.Url)).response!.status);
        Assert.Equal(5, server.Requests.Length);
        // The empty reply closes the first connection; the second one carries the other four
        // requests.
        Assert.Equal(2, server.Connections);
    }

    [Fact]
    public void A_request_reports_how_its_last_attempt_ended()
    {
        using var server = new RawServer("HTTP/1.1 500 One\r\ncontent-length: 0\r\n\r\n", "HTTP/1.1 500 Two\r\ncontent-length: 0\r\n\r\n", "HTTP/1.1 500 Three\r\ncontent-length: 0\r\n\r\n", "");

        // One retry means two attempts, and the request reports the second of them.
        Assert.Equal("Two", Send(new Request("GET", server.Url) { maxRetryCount = 1 }).response!.message);

        var lost = Send(new Request("GET", server.Url) { maxRetryCount = 1 });
        Assert.Null(lost.response);
        Assert.Equal("Unterminated Stream Encountered.", lost.exception!.Message);
        Assert.Equal(RequestState.Done, lost.state);
        // Two requests for the first send and three for the second: the empty reply meets a reused
        // connection, which earns a free repeat on a new one, and there the script has run out and
        // the server closes again.
        Assert.Equal(5, server.Requests.Length);
    }

    /// <summary>
    /// The first request and six redirects make seven. A seventh redirect is not followed: its 307
    /// itself becomes the response.
    /// </summary>
    [Theory]
    [InlineData(6, 200)]
    [InlineData(7, 307)]
    public void A_request_follows_six_redirects_at_most(int redirects, int status)
    {
        using var server = new RawServer([.. Enumerable.Repeat("HTTP/1.1 307 There\r\nlocation: {url}/there?x=1\r\ncontent-length: 0\r\n\r\n", redirects), RawServer.Ok("")]);

        Assert.Equal(status, Send(new Request("POST", server.Url) { Text = "body", maxRetryCount = 0 }).response!.status);
        Assert.Equal(7, server.Requests.Length);
        // The dot after "there" matches the question mark, and (?s:.*) spans the line breaks of
        // the head. Method and body survive a 307.
        Assert.All(server.Requests.Skip(1), request => Assert.Matches("^POST /there.x=1 (?s:.*)\r\n\r\nbody$", request));
    }

    [Fact]
    public void After_a_redirect_without_a_full_address_the_request_is_repeated()
    {
        // A bare path is not followed; the second request goes to the first address again.
        using var server = new RawServer("HTTP/1.1 302 There\r\nlocation: /there\r\ncontent-length: 0\r\n\r\n", RawServer.Ok(""));

        Assert.Equal(200, Send(new Request("GET", server.Url)).response!.status);
        Assert.StartsWith("GET / ", server.Requests[1]);
    }

    /// <summary>
    /// Unlike Request, Download resolves a relative location against the page: both "/there/" and
    /// "there/" lead from /there to /there/.
    /// </summary>
    [Theory]
    [InlineData("302 There", "/there/")]
    [InlineData("308 There", "there/")]
    public void Pictures_and_pages_are_found_where_a_browser_finds_them(string status, string location)
    {
        using var server = new RawServer($"HTTP/1.1 {status}\r\nlocation: {location}\r\ncontent-length: 0\r\n\r\n", RawServer.Ok("it"));
        var download = new Download($"{server.Url}/there");
        Wait(() => download.IsDone);
        Assert.Equal("it"u8, download.Data!);
        Assert.StartsWith("GET /there/ ", server.Requests[1]);
    }

    /// <summary>The other host here is the same machine under another name.</summary>
    [Theory]
    [InlineData("127.0.0.1", true)]
    [InlineData("localhost", false)]
    public void A_redirect_to_another_host_does_not_get_the_players_key(string host, bool isSent)
    {
        // In the first row both servers have the same host but different ports, so a change of
        // port alone does not hold the key back.
        using var next = new RawServer(RawServer.Ok(""));
        using var server = new RawServer($"HTTP/1.1 302 There\r\nlocation: {next.Url.Replace("127.0.0.1", host)}\r\ncontent-length: 0\r\n\r\n");
        var request = new Request("GET", server.Url);
        request.SetHeader("Authorization", "Token key");
        request.SetHeader("OpenId", "1001");
        Assert.Equal(200, Send(request).response!.status);
        Assert.Contains("\r\nauthorization: Token key\r\nopenid: 1001\r\n", server.Requests.Single());
        Assert.Equal((isSent, isSent), (next.Requests.Single().Contains("Token key"), next.Requests.Single().Contains("1001")));
    }

    [Fact]
    public void A_connection_that_the_server_closed_between_two_requests_costs_no_attempt()
    {
        // The first send uses "1". The second meets a reused connection that closes, repeats for
        // free on a new one and gets "2". The third loses its reused connection and then the new
        // one, which makes five requests.
        using var server = new RawServer(RawServer.Ok("1"), "", RawServer.Ok("2"), "", "");
        Send(new Request("GET", server.Url));
        var second = Send(new Request("POST", server.Url) { maxRetryCount = 0 });
        Assert.Equal((200, 0), (second.response!.status, second.retryCount));
        // Here the new connection is closed as well, and that ends the attempt.
        Assert.Null(Send(new Request("GET", server.Url) { maxRetryCount = 0 }).response);
        Assert.Equal(5, server.Requests.Length);
    }

    [Fact]
    public async Task A_request_is_repeated_when_the_server_is_silent_beyond_the_timeout()
    {
        GameTime.Device = new ManualTime();
        using var server = new RawServer(null, RawServer.Ok("awake"));

        var request = await SendUntilTimeout(server);

        Assert.Equal(1, request.retryCount);
        // The exception of the first attempt stays on the request although the second one
        // succeeded.
        Assert.IsType<TimeoutException>(request.exception);
        Assert.Equal(200, request.response!.status);
    }

    /// <summary>A router forgets idle connections without telling anybody, and then all of them.</summary>
    [Fact]
    public async Task After_an_idle_connection_has_failed_a_request_gets_a_new_one()
    {
        GameTime.Device = new ManualTime();
        using var server = new RawServer(RawServer.Ok("1"), RawServer.Ok("2"), null, RawServer.Ok("3"));
        // Two sends at once can leave two idle connections, or one if the first reply comes early,
        // so the number is read and not assumed.
        await Task.WhenAll(new Request("GET", server.Url).SendAsync(), new Request("GET", server.Url).SendAsync());
        var idle = server.Connections;

        var request = await SendUntilTimeout(server);

        Assert.Equal("3"u8, request.response!.bytes!);
        // The repeat goes to a new connection even when another idle one is left.
        Assert.Equal(idle + 1, server.Connections);
    }

    /// <summary>Many hosts have an IPv6 and an IPv4 address, but answer only at one of them.</summary>
    [Fact]
    public void After_a_failed_connection_the_next_one_goes_to_another_address_of_the_host()
    {
        // The IPv6 entry comes first but is skipped while onlyIPv4 is set. A failed request
        // changes what Choose returns: after host[1] fails comes host[2], and once both have
        // failed host[1] is chosen again.
        IPAddress[] host = [IPAddress.IPv6Any, IPAddress.Parse("127.0.0.2"), IPAddress.Parse("127.0.0.3")];
        foreach (var expected in new[] { host[1], host[2], host[1] })
        {
            Assert.Equal(expected, UriEx.Choose(host, onlyIPv4: true));
            // Nobody listens at this port.
            Send(new Request("GET", $"http://{expected}:1/") { maxRetryCount = 0 });
        }
        // The IPv6 address has not failed, so it is chosen as soon as it is allowed.
        Assert.Equal(host[0], UriEx.Choose(host, onlyIPv4: false));
    }

    [Fact]
    public void A_connection_that_either_side_announced_to_close_is_not_used_again()
    {
        // The server closes the first connection with its reply. The second request announces the
        // close itself, so its connection is given up although the server leaves it open. The last
        // two requests share the third.
        using var server = new RawServer(RawServer.Ok("1", "connection: close\r\n"), RawServer.Ok("2"), RawServer.Ok("3"), RawServer.Ok("4"));

        for (var i = 0; i < 4; i++)
            Assert.Equal(0, Send(new Request("GET", server.Url) { maxRetryCount = 0, keepAlive = i != 1 }).retryCount);

        Assert.Equal(3, server.Connections);
    }

    [Fact]
    public void Many_pictures_can_be_downloaded_at_once_and_leave_a_connection_for_the_game()
    {
        using var server = new RawServer([.. Enumerable.Repeat<string?>(null, 20), RawServer.Ok("late")]);
        // Requests that do not keep their connection are not held to ten per server, or the twenty
        // could not all be waiting at once.
        var pictures = Enumerable.Range(0, 20).Select(_ => new Request("GET", server.Url) { maxRetryCount = 0, keepAlive = false }).ToArray();
        foreach (var picture in pictures)
            picture.Send();
        // The server must have all twenty requests before the next is sent, or a picture could
        // take the "late" reply and leave a null one to the game's request.
        Wait(() => server.Requests.Length == 20);

        Assert.Equal("late"u8, Send(new Request("GET", server.Url) { maxRetryCount = 0 }).response!.bytes!);
        Array.ForEach(pictures, static picture => picture.Abort());
    }

    [Fact]
    public void A_connection_with_bytes_that_nobody_asked_for_is_not_used_again()
    {
        // Both replies go out in one write. If the connection were used again, the second request
        // would take "forged" for its answer.
        using var server = new RawServer(RawServer.Ok("1") + RawServer.Ok("forged"), RawServer.Ok("2"));

        Send(new Request("GET", server.Url));

        Assert.Equal("2"u8, Send(new Request("GET", server.Url)).response!.bytes!);
    }

    [Fact]
    public void Callbacks_of_requests_run_in_a_frame_and_never_after_an_abort()
    {
        Make<Loom>();
        GameLoop.Stepped = true;
        // Eleven replies for the first batch, the twelfth for the request aborted after its
        // answer, and null for the one aborted while waiting.
        using var server = new RawServer([.. Enumerable.Repeat(RawServer.Ok("x"), 12), null]);
        var completed = new List<Request>();
        // Many short retries let the eleventh request hold out until a connection is free.
        var requests = Enumerable.Range(0, 11).Select(_ => new Request("GET", server.Url) { maxRetryCount = 200, retryTimeBase = 5, completedCallback = completed.Add }).ToArray();
        // A server gets ten connections at most, so the eleventh request finds none at first and tries again.
        Array.ForEach(requests, request => request.Send());
        Assert.Empty(completed);
        Frames(1);
        Assert.Equal(11, completed.Count);
        Assert.All(completed, request => Assert.Equal(200, request.response?.status));
        Assert.InRange(server.Connections, 1, 10);

        var answered = new Request("GET", server.Url) { completedCallback = completed.Add };
        answered.Send();
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        Assert.Equal(200, answered.response?.status);
        // The reply is here, but the callback still waits for a frame; Abort must take it back.
        answered.Abort();
        Frames(1);
        Assert.Equal(11, completed.Count);

        var aborted = new Request("GET", server.Url) { timeout = 100, completedCallback = completed.Add };
        // Abort returns false for a request that has not been sent yet.
        Assert.False(aborted.Abort());
        aborted.Send();
        Assert.True(aborted.Abort());
        Frames(1);
        Assert.Equal(RequestState.Done, aborted.state);
        Assert.Equal(11, completed.Count);
    }

    /// <summary>Otherwise the player could press a button again before the game has dealt with the reply.</summary>
    [Fact]
    public void A_request_that_locks_input_is_not_done_before_its_callback_is_queued()
    {
        using var server = new RawServer(RawServer.Ok("x"));
        var request = new Request("GET", server.Url) { completedCallback = static _ => { } };
        // Keeps the state seen when the callback is handed over: still Reading then, and Done only
        // afterwards.
        var state = RequestState.Pending;
        // Without a Loom, the callback is dropped with a line in the log instead of being queued.
        Log.Sink = (_, text, _) => state = text.Contains("dropped") ? request.state : state;
        request.Send();
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        Assert.Equal((RequestState.Reading, RequestState.Done), (state, request.state));
    }

    [Fact]
    public void A_downloaded_file_holds_only_the_last_reply()
    {
        // The second body is shorter, so remains of the first would show if the file were not cut.
        using var server = new RawServer(RawServer.Ok("a long first body"), RawServer.Ok("short"));
        var path = Path.Combine(Folders.Persistent, "body");
        try
        {
            Send(new Request("GET", server.Url) { outputPath = path });
            var second = Send(new Request("GET", server.Url) { outputPath = path });

            Assert.Equal("short", File.ReadAllText(path));
            Assert.Null(second.response!.bytes);
        }
        finally
        {
            File.Delete(path);
        }
    }

    [Fact]
    public void Secrets_stay_out_of_the_log()
    {
        // Asks for the HTTP and TCP lines, as the search for "hush" can only judge lines that are
        // written. The lost first reply adds the line about the retry.
        GameDebug.LogTags = ["HTTP", "TCP"];
        using var server = new RawServer("", RawServer.Ok("body"));

        // The secret sits in four places: user information, path, query and header.
        var request = Send(With(new Request("get", server.Url.Replace("//", "//me:hush@") + "/Auth/hush/?page=2&authToken=hush&x=1"), ("Authorization", "Token hush")));

        Assert.StartsWith($"{server.Url}/Auth/***/?page=2&authToken=***&x=1 [ GET ] [ 200 OK ] [ 0(0) | 4(4) ] [ ", request.InfoString());
        Assert.Contains(Logged, line => line.EndsWith("Retry 1 times, in 0 seconds."));
        Assert.DoesNotContain(Logged, line => line.Contains("hush"));
    }

    /// <summary>
    /// A line break in name or value would start a header of its own, and a space would split the
    /// name.
    /// </summary>
    [Theory]
    [InlineData("X", "a\r\nb: c")]
    [InlineData("X: a\r\nb", "c")]
    [InlineData("del a", "photos")]
    public void A_header_that_could_be_taken_for_something_else_is_refused(string name, string value) =>
        Assert.Throws<ArgumentException>(() => new Request("GET", "http://host/").SetHeader(name, value));

    [Theory]
    [InlineData("flushall\r\nget", "HTTP/1.1")]
    [InlineData("get", "HTTP/1.1\r\nflushall")]
    [InlineData("config set dir", "HTTP/1.1")]
    [InlineData("del", "photos")]
    public void A_request_that_another_program_could_take_for_a_command_is_not_sent(string method, string protocol)
    {
        using var server = new RawServer("", RawServer.Ok("body"));
        Assert.Null(Send(new Request(method, server.Url) { protocol = protocol, maxRetryCount = 0 }).response);
    }

    /// <summary>
    /// Applies the headers in the given order, a null value included, and returns the same request
    /// so that it fits into a row of Wire.
    /// </summary>
    private static Request With(Request request, params (string Name, string? Value)[] headers)
    {
        foreach (var (name, value) in headers)
            request.SetHeader(name, value);
        return request;
    }

    /// <summary>
    /// Blocks until the last attempt has ended, so the caller can read response, exception and
    /// retryCount at once.
    /// </summary>
    private static Request Send(Request request)
    {
        request.synchronous = true;
        request.Send();
        return request;
    }

    /// <summary>
    /// Sends a request that the server doesn't answer at first. The time runs out only once the server has it: a real clock could also end
    /// the connecting, or the second attempt, on a busy machine.
    /// </summary>
    private static async Task<Request> SendUntilTimeout(RawServer server)
    {
        // GameTime.Device must already be a ManualTime, so callers set it first.
        var time = (ManualTime)GameTime.Device;
        var (before, start) = (server.Requests.Length, time.GetTimestamp());
        var request = new Request("GET", server.Url);
        var reply = request.SendAsync();
        Wait(() => server.Requests.Length > before);
        // Tries to advance until the clock has really moved, then stops, so that the second
        // attempt runs on a standing clock.
        Wait(() =>
        {
            time.AdvanceForWaiting(request.timeout);
            return time.GetTimestamp() > start;
        });
        await reply;
        return request;
    }
}
