/*
 * Sends requests through BrannockManager to local servers with scripted replies and checks both
 * ends: the text that reached the server, and what the game was told. The constructor builds the
 * components a request needs and records chosen game events in _told as "name firstValue";
 * callbacks in the tests add their own lines to the same list, so one comparison covers content
 * and order. Frames run only when a test asks for them, so a reply takes effect after a call to
 * Frames or Wait. Tests that depend on real time or on several connections turn GameLoop.Stepped
 * off first.
 */
using Google.Protobuf;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Client.Net;

public sealed class RestTests : GameTest
{
    /// <summary>
    /// An event missing here leaves no trace in _told, so the exact comparisons below prove nothing
    /// about it.
    /// </summary>
    private static readonly string[] _events =
        ["GameRequestDone", "HandleBrannockError", "ShowMessageOK", "NetworkErrorNotResetGame", "ShowHintText", "NetworkChanged", "NetworkChangedDetail", "RequestsCountDecreased"];

    private readonly BrannockManager _manager;
    private readonly Holder _holder;
    private readonly List<string> _told = [];

    /// <summary>
    /// Adds nothing to DelegatedBehaviour; it gives the tests a component that can send requests,
    /// hold listeners and be destroyed.
    /// </summary>
    private sealed class Holder : DelegatedBehaviour;

    public RestTests()
    {
        GameLoop.Stepped = true;
        Make<Loom>();
        Make<GameEvent>();
        Make<DataBindingManager>();
        Make<UIBaseProcess>();
        var holder = new SceneObject("BrannockManager");
        holder.Add<BrannockErrorHandler>();
        _manager = holder.Add<BrannockManager>();
        _holder = Make<Holder>();
        // Reads values[0] without a check, so a listed event must carry at least one value. An
        // empty first value leaves a trailing space, as in "ShowMessageOK ".
        foreach (var name in _events)
            _holder.RegisterGameEvent(name, values => _told.Add($"{name} {values[0]}"));
        // The components get one frame to start, and whatever they announce in it is cleared, so
        // each test begins with an empty list.
        Frames(1);
        _told.Clear();
    }

    [Fact]
    public void A_request_is_sent_with_all_parameters_and_headers_that_were_set()
    {
        using var server = new RawServer(RawServer.Ok("{}", "content-type: application/json\r\n"));
        // The surplus slashes are deliberate: the base ends in two, and the resource below begins
        // and ends with one, yet the request line must read /api/zvk/item/7.
        _manager.GameServerUrl = server.Url + "/api//";
        // 1L << 40 is 1099511627776, which does not fit in 32 bits, so a world id cut to an int
        // would show up in the header.
        _manager.ConfigBearerAuth("key").ConfigOpenId("me").ConfigWorldId(1L << 40);
        // Fills the {who} placeholder of the resource below.
        _holder.SetData("who", 7);

        _holder.GameRequest("/zvk/item/{who}/").Page(2, 20).Filter("a", 1).Filter("b", "x").Query("c", 1.5).AddHeader("X-More", "yes").GetCS(null, null);
        Frames(2);

        var lines = server.Requests.Single().Split("\r\n");
        // Both Filter calls end up in a single JSON object, {"a":1, "b":"x"}, in which quotes,
        // braces and the space are escaped but colons and commas are not.
        Assert.Equal("GET /api/zvk/item/7?page=2&perPage=20&filter=%7B%22a%22:1,%20%22b%22:%22x%22%7D&c=1.5 HTTP/1.1", lines[0]);
        Assert.Equal(["authorization: Token key", "openid: me", "worldid: 1099511627776"], lines[1..4]);
        // The sequence number depends on how many requests were made before, so only the name of
        // the header is compared.
        Assert.StartsWith("msgseq: ", lines[4]);
        Assert.Equal(["accept: application/wireformat", "x-more: yes", "host: 127.0.0.1"], lines[5..8]);
        Assert.Equal(["GameRequestDone api/zvk/item/7"], _told);
    }

