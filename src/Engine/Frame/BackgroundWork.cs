using System.Diagnostics;

namespace Zvk.Engine.Frame;

/// <summary>
/// Counts loads, pool jobs and requests that will still bring the game something. Any thread.
/// Persistent connections don't count: they never end.
/// </summary>
public static class BackgroundWork
{
    private static readonly object _lock = new();
    private static int _count;

    public static void Begin()
    {
        lock (_lock)
            _count++;
    }

    /// <summary>Call it after the result lies where the main thread finds it.</summary>
    public static void End()
    {
        lock (_lock)
        {
            _count--;
            if (_count == 0)
                Monitor.PulseAll(_lock);
        }
    }

    /// <summary>False when some work was still under way at the end of that time.</summary>
    public static bool Wait(TimeSpan atMost)
    {
        var start = Stopwatch.GetTimestamp();
        lock (_lock)
        {
            while (_count > 0)
            {
                var left = atMost - Stopwatch.GetElapsedTime(start);
                if (left <= TimeSpan.Zero || !Monitor.Wait(_lock, left))
                    return _count == 0;
            }
            return true;
        }
    }
}
