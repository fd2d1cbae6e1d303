using Google.Protobuf;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Net.Socket;

// The packages of a connection. Outgoing ones are numbered and kept until they are acknowledged. Incoming ones are checked, unpacked and
// passed to the listeners of their type. Listeners belong to the main thread, all else to the connection's own task.
public sealed partial class WebSocket
{
    public delegate void DelegateMessage(IMessage? message);

    public delegate void DelegateLua(LuaTable? table);

    /// <summary>One registration. The connection doesn't keep listeners alive: hold this as long as the listener is to be called.</summary>
    public readonly record struct WebSocketContext(WebSocket? webSocket, string? messageType, DelegateMessage? messageListener, DelegateLua? luaListner)
    {
        internal Delegate? Listener => (Delegate?)messageListener ?? luaListner;

        public void Delete()
        {
            if (messageListener is not null)
                webSocket?.UnregisterMessageListener(messageType!, messageListener);
            if (luaListner is not null)
                webSocket?.UnregisterLuaListener(messageType!, luaListner);
        }
    }

    private const int MinCompressedLength = 512;

    /// <summary>How deep messages may lie inside each other. Servers need one level.</summary>
    private const int MaxNesting = 100;

    /// <summary>Messages that control the connection itself. They have no number, and listeners don't get them.</summary>
    private static readonly string[] _controlTypes = ["CsConnect", "ScConnect", "Kick", "CsHeartbeat", "ScHeartbeat", "RepeatedMessage"];

    private readonly Dictionary<string, WeakEvent<DelegateMessage>> _messageListeners = [];
    private readonly Dictionary<string, WeakEvent<DelegateLua>> _luaListeners = [];

    // Guards the next four fields: a message gets its number, its place in the queue and its frame in one step.
    private readonly Lock _outbox = new();
    private readonly Queue<CsMessage> _unacknowledged = [];
    private readonly Queue<byte[]> _frames = [];
    private int _csSequence;
    private bool _transferring;

    private volatile int _scSequence;
    private int _serverCsReceived;
    private MemoryStream? _fragments;

    /// <summary>
    /// Sends a message at once, or as soon as the connection is ready. Control messages don't wait: if it isn't ready, they are dropped
    /// unless they are <paramref name="immediate"/>. Any thread.
    /// </summary>
    public void SendMessage(IMessage message, bool immediate = false) => Post(message.GetType().Name, message.ToByteArray(), immediate);

    public void SendLua(string messageType, LuaTable luaTable)
    {
        if (LuaManager.Instance?.ProtobufEncode?.Invoke(messageType, luaTable) is { } data)
            Post(messageType, data, immediate: false);
    }

    public WebSocketContext RegisterMessageListener(string messageType, DelegateMessage listener)
    {
        Add(_messageListeners, messageType, listener);
        return new(this, messageType, listener, null);
    }

    /// <summary>Removes only this very delegate, however often it was registered.</summary>
    public WebSocketContext UnregisterMessageListener(string messageType, DelegateMessage listener)
    {
        Remove(_messageListeners, messageType, listener);
        return new(this, messageType, listener, null);
    }

    public WebSocketContext RegisterLuaListener(string messageType, DelegateLua listener)
    {
        Add(_luaListeners, messageType, listener);
        return new(this, messageType, null, listener);
    }

    /// <inheritdoc cref="UnregisterMessageListener"/>
    public WebSocketContext UnregisterLuaListener(string messageType, DelegateLua listener)
    {
        Remove(_luaListeners, messageType, listener);
        return new(this, messageType, null, listener);
    }

    private static void Add<T>(Dictionary<string, WeakEvent<T>> listeners, string messageType, T listener) where T : Delegate
    {
        if (!listeners.TryGetValue(messageType, out var list))
            listeners[messageType] = list = new();
        list.Add(listener);
    }

    private static void Remove<T>(Dictionary<string, WeakEvent<T>> listeners, string messageType, T listener) where T : Delegate
    {
        if (!listeners.TryGetValue(messageType, out var list))
            return;
        list.Remove(listener);
        if (!list)
            listeners.Remove(messageType);
    }

    private void Post(string type, byte[] data, bool immediate)
    {
        var package = new CsMessage { SeqScReceived = _scSequence, Message = new Message { Type = type, Data = ProtoHelper.CopyFromUnsafe(data) } };
        lock (_outbox)
        {
            if (!_controlTypes.Contains(type))
            {
                package.SeqCs = ++_csSequence;
                _unacknowledged.Enqueue(package);
            }
            if (!immediate && !_transferring)
                return;
            Encode(package);
        }
        _wake.Release();
    }

    /// <summary>Queues the frame of a package. One that is sent again is already compressed.</summary>
    private void Encode(CsMessage package)
    {
        var message = package.Message;
        GameDebug.LogInfo("WebSocket", $"{logPrefix} >>> [ {message.Type} ] [ {GameUtility.ToHumanreadable(message.Data.Length)} ]");
        if (!message.Lz4 && message.Data.Length >= MinCompressedLength)
        {
            message.Data = ProtoHelper.CopyFromUnsafe(Lz4Block.Compress(message.Data.Span));
            message.Lz4 = true;
        }
        _frames.Enqueue(new WebSocketFrame(WebSocketFrame.Binary, true, package.ToByteArray()).ToBytes());
    }

    /// <summary>
    /// Drops what an earlier connection has left unsent. Numbered packages are sent again by <see cref="StartTransfer"/>.
    /// </summary>
    private void DropFrames()
    {
        lock (_outbox)
        {
            _frames.Clear();
            _transferring = false;
        }
        _fragments = null;
    }

