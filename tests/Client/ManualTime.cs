/*
 * Stands in for the system clock, so that tests decide when time passes and timers end. Timestamps
 * and dates both come from one tick count, which only Advance moves. Timers put themselves into a
 * shared list, guarded by a lock on it, and Advance takes out and calls those that are due.
 */
namespace Zvk.Tests.Client;

/// <summary>A clock that stands still until a test advances it. It begins at the Unix time 1,700,000,000.</summary>
internal sealed class ManualTime : TimeProvider
{
    /// <summary>
    /// Makes a timestamp the same unit as a tick, so GetTimestamp can return the time itself.
    /// </summary>
    public override long TimestampFrequency => TimeSpan.TicksPerSecond;
    public override TimeZoneInfo LocalTimeZone => TimeZoneInfo.Utc;

    private readonly List<Timer> _timers = [];
    private long _now = DateTimeOffset.FromUnixTimeSeconds(1_700_000_000).Ticks;

    public override long GetTimestamp() => Volatile.Read(ref _now);

    public override DateTimeOffset GetUtcNow() => new(GetTimestamp(), TimeSpan.Zero);

    /// <summary>
    /// The period is ignored: a timer calls back once and then needs a new Change.
    /// </summary>
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new Timer(this, () => callback(state));
        timer.Change(dueTime, period);
        return timer;
    }

    /// <summary>Advances the clock, but only if a timer ends by that: on a busy machine the code that starts it may not have run yet.</summary>
    public void AdvanceForWaiting(double milliseconds)
    {
        bool awaited;
        lock (_timers)
            awaited = _timers.Exists(timer => timer.Due <= _now + TimeSpan.FromMilliseconds(milliseconds).Ticks);
        if (awaited)
            Advance(milliseconds);
    }

    public void Advance(double milliseconds)
    {
        Timer[] due;
        lock (_timers)
        {
            _now += TimeSpan.FromMilliseconds(milliseconds).Ticks;
            due = [.. _timers.Where(timer => timer.Due <= _now)];
            _timers.RemoveAll(timer => timer.Due <= _now);
        }
        // Called outside the lock, so a callback may wait for another thread that uses a timer.
        // Callbacks see the time after the whole advance, and timers they start wait for the next
        // one.
        Array.ForEach(due, timer => timer.Call());
    }

    private sealed class Timer(ManualTime time, Action call) : ITimer
    {
        public Action Call => call;
        public long Due { get; private set; }

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            lock (time._timers)
            {
                // Removed first, so that a timer never stands in the list twice. An infinite time
                // is negative and leaves it out, which is how Dispose cancels.
                time._timers.Remove(this);
                Due = time._now + dueTime.Ticks;
                if (dueTime >= TimeSpan.Zero)
                    time._timers.Add(this);
            }
            return true;
        }

        public void Dispose() => Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

        public ValueTask DisposeAsync()
        {
            Dispose();
            return default;
        }
    }
}
