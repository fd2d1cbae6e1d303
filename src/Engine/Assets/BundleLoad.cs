using Zvk.Engine.Frame;

namespace Zvk.Engine.Assets;

/// <summary>A bundle being opened on a worker.</summary>
public sealed class BundleLoad : Pending
{
    // A few only: the frame needs the rest of the machine.
    private static readonly TaskScheduler _workers =
        new ConcurrentExclusiveSchedulerPair(TaskScheduler.Default, Math.Clamp(Environment.ProcessorCount / 4, 1, 4)).ConcurrentScheduler;

    private readonly Task _task;
    private volatile bool _done;

    internal BundleLoad(string path)
    {
        BackgroundWork.Begin();
        _task = Task.Factory.StartNew(() =>
        {
            Result = Bundle.Open(path);
            _done = true;
            BackgroundWork.End();
        }, CancellationToken.None, TaskCreationOptions.DenyChildAttach, _workers);
    }

    public override bool IsDone => _done;

    /// <summary>Null while it is under way, and when there is no such bundle.</summary>
    public Bundle? Result { get; private set; }

    /// <summary>For callers that need the bundle now.</summary>
    public Bundle? Wait()
    {
        _task.Wait();
        return Result;
    }
}
