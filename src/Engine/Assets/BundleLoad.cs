using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Assets;

/// <summary>A bundle that is being opened on a worker thread.</summary>
public sealed class BundleLoad : Pending
{
    // Few threads only: the game's frames need the other processor cores.
    private static readonly TaskScheduler _workers =
        new ConcurrentExclusiveSchedulerPair(TaskScheduler.Default, Math.Clamp(Environment.ProcessorCount / 4, 1, 4)).ConcurrentScheduler;

    private readonly Func<Bundle?> _open;
    private readonly Task _task;
    private volatile bool _done;
    private int _started;

    internal BundleLoad(Func<Bundle?> open)
    {
        _open = open;
        BackgroundWork.Begin();
        _task = Task.Factory.StartNew(Open, CancellationToken.None, TaskCreationOptions.DenyChildAttach, _workers);
    }

    public override bool IsDone => _done;

    /// <summary>Null while it is under way, and when there is no such bundle.</summary>
    public Bundle? Result { get; private set; }

    /// <summary>Waits for the bundle. If no worker has started on it yet, the caller's thread opens it.</summary>
    public Bundle? Wait()
    {
        Open();
        if (!_done)
            _task.Wait();
        return Result;
    }

    private void Open()
    {
        if (Interlocked.Exchange(ref _started, 1) != 0)
            return;
        try
        {
            Result = _open();
        }
        catch (Exception error)
        {
            // For example for lack of memory. Whoever waits continues without the bundle.
            Log.Exception(error);
        }
        finally
        {
            _done = true;
            BackgroundWork.End();
        }
    }
}
