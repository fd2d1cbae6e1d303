using System.Diagnostics;

namespace Zvk.Engine.Frame;

/// <summary>
/// Counts the loads, pool jobs and requests under way whose results the game still waits for. Any thread may call it.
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

    /// <summary>Call it only after the result is where the main thread finds it.</summary>
    public static void End()
    {
        lock (_lock)
        {
            _count--;
            if (_count == 0)
                Monitor.PulseAll(_lock);
        }
    }

    /// <summary>Waits until no work is left; false when some was still under way after this time.</summary>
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
