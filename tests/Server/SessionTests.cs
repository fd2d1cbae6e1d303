/*
 * Runs a loopback server and checks how its sessions number, keep, resend and refuse messages, and
 * how it answers from fixture files. xUnit builds a new instance for each test case, so no session
 * or file passes from one to the next. A test connects a Client, which says hello, and reads the
 * first reply, a ScConnect or a Kick. It then drives the server's side through Sessions and checks
 * what comes out of the socket. Reads and waits have time limits, so a missing message fails the
 * test instead of hanging it.
 */
using System.Net.WebSockets;
using System.Security.Cryptography;
using Google.Protobuf;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Server;

public sealed class SessionTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("zvk-server-").FullName;
    private readonly LoopbackServer _server;
    private readonly SessionKey _key;

    public SessionTests()
    {
        _server = LoopbackServer.Start(new ServerOptions { Fixtures = _folder });
        _key = _server.SignIn();
    }

    /// <summary>
    /// The server stops before its folder goes, as it reads fixtures from there while it runs.
    /// </summary>
    public void Dispose()
    {
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    /// <summary>A client with the WebSocket of .NET, not our own: it masks its frames, and refuses a wrong upgrade.</summary>
    private sealed class Client : IDisposable
    {
        private readonly ClientWebSocket _socket = new();

        /// <summary>
        /// The hello has to be the first message, and it goes out with number 0, so the client's
        /// own messages count from 1.
        /// </summary>
        public static async Task<Client> Connect(LoopbackServer server, CsConnect hello)
        {
            var client = new Client();
            await client._socket.ConnectAsync(new Uri(server.PushAddress), default);
            await client.Send(0, hello);
            return client;
        }

        /// <summary>
        /// Number 0 keeps a message out of the count: after login 1 and a heartbeat with 0, the
        /// server still reports 1 as received. The acknowledged number tells the server up to where
        /// its own messages have arrived.
        /// </summary>
        public Task Send(int number, IMessage message, int acknowledged = 0) => _socket.SendAsync(new CsMessage
        {
            SeqCs = number,
            SeqScReceived = acknowledged,
            Message = new Message { Type = message.Descriptor.Name, Data = message.ToByteString() },
        }.ToByteArray(), WebSocketMessageType.Binary, true, default);

        /// <summary>
        /// Joins the parts of one message, which must fit in the 100,000 bytes. The 20 seconds
        /// cover the whole message, not each part. An orderly close gives EndOfStreamException,
        /// which is no WebSocketException, so a test can tell it from a broken connection.
        /// </summary>
        public async Task<ScMessage> Receive()
        {
            using var timeout = new CancellationTokenSource(TimeSpan.FromSeconds(20));
            var buffer = new byte[100_000];
            var length = 0;
            while (true)
            {
                var part = await _socket.ReceiveAsync(buffer.AsMemory(length), timeout.Token);
                length += part.Count;
                if (part.MessageType == WebSocketMessageType.Close)
                    throw new EndOfStreamException();
                if (part.EndOfMessage)
                    return ScMessage.Parser.ParseFrom(buffer, 0, length);
            }
        }

        /// <summary>
        /// The type is compared before parsing, because protobuf can read the bytes of another
        /// message without an error and leave only unknown fields.
        /// </summary>
        public async Task<T> Receive<T>() where T : IMessage<T>, new()
        {
            var package = await Receive();
            var message = new T();
            Assert.Equal(message.Descriptor.Name, package.Message.Type);
            message.MergeFrom(package.Message.Lz4 ? Lz4.Unpack(package.Message.Data.Span) : package.Message.Data.ToByteArray());
            return message;
        }

        public void Dispose() => _socket.Dispose();
    }

    /// <summary>
    /// Session 0 asks for a new session; another number asks to go on with that one from the
    /// acknowledged message.
    /// </summary>
    private CsConnect Hello(int session = 0, int acknowledged = 0) => new() { OpenId = _key.OpenId, Token = _key.Token, SessionId = session, SeqScReceived = acknowledged };

    [Fact]
    public async Task A_session_goes_on_without_losing_messages_after_its_connection_broke()
    {
        using var first = await Client.Connect(_server, Hello());
        var welcome = await first.Receive<ScConnect>();
        var session = Assert.Single(_server.Sessions);
        Assert.Equal((session.Id, 0), (welcome.SessionId, welcome.SeqCsReceived));

        var received = new List<string>();
        session.Received += message => received.Add(CsLogin.Parser.ParseFrom(message.Data).Device);
        await first.Send(1, new CsLogin { Device = "one" });
        session.Send(new KickAll { Reason = 1 });
        session.Send(new KickAll { Reason = 2 });
        Assert.Equal(1, (await first.Receive()).SeqSc);
        Assert.Equal(2, (await first.Receive()).SeqSc);
        // Both messages have arrived, but only 1 is acknowledged, so the server has to keep 2 for
        // the next connection.
        await first.Send(0, new CsHeartbeat { TimeMsClient = 77 }, acknowledged: 1);
        Assert.Equal(77, (await first.Receive<ScHeartbeat>()).TimeMsClient);
        session.Reset();
        await Assert.ThrowsAnyAsync<WebSocketException>(() => first.Receive());
        // Sent while no client is connected: it still takes number 3 and waits.
        session.Send(new KickAll { Reason = 3 });

        using var second = await Client.Connect(_server, Hello(session.Id, acknowledged: 1));
        Assert.Equal(1, (await second.Receive<ScConnect>()).SeqCsReceived);
        Assert.Equal(2, (await second.Receive()).SeqSc);
        Assert.Equal(3, (await second.Receive()).SeqSc);
        // Login 1 is repeated as if the client did not know it had arrived. The server drops it by
        // its number, so the list holds "one" only once.
        await second.Send(1, new CsLogin { Device = "one" });
        await second.Send(2, new CsLogin { Device = "two" });
        // The answer to this heartbeat shows that both logins were counted before the list is
        // compared.
        await second.Send(0, new CsHeartbeat());
        Assert.Equal(2, (await second.Receive()).SeqCsReceived);
        Assert.Equal(["one", "two"], received);
    }

    /// <summary>Otherwise the server would keep all that is said for everybody who has ever played.</summary>
    [Fact]
    public async Task A_client_that_has_missed_too_much_begins_a_new_session()
    {
        using var first = await Client.Connect(_server, Hello());
        var lost = (await first.Receive<ScConnect>()).SessionId;
        // Makes 1001 messages, none of them acknowledged, which is more than the server keeps for
        // a session.
        for (var i = 0; i <= 1000; i++)
            _server.Sessions[0].Send(new KickAll());
        _server.Sessions[0].Reset();
        // The session is given up in the background, so the test waits for it before trying to
        // return.
        Assert.True(SpinWait.SpinUntil(() => _server.Sessions[0].IsLost, TimeSpan.FromSeconds(20)));

        using var second = await Client.Connect(_server, Hello(lost));
        Assert.Equal((int)ErrorMessageBox.ErrorKickReasonReconnectReject, (await second.Receive<Kick>()).Reason);
        using var third = await Client.Connect(_server, Hello());
        Assert.NotEqual(lost, (await third.Receive<ScConnect>()).SessionId);
    }

    /// <summary>Otherwise a few of them could fill the server's memory.</summary>
    [Fact]
    public async Task A_client_that_reads_nothing_loses_its_connection()
    {
        using var client = await Client.Connect(_server, Hello());
        await client.Receive<ScConnect>();
        // Makes 20,000 random hex digits, which LZ4 can hardly shorten. 4000 such messages are
        // about 80 MB, far more than the socket's buffers take while nobody reads.
        var message = new ClearMessage { SenderId = Convert.ToHexString(RandomNumberGenerator.GetBytes(10_000)) };
        for (var i = 0; i < 4000; i++)
            _server.Sessions[0].Send(message);
        Assert.True(SpinWait.SpinUntil(() => _server.Sessions[0].IsLost, TimeSpan.FromSeconds(20)));
    }

    [Fact]
    public async Task Messages_arrive_whole_even_when_they_are_sent_in_parts()
    {
        using var client = await Client.Connect(_server, Hello());
        await client.Receive<ScConnect>();
        var session = _server.Sessions[0];
        var message = new ClearMessage { SenderId = new string('x', 5000) };
        // Goes through the values of Delivery, so a new one is tested without a change here.
        foreach (var delivery in Enum.GetValues<Delivery>())
        {
            session.Send(message, delivery);
            Assert.Equal(message, await client.Receive<ClearMessage>());
        }
        session.SendTogether(message, new KickAll());
        Assert.Equal(["ClearMessage", "KickAll"], (await client.Receive<RepeatedMessage>()).Message.Select(part => part.Type));
        session.SkipNumber();
        session.Send(message);
        // The 6 counts the numbers used by the loop, the joined pair, the skipped one and this
        // message. A new value in Delivery therefore moves it.
        Assert.Equal(6, (await client.Receive()).SeqSc);
    }

    [Fact]
    public async Task A_client_with_a_wrong_key_or_session_is_kicked_with_the_reason()
    {
        // The upgrade succeeds even with a wrong token; the refusal comes afterwards as a Kick in
        // place of the ScConnect.
        using var stranger = await Client.Connect(_server, new CsConnect { OpenId = _key.OpenId, Token = "guess" });
        Assert.Equal((int)ErrorMessageBox.ErrorKickReasonSessionVerifyFailed, (await stranger.Receive<Kick>()).Reason);
        using var late = await Client.Connect(_server, Hello(session: 9));
        Assert.Equal((int)ErrorMessageBox.ErrorKickReasonReconnectReject, (await late.Receive<Kick>()).Reason);
        Assert.Empty(_server.Sessions);
    }

    /// <summary>
    /// The first case names a message that does not exist, the second a real one whose field is
    /// written playerid instead of playerId.
    /// </summary>
    [Theory]
    [InlineData("ScLogin", "no message ScLogin")]
    [InlineData("ScLoginBegin", "playerid")]
    public async Task A_mistake_in_a_file_of_messages_is_reported_with_its_line(string type, string word)
    {
        Directory.CreateDirectory(Path.Combine(_folder, "push"));
        File.WriteAllText(Path.Combine(_folder, "push", "CsLogin.json"), $"[\n{{\"{type}\": {{\"playerid\": \"k\"}} }}]");
        var report = new TaskCompletionSource<string>();
        // TrySetResult keeps the first report and ignores later ones, where SetResult would throw
        // inside the server's event.
        _server.Failed += line => report.TrySetResult(line);
        using var client = await Client.Connect(_server, Hello());
        await client.Receive<ScConnect>();
        await client.Send(1, new CsLogin());
        Assert.Contains("CsLogin.json(2): ", await report.Task.WaitAsync(TimeSpan.FromSeconds(20)));
        Assert.Contains(word, await report.Task);
    }

    [Fact]
    public async Task A_message_is_answered_by_its_fixture_and_chat_reaches_every_player()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "push"));
        // The two answers are expected in the order of the file.
        File.WriteAllText(Path.Combine(_folder, "push", "CsLogin.json"), """[ {"ScLoginBegin": {"playerId": "k"}}, {"ScLoginEnd": {"baseInfo": {"level": 12}}} ]""");
        using var client = await Client.Connect(_server, Hello());
        await client.Receive<ScConnect>();
        await client.Send(1, new CsLogin());
        Assert.Equal("k", (await client.Receive<ScLoginBegin>()).PlayerId);
        Assert.Equal(12u, (await client.Receive<ScLoginEnd>()).BaseInfo.Level);

        using var http = new HttpClient();
        using var request = new HttpRequestMessage(HttpMethod.Post, _server.Address + "/zvk/chat/") { Content = new StringContent("""{"content": "boom", "channel": 1}""") };
        request.Headers.TryAddWithoutValidation("Authorization", "Token " + _key.Token);
        request.Headers.Add("OpenId", _key.OpenId);
        request.Headers.Add("WorldId", "1");
        // The status is not checked; the proof is the message on the WebSocket, whose sender the
        // server adds, as the request does not name it.
        await http.SendAsync(request);
        Assert.True(await client.Receive<WorldMessage>() is { Content: "boom", Sender: "keeper" });
    }
}
