using System.Globalization;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Frame;

namespace Zvk.Client.Core.Time;

/// <summary>
/// The game's one source of time: the frame clock with long frames capped, the server's clock, and dates in the server's
/// time zone. <see cref="UtcMs"/> may be read on any thread, all else on the main one.
/// </summary>
public static class GameTime
{
    private const float LongestFrame = 0.1f;

    /// <summary>The device's clock and time zone. Tests replace it.</summary>
    public static TimeProvider Device { get; set; } = TimeProvider.System;

    private static readonly DateTime _epoch = new(1970, 1, 1);
    private static TimeSpan _offset = DeviceOffset();
    private static long _syncedMs;
    private static float _syncedAt;

    public static float deltaTime => Math.Min(Clock.Delta, timeScale * LongestFrame);
    public static float unscaledDeltaTime => Math.Min(Clock.UnscaledDelta, LongestFrame);
    public static float smoothDeltaTime => Clock.SmoothDelta;

    public static float time => Clock.Time;
    public static float fixedTime => Clock.FixedTime;
    public static float unscaledTime => Clock.UnscaledTime;
    public static float timeSinceLevelLoad => Clock.SinceSceneLoad;
    public static float realtimeSinceStartup => Clock.RealTime;

    public static int frameCount => Clock.FrameCount;
    public static int renderedFrameCount => Clock.FrameCount;

    public static float timeScale
    {
        get => Clock.TimeScale;
        set => Clock.TimeScale = value;
    }

    public static float fixedDeltaTime
    {
        get => Clock.StepLength;
        set => Clock.StepLength = value;
    }

    public static float maximumDeltaTime
    {
        get => Clock.MaximumDelta;
        set => Clock.MaximumDelta = value;
    }

    public static int captureFramerate
    {
        get => Clock.CaptureRate;
        set => Clock.CaptureRate = value;
    }

    /// <summary>Milliseconds since 1970 by the device's clock.</summary>
    public static long UtcMs => (long)(Device.GetUtcNow().DateTime - _epoch).TotalMilliseconds;
    public static long Utc => UtcMs / 1000;

    /// <summary>
    /// Milliseconds since 1970 by the server's clock: the time it last sent, plus the real time since then, which doesn't change with the
    /// device's clock.
    /// </summary>
    public static long serverUtcMs => _syncedMs == 0 ? UtcMs : _syncedMs + (long)((realtimeSinceStartup - _syncedAt) * 1000);
    public static long serverUtc => serverUtcMs / 1000;
    public static DateTime serverNow => UtcToLocal(serverUtc);

    /// <summary>The server's date and time in UTC.</summary>
    public static DateTime UtcTime => _epoch.AddSeconds(serverUtc);

    /// <summary>Seconds by which local time is ahead of UTC: the device's own until the server sends others.</summary>
    public static long serverTimeZoneToUtcOffset
    {
        set => _offset = TimeSpan.FromSeconds(value);
    }

    public static TimeSpan serverTimeZone => _offset;

    /// <summary>Ticks of the device's local date and time.</summary>
    public static long tickCount => Device.GetLocalNow().Ticks;

    public static void ResetTimeScale() => timeScale = 1;

    /// <summary>Returns to the device's clock and time zone until the server sends its own.</summary>
    public static void Reset()
    {
        _offset = DeviceOffset();
        SyncServerTime(0);
        _syncedAt = 0;
        ResetTimeScale();
    }

    public static void SyncServerTime(long serverTimeMs)
    {
        _syncedMs = serverTimeMs;
        _syncedAt = realtimeSinceStartup;
    }

    public static DateTime UtcToLocal(long utc) => _epoch.AddSeconds(utc) + _offset;

    /// <summary>Seconds from 1970 to that date and time. Time zones are ignored.</summary>
    public static long ToSeconds(DateTime theTime) => (theTime - _epoch).Ticks / TimeSpan.TicksPerSecond;

    /// <summary>The inverse of <see cref="UtcToLocal"/>.</summary>
    public static long ToSecondsForTimeZone(DateTime theTime) => (theTime - _epoch - _offset).Ticks / TimeSpan.TicksPerSecond;

    /// <summary>Converts a date and time in the server's time zone to seconds since 1970. Throws when the text is no date.</summary>
    public static long ServerTimeStrToUtc(string timeStr) => ToSeconds(Parse(timeStr)) - (long)_offset.TotalSeconds;

    public static bool TryParse(string str, out DateTime time)
    {
        try
        {
            time = Parse(str);
            return true;
        }
        catch (Exception error) when (error is FormatException or ArgumentNullException)
        {
            GameDebug.LogWarning("Time", error.Message);
            time = default;
            return false;
        }
    }

    public static bool IsSameDate(long utc1, long utc2) => UtcToLocal(utc1).Date == UtcToLocal(utc2).Date;

    /// <summary>
    /// Whether the time from <paramref name="t1"/> to <paramref name="t2"/>, in days, is less than the number of the weekday of
    /// <paramref name="t2"/> (Monday 1, Sunday 7). So Sunday evening and the next morning are in one week; scripts rely on it.
    /// </summary>
    public static bool IsSameWeek(DateTime t1, DateTime t2)
    {
        var weekday = t2.DayOfWeek == DayOfWeek.Sunday ? 7 : (int)t2.DayOfWeek;
        return (t2 - t1).TotalDays < weekday;
    }

    // Not with the device's culture: some calendars count years from another date.
    private static DateTime Parse(string text) => DateTime.Parse(text, CultureInfo.InvariantCulture);

    private static TimeSpan DeviceOffset() => Device.GetLocalNow().Offset;
}
