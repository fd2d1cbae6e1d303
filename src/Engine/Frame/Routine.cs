using System.Collections;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>
/// Work that takes several frames, written as an iterator. It yields null for a frame, <see cref="Seconds"/>,
/// <see cref="RealSeconds"/>, <see cref="EndOfFrame"/>, anything <see cref="Pending"/>, or another iterator.
/// </summary>
public sealed class Routine : Pending
{
    private enum Wait
    {
        Frame,
        Time,
        RealTime,
        EndOfFrame,
        Pending,
        Routine,
    }

    private readonly IEnumerator _steps;
    private List<Routine>? _waiting;
    private Routine? _inner;
    private Wait _wait;
    private double _until;
    private int _sinceFrame;
    private Pending? _pending;
    private bool _running;
    private bool _over;

    internal Routine(Component owner, IEnumerator steps)
    {
        Owner = owner;
        _steps = steps;
    }

    public override bool IsDone => _over;

    internal Component Owner { get; }

    /// <summary>
    /// Ends it where it waits, with the iterator it waits for. A call of its own that is under way still runs to its next wait.
    /// </summary>
    public void Stop()
    {
        if (_over)
            return;
        _over = true;
        Owner.Routines?.Remove(this);
        _inner?.Stop();
        ReleaseWaiting(atOnce: false);
        if (!_running)
            Close();
    }

    /// <summary>Goes on if what it waits for has come.</summary>
    internal void Resume(bool endOfFrame)
    {
        if (_over)
            return;
        var due = _wait switch
        {
            Wait.EndOfFrame => endOfFrame,
            _ when endOfFrame => false,
            Wait.Frame => Clock.FrameCount != _sinceFrame,
            Wait.Time => Clock.ExactTime >= _until,
            Wait.RealTime => Clock.ExactUnscaledTime >= _until,
            Wait.Pending => _pending!.IsDone,
            _ => false,
        };
        if (due)
            Step();
    }

    internal void Step()
    {
        while (!_over)
        {
            bool more;
            _running = true;
            try
            {
                more = _steps.MoveNext();
            }
            catch (Exception error)
            {
                Log.Exception(error, Owner);
                more = false;
            }
            _running = false;
            if (_over)
            {
                Close();
                return;
            }
            if (!more)
            {
                _over = true;
                Owner.Routines?.Remove(this);
                ReleaseWaiting(atOnce: true);
                return;
            }
            if (!GoesOnAtOnce(_steps.Current))
                return;
        }
    }

    private bool GoesOnAtOnce(object? yielded)
    {
        _pending = null;
        switch (yielded)
        {
            case Seconds { Length: var length }:
                _wait = Wait.Time;
                _until = Clock.ExactTime + length;
                return false;
            case RealSeconds { Length: var length }:
                _wait = Wait.RealTime;
                _until = Clock.ExactUnscaledTime + length;
                return false;
            case EndOfFrame:
                _wait = Wait.EndOfFrame;
                return false;
            case IEnumerator nested:
                return GoesOnAtOnce(_inner = Routines.Start(Owner, nested));
            case Routine { IsDone: false } routine:
                _wait = Wait.Routine;
                (routine._waiting ??= []).Add(this);
                return false;
            case Pending { IsDone: false } pending:
                _wait = Wait.Pending;
                _pending = pending;
                return false;
            case Pending:
                return true;
            default:
                WaitAFrame();
                return false;
        }
    }

    /// <summary>Runs what stands in its finally blocks.</summary>
    private void Close()
    {
        try
        {
            (_steps as IDisposable)?.Dispose();
        }
        catch (Exception error)
        {
            Log.Exception(error, Owner);
        }
    }

    private void WaitAFrame()
    {
        _wait = Wait.Frame;
        _sinceFrame = Clock.FrameCount;
    }

    /// <summary>What waited for this one goes on in the same frame; after a stop from outside, in the next.</summary>
    private void ReleaseWaiting(bool atOnce)
    {
        if (_waiting is not { } waiting)
            return;
        _waiting = null;
        foreach (var routine in waiting)
        {
            if (atOnce)
                routine.Step();
            else
                routine.WaitAFrame();
        }
    }
}
