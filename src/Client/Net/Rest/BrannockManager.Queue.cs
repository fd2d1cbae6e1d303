using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Client.Net.Rest;

// Sends requests in their order, a few at a time for each server, holds them back while there is no network or the
// application is paused, and locks the player's input meanwhile.
public sealed partial class BrannockManager
{
    /// <summary>There are fewer unfinished requests than before. The argument is their number.</summary>
    internal static readonly NamedEvent<int> RequestsCountDecreased = new("RequestsCountDecreased");

    /// <summary>Servers have become reachable (true) or unreachable (false).</summary>
    internal static readonly NamedEvent<bool> NetworkChanged = new("NetworkChanged");

    /// <summary>The kind of network has changed. The argument is one of the constants in <see cref="NetworkReachability"/>.</summary>
    internal static readonly NamedEvent<int> NetworkChangedDetail = new("NetworkChangedDetail");

    private const int MaxInFlight = 5;

    /// <summary>The least time between two requests to one server, in seconds.</summary>
    public float RequestExecuteInterval { set => _interval = Math.Max(value, 0); }

    /// <summary>Refuses new requests for that many seconds.</summary>
    public float StopRequestTime { set => _stoppedUntil = GameTime.realtimeSinceStartup + Math.Max(value, 0); }

    private readonly OrderedDictionary<UriKey, ServerQueue> _queues = [];
    private float _interval;
    private float _stoppedUntil;
    private bool _reachable = true;
    private int _reachability;
    private LockInputFlag _locks;
    private int _unfinished;
    private bool _counting;

    /// <summary>Whether a request that locks input was under way in the last frame.</summary>
    public bool isNetworkBusy() => (_locks & LockInputFlag.NetworkLoading) != 0;

    /// <summary>Switches on or off that <see cref="RequestsCountDecreased"/> is raised.</summary>
    public void EnableCheckRequestCount(bool enabled) => _counting = enabled;

    /// <summary>False when the request was refused: then no callback comes.</summary>
    public bool QueueRequest(Request request)
    {
        if (GameTime.realtimeSinceStartup < _stoppedUntil)
        {
            MessageWindow.ShowHintText.Broadcast(LocaleManager.Instance?.GetString("Error_DbErrorDesc"));
            return false;
        }
        var key = new UriKey(request.uri);
        if (!_queues.TryGetValue(key, out var queue))
            _queues[key] = queue = new ServerQueue(request.uri.IsLoopback);
        queue.Requests.Add(request);
        return true;
    }

    protected override void OnLateFrame()
    {
        var kind = ReachabilityOfServers();
        CheckNetworkChange(kind);
        if (!_reachable)
            return;

        var (busy, retries, unfinished) = (false, 0, 0);
        for (var i = 0; i < _queues.Count; i++)
        {
            var queue = _queues.GetAt(i).Value;
            queue.Update(_interval);
            foreach (var request in queue.Requests)
            {
                if (request.state != RequestState.Done)
                    unfinished++;
                if (request.syncInput && request.state is RequestState.Waiting or RequestState.Reading)
                {
                    busy = true;
                    retries = Math.Max(retries, request.retryCount);
                }
            }
        }
        Lock(LockInputFlag.NetworkLoading, busy);
        Lock(LockInputFlag.NetworkLoading2, retries > 0);
        Lock(LockInputFlag.NetworkLoading3, retries > 2);

        if (!_counting || unfinished == _unfinished)
            return;
        var fewer = unfinished < _unfinished;
        _unfinished = unfinished;
        if (fewer)
            RequestsCountDecreased.Broadcast(unfinished);
    }

    /// <summary>Servers on this very machine need no network.</summary>
    private int ReachabilityOfServers()
    {
        var kind = NetworkReachability.Kind;
        if (kind != NetworkReachability.NotReachable)
            return kind;
        for (var i = 0; i < _queues.Count; i++)
        {
            if (!_queues.GetAt(i).Value.IsLocal)
                return kind;
        }
        return NetworkReachability.LocalNetwork;
    }

    private void CheckNetworkChange(int kind)
    {
        var reachable = kind != NetworkReachability.NotReachable;
        if (reachable != _reachable)
        {
            _reachable = reachable;
            ToggleRequests();
            NetworkChanged.Broadcast(reachable);
        }
        if (kind != _reachability)
        {
            _reachability = kind;
            NetworkChangedDetail.Broadcast(kind);
        }
    }

    private void OnPauseChanged(bool paused) => ToggleRequests();

    private void ToggleRequests()
    {
        var pause = Application.IsPaused || !_reachable;
        foreach (var queue in _queues.Values)
            queue.Requests.ForEach(request => request.paused = pause);
        foreach (var webSocket in _webSockets.Values)
            webSocket.Paused = pause;
    }

    /// <summary>Sets or clears a flag only when it changes: other parts of the game use the same flags.</summary>
    private void Lock(LockInputFlag flag, bool locked)
    {
        if (locked == ((_locks & flag) != 0))
            return;
        _locks ^= flag;
        UIBaseProcess.Instance?.SetLockFlag(flag, locked);
    }

    private void ForgetRequests()
    {
        foreach (var queue in _queues.Values)
            queue.Requests.ForEach(request => request.Abort());
        _queues.Clear();
    }

    /// <summary>The requests to one server, oldest first.</summary>
    private sealed class ServerQueue(bool isLocal)
    {
        public bool IsLocal => isLocal;
        public List<Request> Requests { get; } = [];

        private float _lastSent = float.NegativeInfinity;

        public void Update(float interval)
        {
            if (Requests.Count == 0)
                return;
            Requests.RemoveAll(static request => request.state == RequestState.Done);

            var inFlight = 0;
            foreach (var request in Requests)
            {
                if (request.state != RequestState.Pending)
                    inFlight++;
            }
            foreach (var request in Requests)
            {
                if (request.state != RequestState.Pending)
                    continue;
                if (inFlight >= MaxInFlight || (interval > 0 && GameTime.realtimeSinceStartup - _lastSent < interval))
                    return;
                request.Send();
                inFlight++;
                _lastSent = GameTime.realtimeSinceStartup;
            }
        }
    }
}
