/*
 * Tests the push connection against a local server through broken connections, pauses, kicks and
 * damaged input. The game clock is manual, so timeouts and heartbeats come due when a test
 * advances it, while the network itself runs in real time. The tests follow the client through its
 * log: the constructor counts each distinct line, and Logs and LogsOf turn those counts into state
 * changes and packages to wait for. Connect must come first in a test, and Settle and Lose build
 * on the counts it leaves behind.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Security.Cryptography;
using Google.Protobuf;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Socket;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Client.Net;

public sealed class WebSocketTests : GameTest
{
    private readonly ManualTime _time = new();
    private readonly LoopbackServer _server = LoopbackServer.Start();
    private readonly WebSocket _socket = new("[Test]");
    /// <summary>
    /// The first two entries are useless on purpose; Connect appends the real address, so each test
    /// also shows that bad ones are passed over.
    /// </summary>
    private readonly List<string?> _addresses = [null, "no address"];
    private readonly List<int> _heard = [];
    private readonly WebSocket.DelegateMessage _listener;
    /// <summary>
    /// Lines can be logged from other threads while a test reads the counts, hence the concurrent
    /// dictionary.
    /// </summary>
    private readonly ConcurrentDictionary<string, int> _logged = new();
    private bool _givenUp;

    public WebSocketTests()
    {
        GameTime.Device = _time;
        // Without this tag the client's lines would not reach the sink, and waits for them would
        // not end.
        GameDebug.LogTags = ["WebSocket"];
        // Keeps only the text after the socket's name, so that the keys match those built in Logs.
        Log.Sink = (_, line, _) => _logged.AddOrUpdate(line.Split("[Test]")[^1], 1, (_, count) => count + 1);
        Make<Loom>();
        // The number is the first word of the sender id, as Numbered writes it: "12 xxxxxxxxxx"
        // gives 12.
        _listener = message => _heard.Add(int.Parse(((ClearMessage)message!).SenderId.Split(' ')[0]));
        _socket.RegisterMessageListener("ClearMessage", _listener);
        _socket.DisconnectedCallback = () => _givenUp = true;
    }

    public override void Dispose()
    {
        _socket.Abort();
        // Waits for the connection to wind up, so that it does not run on into the cleanup or the
        // next test.
        Wait(() => _logged.ContainsKey("Terminated"));
        base.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Ten_thousand_messages_each_way_arrive_once_and_in_order_though_connections_break()
    {
        const int Count = 10_000;
        var session = Connect();
        var received = new ConcurrentQueue<Message>();
        session.Received += received.Enqueue;
        // A fixed seed makes the same choices in each run, though the timing of the threads still
        // varies.
        var chance = new Random(1);
        for (var i = 0; i < Count; i++)
        {
            _socket.SendMessage(Numbered(i, chance));
            session.Send(Numbered(i, chance), (Delivery)chance.Next(3));
            // Out of 2000 values, 8 reset the connection, 2 silence the server, 10 pause the
            // client and 80 run a frame. Over 10,000 rounds that is about 40, 10, 50 and 400
            // times.
            switch (chance.Next(2000))
            {
                case < 8:
                    Lose(session, session.Reset);
                    break;
                case < 10:
                    Lose(session, session.FallSilent);
                    break;
                case < 20:
                    // The clock is about to leap by a minute, which would make an attempt to
                    // connect time out.
                    Settle();
                    _socket.Paused = true;
                    _time.Advance(60_000);
                    _socket.Paused = false;
                    break;
                case < 100:
                    Frames(1);
                    break;
            }
        }
        Wait(() => _heard.Count == Count && received.Count == Count);

        Assert.Equal(Enumerable.Range(0, Count), _heard);
        Assert.Equal(Enumerable.Range(0, Count), received.Select(message => int.Parse(ClearMessage.Parser.ParseFrom(message.Data).SenderId.Split(' ')[0])));
        // One session after all the breaks: the client resumed it each time instead of starting
        // anew.
        Assert.Single(_server.Sessions);
        TestContext.Current.TestOutputHelper!.WriteLine($"{Logs("Disconnect", "Connect")} reconnections, {Latency(session)}");
    }

    [Fact]
    public void The_server_can_ask_for_more_frequent_heartbeats()
    {
        var session = Connect();
        Wait(() => LogsOf("<<< [ ScHeartbeat ]") == 1);
        session.Send(new ScHeartbeat { IntervalMs = 1000 });
        // The new interval has to be known before the clock moves, or the second heartbeat would
        // not be due.
        Wait(() => LogsOf("<<< [ ScHeartbeat ]") == 2);

        _time.Advance(1000);
        Wait(() => LogsOf(">>> [ CsHeartbeat ]") == 2);
    }

    /// <summary>
    /// The answer took 400 ms, and the server may have read its clock at any moment of them. So only a larger difference shows that the
    /// client's clock is wrong.
    /// </summary>
    [Theory]
    [InlineData(150, 0)]
    [InlineData(1000, 1200)]
    public void A_slow_heartbeat_corrects_only_a_clock_that_is_surely_wrong(int ahead, int correction)
    {
        var sent = GameTime.UtcMs;
        var session = Connect();
        Wait(() => LogsOf("<<< [ ScHeartbeat ]") == 1);
        // Once this message is heard, earlier traffic is dealt with and the clock can be moved
        // without disturbing it.
        session.Send(new ClearMessage { SenderId = "1" });
        Wait(() => _heard.Count == 1);

        _time.Advance(400);
        var before = GameTime.serverUtcMs;
        // Claims to answer a heartbeat sent 400 ms ago. The expected 1200 is the 1000 ms the
        // server is ahead plus half of those 400; for 150 the same sum is 350, less than the
        // answer took, and the clock stays as it is.
        session.Send(new ScHeartbeat { TimeMsClient = sent, TimeMsServer = before + ahead });
        // Messages arrive in order, so hearing this one means that the heartbeat before it has
        // been handled.
        session.Send(new ClearMessage { SenderId = "2" });
        while (_heard.Count == 1)
            Frames(1, seconds: 0);
        // The clock may have gone on a little meanwhile.
        Assert.InRange(GameTime.serverUtcMs - before, correction, correction + 300);
    }

    [Fact]
    public void A_kick_ends_the_connection_and_says_why()
    {
        var session = Connect();

        session.Kick(1002, "shouting", 60);
        Wait(() => _givenUp);

        Assert.Equal((1002, "shouting", 60u), (_socket.DisconnectReason, _socket.BanReason, _socket.BanTime));
        Wait(() => _logged.GetValueOrDefault("Terminated") == 1);
        // The same object can be connected again after a kick, and this run must terminate too,
        // even with empty credentials.
        _socket.Connect([_server.Address], 1, "", "");
        Wait(() => _logged.GetValueOrDefault("Terminated") == 2);
    }

    [Fact]
    public void A_lost_connection_is_not_reopened_before_the_end_of_a_pause()
    {
        var session = Connect();
        session.Reset();
        Wait(() => Logs("Transfer", "Disconnect") == 1);
        _socket.Paused = true;
        var address = _addresses[^1];
        _addresses.Remove(address);
        var lost = _time.GetTimestamp();
        // One call need not move the clock, so it is repeated until the time has really changed.
        Wait(() =>
        {
            _time.AdvanceForWaiting(1000);
            return _time.GetTimestamp() > lost;
        });
        // Gives a wrong attempt to reconnect 100 ms of real time to show itself.
        Assert.False(SpinWait.SpinUntil(() => Logs("Disconnect", "Connect") > 0, 100));

        _addresses.Add(address);
        _socket.Paused = false;
        Wait(() => Logs("Authenticate", "Transfer") == 2);
    }

    /// <summary>Happens when the game restarts. The loom warns of callbacks that come too late: "dropped".</summary>
    [Fact]
    public void An_aborted_connection_passes_on_no_messages_after_the_game_ended()
    {
        var session = Connect();
        session.SendTogether(Enumerable.Range(0, 50_000).Select(static i => new ClearMessage { SenderId = $"{i}" }));
        // Stops at the first messages heard, while many of the 50,000 are still on their way.
        Wait(() => _heard.Count > 0);
        _socket.Abort();
        Loom.Instance!.Owner.DestroyNow();
        Wait(() => _logged.ContainsKey("Terminated"));
        Assert.DoesNotContain(_logged.Keys, static line => line.Contains("dropped"));
    }

    [Fact]
    public void A_message_that_waits_for_the_next_frame_is_dropped_by_an_abort()
    {
        var session = Connect();
        session.Send(new ClearMessage { SenderId = "1" });
        // Sleeps instead of running frames: the message is read and logged in the background, but
        // its listener would run only in a frame.
        while (LogsOf("<<< [ ClearMessage ]") == 0)
            Thread.Sleep(1);
        // The log line may come just before the message is queued for the next frame, so this
        // leaves time for that step.
        Thread.Sleep(20);
        _socket.Abort();
        Frames(3);
        Assert.Empty(_heard);
    }

    [Fact]
    public void A_kick_is_reported_even_if_the_server_closes_the_connection_right_after_it()
    {
        var session = Connect();
        // This message is longer than one read, so the kick and the close arrive together in the next.
        _socket.Paused = true;
        // Random digits keep the message long even if it is compressed, which a run of one letter
        // would not.
        session.Send(new ClearMessage { SenderId = "1 " + Convert.ToHexString(RandomNumberGenerator.GetBytes(20_000)) });
        session.Kick(1002, "shouting", 60);
        session.Close();
        _socket.Paused = false;
        Wait(() => _givenUp);

        Assert.Equal((1002, "shouting"), (_socket.DisconnectReason, _socket.BanReason));
    }

    /// <summary>Without a limit, 30,000 levels would overflow the stack and end the process.</summary>
    [Fact]
    public void A_message_that_is_nested_too_deep_costs_only_the_connection()
    {
        var session = Connect();
        IMessage nested = new ClearMessage { SenderId = "1" };
        // Each level is stored as bytes inside the next, so protobuf's own limit on nested
        // messages does not notice the depth.
        for (var i = 0; i < 200; i++)
            nested = new RepeatedMessage { Message = { new Message { Type = nested.Descriptor.Name, Data = nested.ToByteString() } } };
        Lose(session, () => session.Send(nested));
        session.SendTogether(new ClearMessage { SenderId = "2" });
        Wait(() => _heard.Count > 0);
        // The nested message is lost for good: it is not delivered after the reconnection either.
        Assert.Equal([2], _heard);
    }

    [Fact]
    public void A_connection_ends_for_good_when_a_message_is_missing_or_the_server_closes_it()
    {
        var session = Connect();
        session.SkipNumber();
        session.Send(new ClearMessage { SenderId = "7" });
        Wait(() => _givenUp);
        Assert.Equal(1007, _socket.DisconnectReason);
        // The message that revealed the gap is still delivered before the connection is given up.
        Assert.Equal([7], _heard);

        // Dispose knows only _socket, so this one has to reach its end within the test.
        var second = new WebSocket("[Test]") { DisconnectedCallback = () => _givenUp = true };
        _givenUp = false;
        var key = _server.SignIn();
        second.Connect([_server.PushAddress], 1, key.OpenId, key.Token);
        Wait(() => second.SessionId > 0);
        _server.Sessions[1].Ping();
        _server.Sessions[1].Close();
        Wait(() => _givenUp);
        Assert.Equal(1008, second.DisconnectReason);
    }

    /// <summary>
    /// Signs in, waits for the first login to finish and returns the server's side of it. Works
    /// once per test, since it expects exactly one login in the log and one session on the server.
    /// </summary>
    private Session Connect()
    {
        var key = _server.SignIn();
        _addresses.Add(_server.PushAddress);
        _socket.Connect(_addresses, 1, key.OpenId, key.Token);
        Wait(() => Logs("Authenticate", "Transfer") == 1);
        return Assert.Single(_server.Sessions);
    }

    /// <summary>Breaks the connection and advances the clock until the client has noticed and has waited before its next attempt.</summary>
    private void Lose(Session session, Action breakConnection)
    {
        Settle();
        // Taken before the break, because the loop below recognises the new attempt by this count
        // rising.
        var losses = Logs("Disconnect", "Connect");
        breakConnection();
        // Delegates are equal if they have the same target and method, so the comparison below
        // recognises session.FallSilent passed by a caller; a lambda around it would get the
        // shorter step.
        Wait(() =>
        {
            // Heartbeats find out that the server is silent; then the client waits a second.
            _time.AdvanceForWaiting(breakConnection == session.FallSilent ? 5000 : 1000);
            return Logs("Disconnect", "Connect") > losses;
        });
    }

    /// <summary>Waits until the connection stands. Only then may the clock leap, since attempts to connect have a time limit.</summary>
    private void Settle() => Wait(() =>
    {
        // More losses than new attempts means that the client is waiting before its next one, and
        // only then is the clock moved on.
        if (Logs("Transfer", "Disconnect") > Logs("Disconnect", "Connect"))
            _time.AdvanceForWaiting(1000);
        // The first login has no reconnection before it, hence the 1: after two reconnections
        // there must be three logins.
        return Logs("Authenticate", "Transfer") == Logs("Disconnect", "Connect") + 1;
    });

    /// <summary>
    /// Adds 500 more entries to _heard, so it can run only after the messages have been compared.
    /// </summary>
    private string Latency(Session session)
    {
        var times = new double[500];
        for (var i = 0; i < times.Length; i++)
        {
            var watch = Stopwatch.StartNew();
            var heard = _heard.Count;
            session.Send(new ClearMessage { SenderId = "0" });
            // These frames take no game time: there are so many that the game's clock would run days ahead.
            while (_heard.Count == heard)
                Frames(1, seconds: 0);
            times[i] = watch.Elapsed.TotalMilliseconds;
        }
        Array.Sort(times);
        // In 500 sorted values, index 250 is the median and 495 marks 99 percent.
        return $"p50 {times[250]:0.00} ms, p99 {times[495]:0.00} ms from server to listener";
    }

    /// <summary>
    /// The key has to match the logged line exactly, spaces included; a change of state that was
    /// never logged counts as 0.
    /// </summary>
    private int Logs(string from, string to) => _logged.GetValueOrDefault($" [ {from} ] => [ {to} ] ");

    /// <summary>
    /// Adds up all lines that contain the text, since the rest of such a line may differ each time.
    /// </summary>
    private int LogsOf(string package) => _logged.Where(line => line.Key.Contains(package)).Sum(line => line.Value);

    /// <summary>One message in ten is long enough to be compressed.</summary>
    private static ClearMessage Numbered(int number, Random chance) => new() { SenderId = $"{number} {new string('x', chance.Next(10) == 0 ? 2000 : 10)}" };
}
