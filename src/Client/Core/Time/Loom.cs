using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Time;

/// <summary>
/// Runs work on the thread pool, and brings actions that touch the game back to the game's thread, through a queue that is emptied once a
/// frame.
/// </summary>
public sealed class Loom : SingletonBehaviour<Loom>
{
    private readonly Queue<(Action Run, Await? Flag)> _actions = [];
    private readonly int _mainThread = Environment.CurrentManagedThreadId;
    private bool _closed;

    public bool IsOnMainThread => Environment.CurrentManagedThreadId == _mainThread;

    /// <summary>
    /// On the game's thread the action runs before this returns, on any other within the next frame. While no Loom exists (while managers
    /// are created again) it is dropped, with a line in the log.
    /// </summary>
    public static void Post(Action action)
    {
        if (Instance is { IsOnMainThread: true })
            action();
        else
            Queue(action, null);
    }

    /// <summary>
    /// Runs the action on the thread pool. Its exception goes to <paramref name="error"/>, or else to the log. A stepped game waits for
    /// it before the next frame, so a loop that never ends needs a thread of its own.
    /// </summary>
    public static void Async(Action async, Action<Exception>? error = null) => Start(async, error, null);

    /// <summary>
    /// Runs on the thread pool and blocks the caller until it is done, at most <paramref name="timeout"/> milliseconds (−1: no limit).
    /// False when it has failed or still runs; in that case it may finish later. Don't call it on the game's thread.
    /// </summary>
    public static bool AsyncToSync(Action async, int timeout, Action<Exception>? error = null)
    {
        var done = new TaskCompletionSource<bool>();
        Async(() =>
        {
            async();
            done.SetResult(true);
        }, failure =>
        {
            Report(failure, error);
            done.SetResult(false);
        });
        return done.Task.Wait(timeout) && done.Task.Result;
    }

    /// <summary>Runs both functions on the thread pool, one after the other.</summary>
    public static Await Async<T>(Func<T> async, Action<T> then, Action<Exception>? error = null)
    {
        var flag = new Await();
        Start(() => then(async()), error, flag);
        return flag;
    }

    /// <summary>
    /// Runs a function on the thread pool and passes its result to <paramref name="then"/> on the game's thread. The flag ends after
    /// that, or once a failure has been reported.
    /// </summary>
    public static Await AsyncAndQueue<T>(Func<T> async, Action<T> then, Action<Exception>? error = null)
    {
        var flag = new Await();
        Async(() =>
        {
            var result = async();
            Queue(() => then(result), flag);
        }, failure =>
        {
            Report(failure, error);
            flag.End();
        });
        return flag;
    }

    protected override void OnFrame()
    {
        while (true)
        {
            (Action Run, Await? Flag) next;
            lock (_actions)
            {
                if (!_actions.TryDequeue(out next))
                    return;
            }
            try
            {
                next.Run();
            }
            catch (Exception error)
            {
                GameDebug.LogError("Loom", error);
            }
            next.Flag?.End();
        }
    }

    protected override void DestroySingleton()
    {
        lock (_actions)
        {
            _closed = true;
            // What is still queued is dropped, since the managers that sent it are destroyed too.
            foreach (var (_, flag) in _actions)
                flag?.End();
            _actions.Clear();
        }
    }

    private static void Queue(Action action, Await? flag)
    {
        if (Instance is { } loom)
        {
            lock (loom._actions)
            {
                if (!loom._closed)
                {
                    loom._actions.Enqueue((action, flag));
                    return;
                }
            }
        }
        Drop(flag);
    }

    private static void Drop(Await? flag)
    {
        // While the program quits, dropped actions are no problem.
        if (!Application.IsQuitting)
            GameDebug.LogWarning("Loom", "An action for the main thread came while no manager exists, and was dropped");
        flag?.End();
    }

    private static void Start(Action work, Action<Exception>? error, Await? flag)
    {
        BackgroundWork.Begin();
        ThreadPool.UnsafeQueueUserWorkItem(_ =>
        {
            // An exception that escapes from a pool thread would end the process.
            try
            {
                work();
            }
            catch (Exception failure)
            {
                Report(failure, error);
            }
            finally
            {
                flag?.End();
                BackgroundWork.End();
            }
        }, null);
    }

    private static void Report(Exception failure, Action<Exception>? error)
    {
        if (error is null)
        {
            GameDebug.LogError("Loom", failure);
            return;
        }
        try
        {
            error(failure);
        }
        catch (Exception second)
        {
            GameDebug.LogError("Loom", second);
        }
    }

    /// <summary>True while the work it stands for is under way. A routine can yield it.</summary>
    public sealed class Await : Pending
    {
        private volatile bool _waiting = true;

        public override bool IsDone => !_waiting;

        public bool waiting => _waiting;

        public static implicit operator bool(Await flag) => flag._waiting;

        internal void End() => _waiting = false;
    }
}
