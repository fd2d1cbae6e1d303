using System.Diagnostics;
using static SDL.SDL3;

namespace Zvk.Engine.Frame;

/// <summary>Holds a rate by waiting out the rest of each frame. Small errors of one frame are made up in the next.</summary>
public sealed class FrameLimiter
{
    // Sleeping is coarse: the last fifth of a millisecond is spun away. The runtime's own sleep knows whole ones only, and cost a sixth of a core.
    private static readonly long _coarse = Stopwatch.Frequency / 5000;

    private long _due;

    /// <summary>Frames a second; 0 for as many as come.</summary>
    public float Rate { get; set; }

    public void Wait()
    {
        if (Rate <= 0)
            return;
        var length = (long)(Stopwatch.Frequency / Rate);
        var now = Stopwatch.GetTimestamp();
        // After a long frame the rhythm starts anew instead of hurrying after it.
        _due = now - _due > length ? now : _due + length;
        while (now < _due)
        {
            var left = _due - now;
            if (left > _coarse)
                SDL_DelayNS((ulong)((left - _coarse) * 1e9 / Stopwatch.Frequency));
            else
                Thread.SpinWait(50);
            now = Stopwatch.GetTimestamp();
        }
    }
}
