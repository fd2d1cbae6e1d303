using System.Collections;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Ui.Hud;

/// <summary>
/// Queues the comments that fly across the picture, and starts them in batches, each on a free lane of the view. Scripts add the
/// texts, count down the lanes and call for the next batch.
/// </summary>
public sealed class DanmukuManager : SingletonBehaviour<DanmukuManager>
{
    private const string Tag = "Danmu";

    /// <summary>How many comments may wait as long as there is no view that says how many.</summary>
    private const int MostWaiting = 30;

    // How far scripts have to count down before a comment's lane is free again: so much for a short text, otherwise by length and speed.
    private const int ShortLane = 5;
    private const int ShortText = 8;

    private static readonly Seconds _stepLength = new(0.03f);

    private readonly Lock _texts = new();
    private readonly Queue<string> _waiting = [];

    /// <summary>Comments that are shown before all others, the newest first.</summary>
    private readonly Stack<string> _waitingVip = [];

    private readonly Queue<SceneObject> _idle = [];
    private readonly HashSet<SceneObject> _flying = [];
    private UIDanmuku? _view;
    private Task? _shooting;
    private int _stepsLeft;

    /// <summary>A countdown for each lane, which only scripts lower. At 0 or below the lane is free.</summary>
    public List<int>? DanmuPoolReady { get; set; }

    /// <summary>Uses the children of a view to carry comments, one each at a time.</summary>
    public void InitDanmuPool(SceneObject? node)
    {
        if (node is null)
            return;
        if (node.Get<UIDanmuku>() is not { } view)
        {
            GameDebug.LogError(Tag, $"Initialize failed!\nThere is no UIDanmuku on the target object {node.Name}");
            return;
        }
        _view = view;
        _flying.RemoveWhere(static carrier => !carrier.IsAlive());
        foreach (var carrier in node.Children)
        {
            // After a stop some are still flying. OnMoveFinish returns them.
            if (!_flying.Contains(carrier) && !_idle.Contains(carrier))
                _idle.Enqueue(carrier);
        }
        _stepsLeft = view.BatchSize;
    }

    public void StartDanmuRoutine() => _shooting ??= new(Shoot());

    public void PauseDanmuRoutine() => _shooting?.Pause();

    /// <summary>Starts the next batch.</summary>
    public void ResumeDanmuRoutine()
    {
        if (_shooting is null)
            return;
        _stepsLeft = _view.Alive()?.BatchSize ?? 0;
        _shooting.Resume();
    }

    /// <summary>Drops all waiting comments. Those that are flying go on to their end.</summary>
    public void StopDanmuRoutine()
    {
        _shooting?.Stop();
        _shooting = null;
        DanmuPoolReady = null;
        lock (_texts)
        {
            _waiting.Clear();
            _waitingVip.Clear();
        }
        _idle.Clear();
    }

    /// <summary>Adds a comment, from any thread. If too many are waiting, the oldest is dropped.</summary>
    public void InputDanmu(string text, bool isVip)
    {
        var most = _view?.MaxInScreen ?? MostWaiting;
        lock (_texts)
        {
            if (_waiting.Count > most)
                _waiting.Dequeue();
            if (isVip)
                _waitingVip.Push(text);
            else
                _waiting.Enqueue(text);
        }
    }

    public void OnMoveFinish(SceneObject carrier)
    {
        _flying.Remove(carrier);
        _idle.Enqueue(carrier);
    }

    private IEnumerator Shoot()
    {
        while (true)
        {
            if (_stepsLeft > 0)
            {
                if (_view.IsAlive())
                    Fire(_view);
                _stepsLeft--;
            }
            else
            {
                if (_view.IsAlive() && DanmuPoolReady is { } lanes)
                    _view.AdjustInterval(lanes);
                _shooting?.Pause();
            }
            yield return _stepLength;
        }
    }

    private void Fire(UIDanmuku view)
    {
        if (DanmuPoolReady is not { } lanes || !HasIdle() || TakeText() is not { Length: > 0 } text)
            return;
        var speed = view.DefaultSpeed;
        var speedUp = text.Length >= view.FixedSpeedLength && view.SpeedUpCnt >= 1;
        if (speedUp)
        {
            view.SpeedUpCnt--;
            speed *= UIDanmuku.RandomIn(view.AccelerateRange);
        }
        var lane = lanes.FindIndex(static left => left <= 0);
        if (lane < 0)
            return;
        lanes[lane] = text.Length < ShortText ? ShortLane : (int)MathF.Round(text.Length / (2 * speed / view.DefaultSpeed));
        if (!speedUp)
            speed *= UIDanmuku.RandomIn(view.SelfRange);
        var carrier = _idle.Dequeue();
        if (view.StartDanmu(carrier, text, speedUp, speed, lane))
            _flying.Add(carrier);
    }

    private bool HasIdle()
    {
        // Their window may have been destroyed.
        while (_idle.TryPeek(out var carrier) && !carrier.IsAlive())
            _idle.Dequeue();
        return _idle.Count > 0;
    }

    private string? TakeText()
    {
        lock (_texts)
            return _waitingVip.TryPop(out var text) || _waiting.TryDequeue(out text) ? text : null;
    }
}