    /// <summary>
    /// A success raises GameRequestDone and then runs its callback. The 404 stops at the error
    /// callback because that returns true; 400 and 500 return false and go on, the first to the
    /// scripts as HandleBrannockError, the second to the player as a message. With no reply at all
    /// the error callback is not even asked, which is why the last row expects no "failed" line
    /// although handled is true.
    /// </summary>
    [Theory]
    [InlineData("200", "{}", false, "GameRequestDone r", "done 200")]
    [InlineData("404", "{}", true, "failed [NotFoundError] uri: */r, tag: t, status: 404, response: {}")]
    [InlineData("400", "{\"code\": 1}", false, "failed [BadRequestError] uri: */r, tag: t, status: 400, response: {\"code\": 1}", "HandleBrannockError 400")]
    [InlineData("500", "[1]", false, "failed [BrannockError] uri: */r, tag: t, status: 500, response: [1]", "ShowMessageOK Window_NetworkError")]
    [InlineData("", "", true, "ShowMessageOK Window_NetworkError")]
    public void A_failure_reaches_its_callback_the_scripts_or_the_player(string status, string body, bool handled, params string[] expected)
    {
        Make<LocaleManager>();
        // An empty status stands for a server that answers with nothing. The content length counts
        // characters, which equals bytes only while the bodies are ASCII.
        using var server = new RawServer(status == "" ? "" : $"HTTP/1.1 {status} X\r\ncontent-type: application/json\r\ncontent-length: {body.Length}\r\n\r\n{body}");
        _manager.GameServerUrl = server.Url;
        var request = _holder.GameRequest("r").WithTag("t");
        // Makes the first failure final, so that two frames are enough to see its outcome.
        request.maxRetryCount = 0;

        request.PostCS(new Kick { Reason = 1 }, response => _told.Add($"done {response.Status}"), error =>
        {
            // The address of the server differs from run to run, so it is replaced before the
            // comparison.
            _told.Add($"failed {error}".Replace(server.Url, "*"));
            return handled;
        });
        Frames(2);

        Assert.Equal(expected, _told);
    }

    /// <summary>
    /// Covers a connection without an answer and an HTML error page, which must be treated alike.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("HTTP/1.1 502 Bad Gateway\r\ncontent-type: text/html\r\ncontent-length: 12\r\n\r\n<h1>502</h1>")]
    public void A_failed_account_request_does_not_restart_the_game(string reply)
    {
        using var server = new RawServer(reply);
        _manager.AccountServerUrl = server.Url;

        _holder.AccountRequest("Auth").GetCS(null, null);
        Frames(2);

        // The event differs from the one for game requests, and the missing ShowMessageOK shows
        // that the player is not sent back to the start.
        Assert.Equal([$"NetworkErrorNotResetGame {server.Url}/Auth"], _told);
        Assert.Single(server.Requests);
    }

    [Fact]
    public void A_request_without_a_server_address_ends_with_a_message_to_the_player()
    {
        NetworkReachability.Kind = NetworkReachability.NotReachable;
        _holder.DirRequest("Dir").GetCS(_ => _told.Add("done"), null);
        // The complaint is logged during GetCS itself, before any frame runs; the message to the
        // player follows in the frames below.
        Assert.Contains("names no server", Assert.Single(Logged));
        Frames(2);

        Assert.Equal(["ShowMessageOK "], _told);
    }

    [Fact]
    public void A_reply_is_dropped_when_the_component_that_asked_was_destroyed()
    {
        using var server = new RawServer(RawServer.Ok("{}"));
        _manager.GameServerUrl = server.Url;
        // A second component asks, since _holder must survive to go on recording events.
        var owner = Make<Holder>();

        owner.GameRequest("r").GetCS(_ => _told.Add("done"), null);
        owner.Destroy();
        Frames(3);

        Assert.Single(server.Requests);
        Assert.Empty(_told);
        // The dropped reply must still be counted as finished, or the manager would look busy for
        // good.
        Assert.False(_manager.isNetworkBusy());
    }

