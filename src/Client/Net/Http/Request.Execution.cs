using System.Globalization;
using System.Net.Sockets;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;

namespace Zvk.Client.Net.Http;

// Sends the request, with retries and redirects, and calls back when it is complete.
public sealed partial class Request
{
    private const int MaxConnections = 10;
    private static readonly TimeSpan _pauseCheckInterval = TimeSpan.FromSeconds(1);

    private static readonly Dictionary<UriKey, PooledTcpClientEntry> _pool = [];

    /// <summary>While true, no new attempt begins.</summary>
    public bool paused { get => _paused; set => _paused = value; }

    public RequestState state => (RequestState)_state;

    /// <summary>Number of failed attempts so far.</summary>
    public int retryCount => _retryCount;

    public bool isWokring => _working;

    private readonly Lock _lock = new();
    private PooledTcpClient? _client;
    private DateTimeOffset _requestTime;
    private volatile int _state;
    private volatile int _retryCount;
    private volatile bool _paused;
    private volatile bool _working;
    private volatile bool _abort;
    private volatile bool _refused;

    /// <summary>Closes every pooled connection, also those in use.</summary>
    public static void ResetAll()
    {
        lock (_pool)
        {
            GameDebug.LogInfo("TCP", $"Going to clear tcp pool: {_pool.Count}");
            foreach (var entry in _pool.Values)
                entry.CloseAll();
            _pool.Clear();
        }
    }

    /// <summary>
    /// Sends the request in the background. If <see cref="synchronous"/>, it blocks the calling thread until all is complete.
    /// </summary>
    public void Send()
    {
        if (synchronous)
        {
            SendAsync().GetAwaiter().GetResult();
            return;
        }
        Begin();
        BackgroundWork.Begin();
        _ = Task.Run(async () =>
        {
            try
            {
                await GetResponseAsync().ConfigureAwait(false);
            }
            finally
            {
                BackgroundWork.End();
            }
        });
    }

    /// <summary>
    /// For callers that await the result. <see cref="completedCallback"/> is called on their task, not on the main thread.
    /// </summary>
    public Task SendAsync()
    {
        synchronous = true;
        Begin();
        return GetResponseAsync();
    }

    /// <summary>
    /// Stops a request that is under way: its connection is closed, and no further attempt and no callback follow. False when there was
    /// nothing to stop.
    /// </summary>
    public bool Abort()
    {
        // When the reply is there, the callback still waits for the next frame.
        if (state == RequestState.Pending)
            return false;
        lock (_lock)
        {
            _abort = true;
            completedCallback = null;
            if (response is { } reply)
                reply.canceled = true;
            _client?.Close();
        }
        return _working;
    }

    /// <summary>
    /// Called when the owner of the request is gone. Calls back at once, with <see cref="detached"/> set; the exchange itself goes on.
    /// </summary>
    public void Detach()
    {
        detached = true;
        var completed = completedCallback;
        completedCallback = null;
        completed?.Invoke(this);
    }

    public string InfoString()
    {
        var reply = response;
        var milliseconds = (long)(GameTime.Device.GetUtcNow() - _requestTime).TotalMilliseconds;
        return $"{uri.LogText} [ {method.ToUpperInvariant()} ] [ {reply?.status.ToString(CultureInfo.InvariantCulture) ?? "---"} {reply?.message ?? "Server Unreachable"} ] "
            + $"[ {contentLength}({body?.Length ?? 0}) | {reply?.contentLength ?? 0}({reply?.bytes?.Length ?? 0}) ] [ {milliseconds} ms ]";
    }

    private void Begin()
    {
        _working = true;
        _state = (int)RequestState.Waiting;
        CompleteHeaders();
    }

    private async Task GetResponseAsync()
    {
        GameDebug.LogInfo("HTTP", $"Request: {uri.LogText}");
        _requestTime = GameTime.Device.GetUtcNow();
        try
        {
            await TryAsync().ConfigureAwait(false);
        }
        catch (Exception e)
        {
            Fail(e);
        }
        var isLogged = !_abort && !_refused;
        if (isLogged && response is null && exception is not null)
            Warn("GetResponse failed: ", exception);

        lock (_lock)
        {
            if (!synchronous && !_abort && completedCallback is not null)
                Loom.Post(DoCompleteCallback);
            // Only now: the player's input is unlocked as soon as the request is done, and the callback has to run before the next click.
            _state = (int)RequestState.Done;
            if (synchronous)
                DoCompleteCallback();
        }
        if (isLogged)
        {
            if (response is { status: >= 100 and < 300 })
                GameDebug.LogInfo("HTTP", $"{InfoString()}");
            else
                GameDebug.LogWarning("HTTP", InfoString());
        }
        _working = false;
    }

    /// <summary>Repeats attempts until one gives a final reply or none is left.</summary>
    private async Task TryAsync()
    {
        while (!_abort)
        {
            if (_paused)
            {
                await Task.Delay(_pauseCheckInterval, GameTime.Device).ConfigureAwait(false);
                continue;
            }
            if (await DoRequestAsync().ConfigureAwait(false) || _retryCount++ >= maxRetryCount)
                return;

            var wait = Math.Max(0, retryTimeBase + retryTimeAccumulation * _retryCount);
            GameDebug.LogInfo("HTTP", $"{InfoString()}");
            GameDebug.LogInfo("HTTP", $"Retry {_retryCount} times, in {wait * 0.001f} seconds.");
            await Task.Delay(TimeSpan.FromMilliseconds(wait), GameTime.Device).ConfigureAwait(false);
        }
    }

