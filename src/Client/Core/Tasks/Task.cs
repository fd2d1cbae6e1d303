using System.Collections;
using Zvk.Widgets;

namespace Zvk.Client.Core.Tasks;

/// <summary>
/// A routine that can be paused and stopped from outside and tells when it ends. It runs on <see cref="TaskManager"/>, so
/// it outlives whoever made it. Once ended it can't be started again: make a new one.
/// </summary>
public class Task : IPlay
{
    /// <param name="manual">The task was stopped; false when its routine ran to its end.</param>
    public delegate void FinishedHandler(bool manual);

    private readonly IEnumerator? _routine;
    private readonly FinishedHandler? _finished;
    private bool _started;
    private bool _stopped;

    public Task(IEnumerator? routine, bool autoStart = true, FinishedHandler? finished = null)
    {
        _routine = routine;
        _finished = finished;
        if (autoStart)
            Start();
    }

    public bool Running { get; private set; }
    public bool Paused { get; private set; }

    /// <summary>Called when the task has ended by itself, not when it was stopped.</summary>
    public virtual CallbackList OnEnd { get; } = new();

    public virtual void Begin() => Start();

    /// <summary>Starts the task. Only the first call counts.</summary>
    public void Start()
    {
        if (_started || TaskManager.Instance is not { } manager)
            return;
        _started = true;
        _stopped = false;
        Running = true;
        manager.StartRoutine(Steps());
    }

    /// <summary>Takes effect when the routine's current wait is over.</summary>
    public void Stop()
    {
        _stopped = true;
        Running = false;
    }

    public void Pause() => Paused = true;

    public void Resume() => Paused = false;

    private IEnumerator Steps()
    {
        try
        {
            while (Running)
            {
                if (Paused)
                    yield return null;
                else if (_routine?.MoveNext() == true)
                    yield return _routine.Current;
                else
                    Running = false;
            }
        }
        finally
        {
            Running = false;
        }
        _finished?.Invoke(_stopped);
        if (!_stopped)
            OnEnd.Run();
    }
}