    [Fact]
    public void Each_server_gets_five_requests_at_a_time_and_input_is_locked_meanwhile()
    {
        GameLoop.Stepped = false;
        // The test relies on these servers leaving their requests unanswered, so that a place
        // becomes free only through Abort.
        using var slow = new RawServer(new string?[7]);
        using var other = new RawServer(new string?[2]);
        var requests = Enumerable.Range(0, 9).Select(i => new Request("GET", $"{(i < 7 ? slow : other).Url}/{i}") { maxRetryCount = 0 }).ToArray();
        _manager.EnableCheckRequestCount(true);

        Array.ForEach(requests, request => _manager.QueueRequest(request));
        Frames(1);
        // Requests 0 to 4 fill the five places of the slow server, so 5 and 6 wait. 7 and 8 were
        // queued later but go to the other server and start at once.
        Assert.Equal([5, 6], requests.Index().Where(each => each.Item.state == RequestState.Pending).Select(each => each.Index));
        Assert.Equal((int)LockInputFlag.NetworkLoading, _holder.GetData("LockInputFlags"));

        // Spinning runs no frames, so the manager cannot start request 5 before the Frames call
        // that follows the abort.
        Assert.True(SpinWait.SpinUntil(() => slow.Requests.Length == 5, 5000));
        requests[3].Abort();
        Assert.True(SpinWait.SpinUntil(() => requests[3].state == RequestState.Done, 5000));
        Frames(1);
        Assert.NotEqual(RequestState.Pending, requests[5].state);
        Assert.Equal(RequestState.Pending, requests[6].state);
        // Nine requests less the aborted one leave eight.
        Assert.Equal(["RequestsCountDecreased 8"], _told);

        Array.ForEach(requests, request => request.Abort());
        // Abort is repeated until all are done, because a request that was still waiting at the
        // first call may not have finished by it.
        Wait(() =>
        {
            Array.ForEach(requests, request => request.Abort());
            return requests.All(request => request.state == RequestState.Done);
        });
        Frames(1);
        Assert.Equal(0, _holder.GetData("LockInputFlags"));
    }

    [Fact]
    public void Requests_wait_while_there_is_no_network()
    {
        // Names under .invalid never resolve, so the request cannot succeed; the test looks only
        // at whether it has left the queue.
        var far = new Request("GET", "http://server.invalid/") { maxRetryCount = 0 };
        NetworkReachability.Kind = NetworkReachability.NotReachable;

        _manager.QueueRequest(far);
        Frames(2);
        Assert.Equal(RequestState.Pending, far.state);
        Assert.True(far.paused);

        NetworkReachability.Kind = NetworkReachability.CarrierNetwork;
        Frames(1);
        Assert.NotEqual(RequestState.Pending, far.state);
        Assert.False(far.paused);
        Assert.Equal(["NetworkChanged False", "NetworkChangedDetail 0", "NetworkChanged True", "NetworkChangedDetail 1"], _told);
    }

    [Fact]
    public void While_requests_are_stopped_a_new_one_is_refused_with_a_hint()
    {
        _manager.StopRequestTime = 100;
        _manager.QueueRequest(new Request("GET", "http://localhost/"));

        // No frame has run, so the refusal happens inside QueueRequest.
        Assert.Single(_told, "ShowHintText ");
    }

    [Fact]
    public void New_client_credentials_replace_those_already_in_a_body()
    {
        using var server = new RawServer(RawServer.Ok("{}"), RawServer.Ok("{}"));
        _manager.GameServerUrl = server.Url;
        // The same dictionary is posted twice, so anything the first request wrote into it would
        // still be there for the second.
        var body = new OrderedDictionary<string, object?> { ["a"] = 1 };

        _manager.ConfigClientAuth("old", "1");
        _manager.GameResourceAt("r").WithClientAuth().PostCS(body, null, null);
        Frames(2);
        _manager.ConfigClientAuth("new", "2");
        _manager.GameResourceAt("r").WithClientAuth().PostCS(body, null, null);
        Frames(2);

        Assert.EndsWith("""{"a":1, "client_id":"new", "client_secret":"2"}""", server.Requests[1]);
    }