    /// <summary>One attempt, redirects included. True when its reply is final.</summary>
    private async Task<bool> DoRequestAsync()
    {
        for (var exchange = 1; exchange < maxRelocateCount && !_abort; exchange++)
        {
            if (onlySafe && !uri.IsSafe && !AllowPlainHttp)
            {
                GameDebug.LogError("HTTP", $"{uri.LogText} is refused: others could change what comes from there. Use https, or set allowPlainHttp in the settings.json beside the program.");
                response = null;
                return _refused = true;
            }
            PooledTcpClient? client = null;
            long receivedBefore = 0;
            try
            {
                client = await AcquireTcpClientAsync().ConfigureAwait(false) ?? throw new HTTPException("Tcp client create failed");
                receivedBefore = client.ReceivedCount;
                SetClient(client);
                var reply = await ExchangeAsync(client).ConfigureAwait(false);
                switch (reply.status)
                {
                    case 301 or 302 or 307:
                    case 303 or 308 when followsAll:
                        var location = reply.GetHeader("Location");
                        var next = new UriEx(followsAll ? new Uri(uri, location).AbsoluteUri : location);
                        Release(client, reply);
                        if (next.Host != uri.Host || (uri.IsSafe && !next.IsSafe))
                            RemoveCredentials();
                        uri = next;
                        SetHeader("Host", uri.Host);
                        break;
                    case 101 when !isWebSocket:
                        throw new HTTPException("Invalid websocket upgrade");
                    case 101 when reply.CreateWebSocket(client) is not null:
                        SetClient(null);
                        return true;
                    default:
                        Release(client, reply);
                        return validResponseCode.Contains(reply.status);
                }
            }
            catch (Exception e)
            {
                client?.Close();
                SetClient(null);
                client?.InUse = false;
                var wasIdle = receivedBefore > 0;
                if (wasIdle && !_abort)
                    CloseIdleClients(uri);
                // Servers may close an idle connection just when a request is on its way: then it is sent again, without costing an attempt.
                var isSentAgain = wasIdle && client!.ReceivedCount == receivedBefore && e is not TimeoutException && !_abort;
                if (!isSentAgain)
                {
                    Fail(e);
                    return false;
                }
                exchange--;
            }
        }
        return false;
    }

    private async Task<Response> ExchangeAsync(PooledTcpClient client)
    {
        if (!await client.ConnectAsync(uri, timeout + timeoutAccumulation * _retryCount).ConfigureAwait(false))
            throw new HTTPException("Connection failed");
        await WriteToStreamAsync(client.Stream).ConfigureAwait(false);

        var reply = new Response { request = this, outputPath = outputPath };
        lock (_lock)
        {
            reply.canceled = _abort;
            response = reply;
        }
        _state = (int)RequestState.Reading;
        await reply.ReadFromStreamAsync(client.Stream).ConfigureAwait(false);
        return reply;
    }

    /// <summary>
    /// Returns a connection to the pool. If either side has announced to close it, it is closed at once: a later request could still find
    /// it open and would be lost.
    /// </summary>
    private void Release(PooledTcpClient client, Response reply)
    {
        if (!keepAlive || isWebSocket || reply.GetHeader("connection").Equals("close", StringComparison.OrdinalIgnoreCase))
            client.Close();
        SetClient(null);
        client.InUse = false;
    }

    /// <summary>
    /// Sets the connection that <see cref="Abort"/> closes. It must be set to null before another request can get the connection.
    /// </summary>
    private void SetClient(PooledTcpClient? client)
    {
        lock (_lock)
        {
            _client = client;
            if (_abort)
                client?.Close();
        }
    }

    private void Fail(Exception failure)
    {
        exception = failure;
        response = null;
        if (!_abort)
            Warn("DoRequest failed: ", failure);
    }

    private void Warn(string text, Exception failure)
    {
        GameDebug.LogWarning("HTTP", text + uri.LogText);
        // Faults of the network or the server need no stack trace.
        GameDebug.LogWarning("HTTP", failure is HTTPException or TimeoutException or IOException or SocketException ? failure.Message : failure);
    }

    private void DoCompleteCallback()
    {
        if (_abort)
            return;
        completedCallback?.Invoke(this);
        completedCallback = null;
    }

    /// <summary>Removes the player's credentials before the request goes to another server than the one it was made for.</summary>
    private void RemoveCredentials()
    {
        _headers.Remove("authorization");
        _headers.Remove("openid");
    }

    /// <summary>
    /// Null when all connections to the server are in use. Downloads get connections of their own: many pictures at once would leave none
    /// for the game's requests.
    /// </summary>
    private async ValueTask<PooledTcpClient?> AcquireTcpClientAsync()
    {
        var address = await uri.ResolveAsync().ConfigureAwait(false) ?? throw new HTTPException("No usable address");
        if (!keepAlive)
            return new PooledTcpClient(address.AddressFamily);
        var key = new UriKey(uri);
        PooledTcpClientEntry? entry;
        lock (_pool)
        {
            if (!_pool.TryGetValue(key, out entry) || entry.AddressFamily != address.AddressFamily)
                _pool[key] = entry = new PooledTcpClientEntry(address.AddressFamily, MaxConnections);
        }
        return entry.AcquireClient();
    }

    /// <summary>
    /// Called when an idle connection turned out to be dead. The others to the same server may be dead too without showing it, as when a
    /// router has forgotten them all.
    /// </summary>
    private static void CloseIdleClients(UriEx uri)
    {
        lock (_pool)
            _pool.GetValueOrDefault(new UriKey(uri))?.CloseIdle();
    }
}
