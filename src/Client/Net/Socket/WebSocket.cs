using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Schema;

namespace Zvk.Client.Net.Socket;

/// <summary>
/// One persistent connection. It connects, authenticates and transfers messages. After a loss it reconnects by itself, and sends again
/// what the server has not acknowledged. Once it has given up it can't be used any more, and its owner is told on the main thread. The
/// other file deals with the messages.
/// </summary>
public sealed partial class WebSocket(string logPrefix)
{
    public enum WebSocketState
    {
        Init,
        Disconnect,
        Connect,
        Authenticate,
        Transfer,
        Invalid,
    }

    private const int NoReason = -1;

    private static readonly TimeSpan _authenticationTimeOut = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan _reconnectDelay = TimeSpan.FromSeconds(1);

    /// <summary>Called on the main thread when the connection has given up.</summary>
    public Action? DisconnectedCallback { get; set; }

    /// <summary>A kick reason of the shared error codes; negative while there is none.</summary>
    public int DisconnectReason { get; private set; } = NoReason;
    public string? BanReason { get; private set; } = "";
    public uint BanTime { get; private set; }
    public int SessionId { get; private set; }

    /// <summary>While true, nothing is read or sent, and the server's silence doesn't count as a time-out.</summary>
    public bool Paused
    {
        get => _paused;
        set
        {
            if (_paused == value)
                return;
            _heartbeatDue = true;
            _paused = value;
            _wake.Release();
        }
    }

    // Each release wakes the connection's task, which then looks for something to do. One too many does no harm.
    private readonly SemaphoreSlim _wake = new(0);
    private readonly Lock _callbackLock = new();

    private IEnumerable<string?> _urls = [];
    private int _worldId;
    private string? _openId;
    private string? _token;
    private volatile bool _looping;
    private Request? _upgrade;
    private volatile WebSocketState _state = WebSocketState.Invalid;
    private volatile bool _paused;
    private volatile bool _abort;
    private volatile bool _stopsCallbacks;

    private bool _lost;
    private bool _authenticated;
    private long _authenticationBegan;
    private TimeSpan _heartbeatInterval = TimeSpan.FromSeconds(5);
    private volatile bool _heartbeatDue;
    private bool _heartbeatAnswered;
    private long _heartbeatSent;
    private long _heartbeatId;

    /// <summary>
    /// Does nothing while the connection runs. The addresses are tried in order, and read again at each attempt.
    /// </summary>
    public void Connect(IEnumerable<string?> urls, int worldId, string? openId, string? token)
    {
        if (_looping)
            return;
        (_looping, _urls, _worldId, _openId, _token) = (true, urls, worldId, openId, token);
        _ = Task.Run(RunAsync);
    }

    /// <summary>Stops the connection for good. From now on it calls nobody back, not even its owner. Any thread.</summary>
    public void Abort()
    {
        lock (_callbackLock)
            _stopsCallbacks = _abort = true;
        _upgrade?.Abort();
        _wake.Release();
    }

    private async Task RunAsync()
    {
        if (!_abort)
            Enter(WebSocketState.Init);
        while (!_abort)
        {
            // Attempts made without a network would all fail, and end the connection.
            await WaitWhilePausedAsync().ConfigureAwait(false);
            Enter(WebSocketState.Connect);
            var client = await OpenAsync().ConfigureAwait(false);
            if (client is null)
            {
                GiveUp(ErrorMessageBox.ErrorKickReasonReconnectFailed);
            }
            else
            {
                await WaitWhilePausedAsync().ConfigureAwait(false);
                await CommunicateAsync(client).ConfigureAwait(false);
                client.Close();
                client.InUse = false;
            }
            if (_abort)
                break;

            Enter(WebSocketState.Disconnect);
            if (DisconnectReason >= 0)
            {
                GameDebug.LogInfo("WebSocket", $"{logPrefix}Disconnect due reason: {DisconnectReason}, should not reconnect");
                if (DisconnectedCallback is { } callback)
                    RunOnMainThread(callback);
                _abort = true;
            }
            else
            {
                GameDebug.LogInfo("WebSocket", $"{logPrefix}Disconnect unexpected, try to reconnect automatically");
                await Task.Delay(_reconnectDelay, GameTime.Device).ConfigureAwait(false);
            }
        }
        _looping = false;
        GameDebug.LogInfo("WebSocket", $"{logPrefix}Terminated");
    }

    private async Task WaitWhilePausedAsync()
    {
        while (_paused && !_abort)
            await _wake.WaitAsync().ConfigureAwait(false);
    }

    private void Enter(WebSocketState state)
    {
        GameDebug.LogInfo("WebSocket", $"{logPrefix} [ {_state} ] => [ {state} ] ");
        _state = state;
    }

    /// <summary>Tries the addresses in their order. Null when none gives a connection.</summary>
    private async Task<PooledTcpClient?> OpenAsync()
    {
        foreach (var url in _urls)
        {
            if (_abort)
                return null;
            try
            {
                _upgrade = new Request("GET", url ?? "");
                await _upgrade.SendAsync().ConfigureAwait(false);
                if (_upgrade.response?.WebSocketTcpClient is { } client)
                    return client;
            }
            catch (UriFormatException)
            {
                GameDebug.LogWarning("WebSocket", $"{logPrefix}An address of this connection is not valid");
            }
        }
        return null;
    }