    /// <summary>Sends all packages that the server hasn't received yet, oldest first. From now on messages are sent at once.</summary>
    private void StartTransfer()
    {
        Enter(WebSocketState.Transfer);
        lock (_outbox)
        {
            foreach (var package in _unacknowledged)
            {
                if (package.SeqCs > _serverCsReceived)
                    Encode(package);
            }
            _transferring = true;
        }
    }

    /// <summary>Takes all waiting frames as one array; null when there are none.</summary>
    private byte[]? TakeFrames()
    {
        lock (_outbox)
        {
            if (_frames.Count == 0)
                return null;
            var bytes = new byte[_frames.Sum(frame => frame.Length)];
            for (var at = 0; _frames.TryDequeue(out var frame); at += frame.Length)
                frame.CopyTo(bytes, at);
            return bytes;
        }
    }

    private void ReadFrames(ConnectionStream stream)
    {
        while (!stream.Received.IsEmpty)
        {
            var length = WebSocketFrame.Read(stream.Received, out var read);
            if (length == 0)
            {
                GameDebug.LogInfo("WebSocket", $"Stream trucked:{stream.Received.Length}");
                return;
            }
            stream.Consume(length);
            switch (read)
            {
                case { Opcode: WebSocketFrame.Ping }:
                    lock (_outbox)
                        _frames.Enqueue(new WebSocketFrame(WebSocketFrame.Pong, true, []).ToBytes());
                    break;
                case { Opcode: WebSocketFrame.Close }:
                    // After a kick the reason is known already.
                    if (!_lost)
                        GiveUp(ErrorMessageBox.ErrorKickReasonServerClose);
                    return;
                case { Opcode: < WebSocketFrame.Close } frame:
                    if (Assemble(frame) is { Length: > 0 } package)
                        OnPackage(ScMessage.Parser.ParseFrom(package));
                    break;
            }
        }
    }

    /// <summary>Collects the fragments of a message. Returns the whole message with its last fragment, and null before.</summary>
    private byte[]? Assemble(WebSocketFrame frame)
    {
        if (frame.Final && _fragments is null)
            return frame.Payload;

        _fragments ??= new MemoryStream();
        if (_fragments.Length + frame.Payload.Length > Response.LongestBody)
            throw new InvalidDataException("The server sent a message without an end.");
        _fragments.Write(frame.Payload);
        if (!frame.Final)
            return null;
        var whole = _fragments.ToArray();
        _fragments = null;
        return whole;
    }

    private void OnPackage(ScMessage package)
    {
        if (package.SeqSc == _scSequence + 1)
        {
            _scSequence = package.SeqSc;
        }
        else if (package.SeqSc > 0)
        {
            GameDebug.LogError("WebSocket", $"{logPrefix}Server sequence mismatch: {package.SeqSc} vs {_scSequence}");
            GiveUp(ErrorMessageBox.ErrorKickReasonReconnectFailed);
        }
        lock (_outbox)
        {
            while (_unacknowledged.TryPeek(out var oldest) && oldest.SeqCs <= package.SeqCsReceived)
                _unacknowledged.Dequeue();
        }
        if (package.Message is not null)
            OnMessage(package.Message);
    }

    private void OnMessage(Message message, int depth = 0)
    {
        if (depth > MaxNesting)
            throw new InvalidDataException("Messages are nested too deep");
        var data = ProtoHelper.ToByteArrayUnsafe(message.Data);
        if (message.Lz4)
            data = Lz4Block.Decompress(data) ?? throw new InvalidDataException($"A {message.Type} does not unpack.");
        GameDebug.LogInfo("WebSocket", $"{logPrefix} <<< [ {message.Type} ] [ {GameUtility.ToHumanreadable(data.Length)} ]");

        switch (message.Type)
        {
            case "RepeatedMessage":
                foreach (var each in RepeatedMessage.Parser.ParseFrom(data).Message)
                    OnMessage(each, depth + 1);
                break;
            case "ScConnect":
                var accepted = ScConnect.Parser.ParseFrom(data);
                (SessionId, _serverCsReceived, _authenticated) = (accepted.SessionId, accepted.SeqCsReceived, true);
                _wake.Release();
                break;
            case "Kick":
                var kick = Kick.Parser.ParseFrom(data);
                if (kick.Reason >= 0)
                    (DisconnectReason, BanReason, BanTime) = (kick.Reason, kick.BanReason, kick.BanTime);
                _lost = true;
                break;
            case "ScHeartbeat":
                OnHeartbeat(ScHeartbeat.Parser.ParseFrom(data));
                break;
            case "CsConnect" or "CsHeartbeat":
                break;
            default:
                RunOnMainThread(() => Dispatch(message.Type, data));
                break;
        }
    }

    /// <summary>Passes a message to its listeners. It is decoded once for each kind of listener, and not at all without any.</summary>
    private void Dispatch(string type, byte[] data)
    {
        if (_messageListeners.TryGetValue(type, out var messageListeners) && messageListeners)
        {
            var message = ProtoHelper.FromData(type, data);
            if (message is null)
                GameDebug.LogWarning("WebSocket", $"{logPrefix}Unkown message: {type}");
            messageListeners.Invoke(static (listener, message) => listener(message), message);
        }
        if (_luaListeners.TryGetValue(type, out var luaListeners) && luaListeners)
            luaListeners.Invoke(static (listener, table) => listener(table), LuaManager.Instance?.ProtobufDecode?.Invoke(type, data));
    }
}
