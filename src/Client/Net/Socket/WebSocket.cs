using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Schema;

namespace Zvk.Client.Net.Socket;

/// <summary>
/// One persistent connection. It opens, authenticates, transfers, and after a loss connects once more by itself, with
/// everything that the other side has not yet acknowledged. When it gives up it is dead for good; its owner hears of
/// that on the main thread. The other half deals with what travels on it.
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

    /// <summary>Called on the main thread when the connection gives up for a reason.</summary>
    public Action? DisconnectedCallback { get; set; }

    /// <summary>A kick reason of the shared error codes; below 0 while there is none.</summary>
    public int DisconnectReason { get; private set; } = NoReason;
    public string? BanReason { get; private set; } = "";
    public uint BanTime { get; private set; }
    public int SessionId { get; private set; }

    /// <summary>Nothing is read or sent meanwhile, and the silence does not count against the server.</summary>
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

    // Each release makes the worker look around once more; one too many does no harm.
    private readonly SemaphoreSlim _wake = new(0);
    private readonly Lock _telling = new();

    private IEnumerable<string?> _urls = [];
    private int _worldId;
    private string? _openId;
    private string? _token;
    private volatile bool _looping;
    private Request? _upgrade;
    private volatile WebSocketState _state = WebSocketState.Invalid;
    private volatile bool _paused;
    private volatile bool _abort;
    private volatile bool _silent;

    private bool _lost;
    private bool _authenticated;
    private long _authenticationBegan;
    private TimeSpan _heartbeatInterval = TimeSpan.FromSeconds(5);
    private volatile bool _heartbeatDue;
    private bool _heartbeatAnswered;
    private long _heartbeatSent;
    private long _heartbeatName;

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

    /// <summary>Stops the connection for good. From now on it tells nothing, not even its owner. Any thread.</summary>
    public void Abort()
    {
        lock (_telling)
            _silent = _abort = true;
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
                await ConverseAsync(client).ConfigureAwait(false);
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
                    Tell(callback);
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

    /// <summary>Null when no address gives a connection.</summary>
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
                GameDebug.LogWarning("WebSocket", $"{logPrefix}An address of this connection is none");
            }
        }
        return null;
    }

    /// <summary>Everything between an accepted upgrade and the loss of that connection.</summary>
    private async Task ConverseAsync(PooledTcpClient client)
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

    /// <summary>Wakes the worker when the work is done: not a moment earlier, or it would look and sleep on.</summary>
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

    /// <summary>What time brings. Gives the wait until it brings something again.</summary>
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
            (_heartbeatSent, _heartbeatName) = (GameTime.Device.GetTimestamp(), GameTime.UtcMs);
            SendMessage(new CsHeartbeat { TimeMsClient = _heartbeatName });
        }
        else
        {
            GameDebug.LogWarning("WebSocket", $"{logPrefix}WebSocket disconnect due server heartbeat timeout");
            _lost = true;
        }
        return _heartbeatInterval;
    }

    /// <summary>The main thread does it in its next frame.</summary>
    private void Tell(Action news)
    {
        lock (_telling)
        {
            if (!_silent)
            {
                Loom.Post(() =>
                {
                    if (!_silent)
                        news();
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
            // The worker may be asleep until the end of the old one.
            _wake.Release();
        }

        // After a pause the answer to an older one may still come, and its way took nobody knows how long.
        if (heartbeat.TimeMsClient != _heartbeatName)
            return;
        var sent = _heartbeatSent;
        Tell(() => SyncClock(heartbeat.TimeMsServer, (long)GameTime.Device.GetElapsedTime(sent).TotalMilliseconds));
    }

    /// <summary>Half the way there and back is as exact as an answer can tell; the clock moves only when it is further off.</summary>
    private static void SyncClock(long serverMs, long travelMs)
    {
        if (travelMs < 2 * Math.Abs(GameTime.serverUtcMs - serverMs))
            GameTime.SyncServerTime(serverMs + travelMs / 2);
    }
}