    /// <summary>Authenticates, then sends and receives, until the connection is lost.</summary>
    private async Task CommunicateAsync(PooledTcpClient client)
    {
        using var timer = GameTime.Device.CreateTimer(_ => _wake.Release(), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        var stream = client.Stream;
        stream.ReadTimeout = Timeout.Infinite;
        Task<bool>? reading = null;
        Task? writing = null;
        try
        {
            StartAuthenticate();
            while (!_abort)
            {
                if (!_paused)
                {
                    timer.Change(Update(), Timeout.InfiniteTimeSpan);
                    if (reading is null or { IsCompleted: true })
                    {
                        if (reading is not null && !await reading.ConfigureAwait(false))
                            throw new IOException("The server closed the connection.");
                        ReadFrames(stream);
                        reading = WakeAfter(stream.ReceiveAsync().AsTask());
                    }
                    if (writing is null or { IsCompleted: true })
                    {
                        await (writing ?? Task.CompletedTask).ConfigureAwait(false);
                        writing = TakeFrames() is { } frames ? WakeAfter(stream.SendAsync(frames).AsTask()) : null;
                    }
                    if (_lost)
                        break;
                }
                await _wake.WaitAsync().ConfigureAwait(false);
            }
        }
        catch (Exception failure)
        {
            if (!_abort)
                GameDebug.LogError("WebSocket", logPrefix + failure);
        }
    }

    /// <summary>
    /// Wakes the connection's task when the work is complete, and never earlier: it would find nothing to do and sleep on.
    /// </summary>
    private T WakeAfter<T>(T work) where T : Task
    {
        work.ConfigureAwait(false).GetAwaiter().UnsafeOnCompleted(() => _wake.Release());
        return work;
    }

    private void StartAuthenticate()
    {
        (_lost, _authenticated, _heartbeatDue) = (false, false, true);
        (DisconnectReason, BanReason, BanTime) = (NoReason, "", 0);
        DropFrames();
        Enter(WebSocketState.Authenticate);
        SendMessage(new CsConnect
        {
            OpenId = _openId ?? "",
            WorldId = (uint)_worldId,
            Token = _token ?? "",
            SessionId = SessionId,
            SeqCs = _csSequence,
            SeqScReceived = _scSequence,
            DeviceType = (uint)GamePlatForm.Android,
        }, immediate: true);
        _authenticationBegan = GameTime.Device.GetTimestamp();
    }

    /// <summary>Checks time-outs and sends heartbeats. Returns the time until the next check.</summary>
    private TimeSpan Update()
    {
        if (_state == WebSocketState.Authenticate)
        {
            var waited = GameTime.Device.GetElapsedTime(_authenticationBegan);
            if (_authenticated)
                StartTransfer();
            else if (waited > _authenticationTimeOut)
                GiveUp(ErrorMessageBox.ErrorKickReasonReconnectFailed);
            else
                return _authenticationTimeOut - waited + TimeSpan.FromMilliseconds(1);
        }
        if (_state != WebSocketState.Transfer)
            return Timeout.InfiniteTimeSpan;

        var silence = GameTime.Device.GetElapsedTime(_heartbeatSent);
        if (!_heartbeatDue && silence < _heartbeatInterval)
            return _heartbeatInterval - silence;

        if (_heartbeatDue || _heartbeatAnswered)
        {
            (_heartbeatDue, _heartbeatAnswered) = (false, false);
            (_heartbeatSent, _heartbeatId) = (GameTime.Device.GetTimestamp(), GameTime.UtcMs);
            SendMessage(new CsHeartbeat { TimeMsClient = _heartbeatId });
        }
        else
        {
            GameDebug.LogWarning("WebSocket", $"{logPrefix}WebSocket disconnect due server heartbeat timeout");
            _lost = true;
        }
        return _heartbeatInterval;
    }

    /// <summary>Runs an action on the main thread in its next frame, unless the connection was stopped by then.</summary>
    private void RunOnMainThread(Action action)
    {
        lock (_callbackLock)
        {
            if (!_stopsCallbacks)
            {
                Loom.Post(() =>
                {
                    if (!_stopsCallbacks)
                        action();
                });
            }
        }
    }

    private void GiveUp(ErrorMessageBox reason)
    {
        (DisconnectReason, BanReason, BanTime) = ((int)reason, null, 0);
        _lost = true;
    }

    private void OnHeartbeat(ScHeartbeat heartbeat)
    {
        _heartbeatAnswered = true;
        if (heartbeat.IntervalMs > 0)
        {
            _heartbeatInterval = TimeSpan.FromMilliseconds(heartbeat.IntervalMs);
            // The connection's task may be asleep until the old interval ends.
            _wake.Release();
        }

        // After a pause, the answer to an older heartbeat may still arrive. Nobody knows how long it has travelled.
        if (heartbeat.TimeMsClient != _heartbeatId)
            return;
        var sent = _heartbeatSent;
        RunOnMainThread(() => SyncClock(heartbeat.TimeMsServer, (long)GameTime.Device.GetElapsedTime(sent).TotalMilliseconds));
    }

    /// <summary>
    /// An answer tells the server's time only to within half of its round trip. The clock is set only when it is further off.
    /// </summary>
    private static void SyncClock(long serverMs, long roundTripMs)
    {
        if (roundTripMs < 2 * Math.Abs(GameTime.serverUtcMs - serverMs))
            GameTime.SyncServerTime(serverMs + roundTripMs / 2);
    }
}
