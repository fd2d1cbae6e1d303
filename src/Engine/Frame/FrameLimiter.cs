using System.Diagnostics;

namespace Zvk.Engine.Frame;

/// <summary>Holds a rate by waiting out the rest of each frame. Small errors of one frame are made up in the next.</summary>
public sealed class FrameLimiter
{
    // Sleeping is coarse: the last stretch is spun away.
    private static readonly long _coarse = Stopwatch.Frequency / 500;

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
                Thread.Sleep(TimeSpan.FromSeconds((double)(left - _coarse) / Stopwatch.Frequency));
            else
                Thread.SpinWait(50);
            now = Stopwatch.GetTimestamp();
        }
    }
}
