using System.Collections;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>
/// Work that takes several frames, written as an iterator that yields what it waits for: null for the next frame, <see cref="Seconds"/>,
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
    private Routine? _nested;
    private Wait _wait;
    private double _until;
    private int _sinceFrame;
    private Pending? _pending;
    private bool _running;
    private bool _done;

    internal Routine(Component owner, IEnumerator steps)
    {
        Owner = owner;
        _steps = steps;
    }

    public override bool IsDone => _done;

    internal Component Owner { get; }

    /// <summary>
    /// Ends the routine, and the iterator it waits for. One that is just running still continues to its next yield.
    /// </summary>
    public void Stop()
    {
        if (_done)
            return;
        _done = true;
        Owner.Routines?.Remove(this);
        _nested?.Stop();
        ReleaseWaiting(atOnce: false);
        if (!_running)
            Close();
    }

    /// <summary>Continues the routine if what it waits for has happened.</summary>
    internal void Resume(bool endOfFrame)
    {
        if (_done)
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
        while (!_done)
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
            if (_done)
            {
                Close();
                return;
            }
            if (!more)
            {
                _done = true;
                Owner.Routines?.Remove(this);
                ReleaseWaiting(atOnce: true);
                return;
            }
            if (!BeginWait(_steps.Current))
                return;
        }
    }

    /// <summary>Remembers what the iterator yielded as what to wait for; true when that is done already.</summary>
    private bool BeginWait(object? yielded)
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
                return BeginWait(_nested = Routines.Start(Owner, nested));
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

    /// <summary>Runs the iterator's finally blocks.</summary>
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

    /// <summary>Continues the routines that wait for this one: in the same frame, or in the next if it was stopped from outside.</summary>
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