    /// <summary>
    /// The last segment must be a whole number: "zvk/item/1024/" splits into target 1024 and
    /// collection "zvk/item/", while "12x" yields no target and leaves the request unpacked.
    /// </summary>
    [Theory]
    [InlineData("zvk/item/1024/", "1024", "zvk/item/", "http://host/zvk/item/")]
    [InlineData("1024", "1024", "", "http://host/")]
    [InlineData("zvk/item/12x", null, null, null)]
    public void Only_requests_for_numbered_items_can_be_merged(string resource, string? target, string? collection, string? path)
    {
        _manager.GameServerUrl = "http://host";

        var request = _manager.GameResourceAt(resource).Pack();

        Assert.Equal((target, collection, path, target is not null), (request.PackTarget, request.PackResourceName, request.PackPath, request.isPacked));
        Assert.Equal(request.Headers["msgseq"], request.Copy().Headers["msgseq"]);
        // A copy keeps its number, yet one number is used up in between: if the request has 5, the
        // next one made gets 7.
        Assert.Equal(int.Parse(request.Headers["msgseq"]!) + 2, int.Parse(_manager.GameResourceAt(resource).Headers["msgseq"]!));
    }

    [Fact]
    public void An_error_contains_the_servers_message()
    {
        Assert.Equal("no", Assert.IsType<UnauthorizedError>(BrannockErrorFactory.Create(401, """{"error": {"msg": "no"}}""", null, null)).Message);
        // Valid JSON without an error object gives a null message instead of an exception.
        Assert.Null(((UnauthorizedError)BrannockErrorFactory.Create(401, "[]", null, null)).Message);
        Assert.Equal("[ServerNotAvailableError] uri: u, tag: <EMPTY>, status: -1, response: <EMPTY>", BrannockErrorFactory.Create(-1, "dropped", null, "u").ToString());
    }

    [Fact]
    public void After_a_connection_was_kicked_or_stopped_a_new_one_can_be_opened()
    {
        using var server = LoopbackServer.Start();
        var key = server.SignIn();
        _manager.ConfigBearerAuth(key.Token).PushServerUrl = server.PushAddress;
        var lua = Make<LuaManager>();
        var account = lua.NewTable();
        account["openId"] = key.OpenId;
        account["accessToken"] = key.Token;
        _holder.SetData("accountCache", account);
        // Both services report to one list, so the final comparison also checks the order of the
        // kicks.
        var kicked = new List<int>();
        _manager.RegisterWebSocketKickCallback(WebSocketTag.PushService, socket => kicked.Add(socket.DisconnectReason));
        _manager.RegisterWebSocketKickCallback(WebSocketTag.FightService, socket => kicked.Add(socket.DisconnectReason));
        GameLoop.Stepped = false;

        // Registering a listener is enough to open the connection; nothing has been sent when the
        // session id appears.
        _holder.RegisterWebSocketMessageListener<KickAll>(WebSocketTag.PushService, Hear);
        Wait(() => _manager.GetSessionId(WebSocketTag.PushService) > 0);
        server.Sessions[0].Send(new KickAll { Reason = 5 });
        Wait(() => _told.Contains("heard 5"));

        // The connection is stopped and opened again within one frame: the end of the old one must not close the new one.
        server.Sessions[0].Kick(1002);
        _manager.StopWebSocket(WebSocketTag.PushService);
        _holder.WebSocketSendMessage(WebSocketTag.PushService, new CsLogin());
        Wait(() => _manager.GetSessionId(WebSocketTag.PushService) > 0);
        // The old session was kicked with 1002, but it had been stopped on purpose, so its end is
        // not reported.
        Assert.Empty(kicked);

        server.Sessions[1].Kick(1002);
        Wait(() => kicked.Count == 1);
        Assert.Equal(0, _manager.GetSessionId(WebSocketTag.PushService));

        // The fight service has no address.
        _holder.WebSocketSendMessage(WebSocketTag.FightService, new CsLogin());
        Wait(() => kicked.Count == 2);
        Assert.Equal([1002, 1007], kicked);

        void Hear(IMessage? message) => _told.Add($"heard {((KickAll)message!).Reason}");
    }
}
