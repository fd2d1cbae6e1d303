using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Assets;

/// <summary>A bundle being opened on a worker.</summary>
public sealed class BundleLoad : Pending
{
    // A few only: the frame needs the rest of the machine.
    private static readonly TaskScheduler _workers =
        new ConcurrentExclusiveSchedulerPair(TaskScheduler.Default, Math.Clamp(Environment.ProcessorCount / 4, 1, 4)).ConcurrentScheduler;

    private readonly Func<Bundle?> _open;
    private readonly Task _task;
    private volatile bool _done;
    private int _takenOn;

    internal BundleLoad(Func<Bundle?> open)
    {
        _open = open;
        BackgroundWork.Begin();
        _task = Task.Factory.StartNew(Open, CancellationToken.None, TaskCreationOptions.DenyChildAttach, _workers);
    }

    public override bool IsDone => _done;

    /// <summary>Null while it is under way, and when there is no such bundle.</summary>
    public Bundle? Result { get; private set; }

    /// <summary>For callers that need the bundle now: they open it themselves if no worker has come to it yet.</summary>
    public Bundle? Wait()
    {
        Open();
        if (!_done)
            _task.Wait();
        return Result;
    }

    private void Open()
    {
        if (Interlocked.Exchange(ref _takenOn, 1) != 0)
            return;
        try
        {
            Result = _open();
        }
        catch (Exception error)
        {
            // Too little memory, for one. Whoever waits goes on without the bundle.
            Log.Exception(error);
        }
        finally
        {
            _done = true;
            BackgroundWork.End();
        }
    }
}
