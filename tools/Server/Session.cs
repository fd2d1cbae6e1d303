using Google.Protobuf;
using Zvk.Schema;

namespace Zvk.Server;

public enum Delivery
{
    Whole,

    /// <summary>One frame in two writes.</summary>
    Split,

    /// <summary>One message in three frames.</summary>
    Fragments,
}

/// <summary>
/// One client of a persistent connection, through all its reconnections. It keeps what the client has not acknowledged and sends it again on the next connection.
/// The members that do harm (kick, reset, silence, skipped number) are for tests.
/// </summary>
public sealed class Session
{
    private const int PackedFrom = 512;

    /// <summary>The most messages kept for a client that is away. Each start of the game begins a session, and most of them never go on.</summary>
    private const int MostWaiting = 1000;

    /// <summary>The most messages kept for a client that is connected, but never says that they have arrived.</summary>
    private const int MostUnacknowledged = 10_000;

    private readonly Lock _lock = new();
    private readonly Queue<(int Number, Message Message)> _unacknowledged = new();
    private int _received;
    private Connection? _connection;
    private int _sent;

    /// <summary>The day on which the shop was last filled, as far as the client knows.</summary>
    private DateOnly _day = Today;

    internal Session(int id, string openId, string route)
    {
        Id = id;
        OpenId = openId;
        Route = route;
    }

    private static DateOnly Today => DateOnly.FromDateTime(DateTime.Now);

    public int Id { get; }
    public string OpenId { get; }

    /// <summary>The route on which the client connected, such as "push".</summary>
    public string Route { get; }

    internal bool IsAway => _connection is null;

    /// <summary>Whether the client has been away for too long. If it comes back, it has to begin a new session.</summary>
    internal bool IsLost => IsAway && _unacknowledged.Count > MostWaiting;

    /// <summary>
    /// Raised for the client's messages in their order, each once, unpacked. Control messages are not among them. On the connection's own task.
    /// </summary>
    public event Action<Message>? Received;

    /// <summary>Sends a message, now or when the client is back.</summary>
    public void Send(IMessage message, Delivery delivery = Delivery.Whole) => Send(Wrap(message), delivery);

    /// <summary>Sends several messages as one.</summary>
    public void SendTogether(params IEnumerable<IMessage> messages) =>
        Send(Wrap(new RepeatedMessage { Message = { messages.Select(message => Wrap(message)) } }), Delivery.Whole);

    /// <summary>Ends the session with an Error_KickReason_ code. With one below 0 the client only connects again.</summary>
    public void Kick(int reason, string banReason = "", uint banTime = 0) => SendControl(new Kick { Reason = reason, BanReason = banReason, BanTime = banTime });

    public void Ping() => Write(new Frame(Frame.Ping, []));

    /// <summary>Sends a close frame.</summary>
    public void Close() => Write(new Frame(Frame.Close, []));

    /// <summary>Cuts the connection without a word.</summary>
    public void Reset()
    {
        lock (_lock)
            _connection?.Reset();
    }

    /// <summary>Lets nothing through any more until the client connects again.</summary>
    public void FallSilent()
    {
        lock (_lock)
        {
            if (_connection is not null)
                _connection.Dead = true;
        }
    }

    /// <summary>The next message gets a number that is one too high.</summary>
    public void SkipNumber()
    {
        lock (_lock)
            _sent++;
    }

    /// <summary>
    /// Continues the session on a new connection: tells the client what has arrived here, then sends again what has not arrived there.
    /// </summary>
    internal void Resume(Connection connection, CsConnect connect)
    {
        lock (_lock)
        {
            _connection = connection;
            Acknowledge(connect.SeqScReceived);
            SendControl(new ScConnect { SessionId = Id, SeqCsReceived = _received, SeqSc = _sent });
            foreach (var (number, message) in _unacknowledged)
                Write(number, message, Delivery.Whole);
        }
    }

    internal void Disconnect(Connection connection)
    {
        lock (_lock)
        {
            if (_connection == connection)
                _connection = null;
        }
    }

    /// <summary>Handles a package of the client. True when it holds an ordinary message that is new.</summary>
    internal bool Receive(Connection connection, CsMessage package)
    {
        lock (_lock)
        {
            if (_connection != connection)
                return false;
            Acknowledge(package.SeqScReceived);
            if (package.Message.Type == CsHeartbeat.Descriptor.Name)
            {
                var heartbeat = CsHeartbeat.Parser.ParseFrom(package.Message.Data);
                SendControl(new ScHeartbeat { TimeMsServer = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds(), TimeMsClient = heartbeat.TimeMsClient });
                if (_day != Today)
                    Send(new BasePushMessage { PushType = (int)PushType.ShopRefreshed });
                _day = Today;
            }
            if (package.SeqCs != _received + 1)
                return false; // A message sent again, or a control message.
            _received++;
            Received?.Invoke(package.Message);
            return true;
        }
    }

    internal void Send(Message message, Delivery delivery)
    {
        lock (_lock)
        {
            _unacknowledged.Enqueue((++_sent, message));
            if (_unacknowledged.Count > MostUnacknowledged)
                _connection?.Reset();
            Write(_sent, message, delivery);
        }
    }

    /// <summary>A control message. It has no number and is not sent again.</summary>
    internal static Frame Control(IMessage message, int received = 0) =>
        new(Frame.Binary, new ScMessage { SeqCsReceived = received, Message = Wrap(message) }.ToByteArray());

    private void SendControl(IMessage message)
    {
        lock (_lock)
            Write(Control(message, _received));
    }

    private void Acknowledge(int number)
    {
        while (_unacknowledged.TryPeek(out var first) && first.Number <= number)
            _unacknowledged.Dequeue();
    }

    private void Write(int number, Message message, Delivery delivery)
    {
        var bytes = new ScMessage { SeqSc = number, SeqCsReceived = _received, Message = message }.ToByteArray();
        if (delivery == Delivery.Split)
        {
            _connection?.WriteSplit(new Frame(Frame.Binary, bytes));
        }
        else if (delivery == Delivery.Fragments)
        {
            var third = bytes.Length / 3;
            Write(new Frame(Frame.Binary, bytes[..third], false));
            Write(new Frame(Frame.Continuation, bytes[third..(2 * third)], false));
            Write(new Frame(Frame.Continuation, bytes[(2 * third)..]));
        }
        else
        {
            Write(new Frame(Frame.Binary, bytes));
        }
    }

    private void Write(Frame frame)
    {
        lock (_lock)
            _connection?.Write(frame);
    }

    internal static Message Wrap(IMessage message)
    {
        var data = message.ToByteArray();
        var packed = data.Length >= PackedFrom;
        return new Message { Type = message.Descriptor.FullName, Data = ByteString.CopyFrom(packed ? Lz4.Pack(data) : data), Lz4 = packed };
    }
}
