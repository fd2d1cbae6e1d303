using System.Diagnostics;
using static SDL.SDL3;

namespace Zvk.Engine.Frame;

/// <summary>Keeps a frame rate by waiting at the end of each frame. If one frame is slightly late, the next wait is shorter.</summary>
public sealed class FrameLimiter
{
    // In timer ticks: the last 0.2 ms are spent spinning, since sleeping is inexact. Thread.Sleep takes whole milliseconds only; with it
    // the spinning cost a sixth of a core.
    private static readonly long _spinTime = Stopwatch.Frequency / 5000;

    private long _due;

    /// <summary>Frames per second; 0 for no limit.</summary>
    public float Rate { get; set; }

    public void Wait()
    {
        if (Rate <= 0)
            return;
        var length = (long)(Stopwatch.Frequency / Rate);
        var now = Stopwatch.GetTimestamp();
        // After a long frame the schedule starts again from now, instead of hurrying to catch up.
        _due = now - _due > length ? now : _due + length;
        while (now < _due)
        {
            var left = _due - now;
            if (left > _spinTime)
                SDL_DelayNS((ulong)((left - _spinTime) * 1e9 / Stopwatch.Frequency));
            else
                Thread.SpinWait(50);
            now = Stopwatch.GetTimestamp();
        }
    }
}
