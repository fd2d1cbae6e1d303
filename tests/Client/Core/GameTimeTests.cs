/*
 * Checks the clocks and calendar functions of GameTime: frame times, fixed steps, the server's
 * clock and dates in its time zone. These values are static, so they are shared by the code that
 * runs in the process, and a test sets what it depends on first.
 */
using Zvk.Client.Core.Time;

namespace Zvk.Tests.Client.Core;

public class GameTimeTests : GameTest
{
    /// <summary>
    /// The limit applies before the scale: half a second is cut to 0.1 and then doubled to 0.2. The
    /// unscaled time is limited too.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 1, 0.1f, 0.1f)]
    [InlineData(0.5f, 2, 0.2f, 0.1f)]
    [InlineData(0.5f, 0, 0, 0.1f)]
    [InlineData(0.02f, 0.5f, 0.01f, 0.02f)]
    public void A_long_frame_counts_as_a_tenth_of_a_second_at_most(float frame, float scale, float delta, float unscaled)
    {
        GameTime.timeScale = scale;
        Frames(1, frame);
        Assert.Equal(delta, GameTime.deltaTime, 1e-6f);
        Assert.Equal(unscaled, GameTime.unscaledDeltaTime, 1e-6f);
    }

    [Fact]
    public void Scripts_can_make_fixed_steps_shorter()
    {
        var usual = GameTime.fixedDeltaTime;
        var before = GameTime.fixedTime;
        GameTime.fixedDeltaTime = 0.01f;
        GameTime.fixedDeltaTime = 0; // Must be ignored: with steps of no length a frame would never end.
        Frames(1, 0.1f);
        // About ten steps of 0.01 fit into the frame. The range allows for one step fewer and for
        // time left over from before.
        Assert.InRange(GameTime.fixedTime - before, 0.089f, 0.14f);
        Assert.Equal(0.01f, GameTime.fixedDeltaTime);
        GameTime.fixedDeltaTime = usual;
    }

    /// <summary>
    /// After a sync the server's time grows with the time elapsed, here by at least 90 of the 100
    /// milliseconds slept. The wide upper bound tolerates slow machines. A sync with 0 returns to
    /// the time of the device.
    /// </summary>
    [Fact]
    public void The_clock_of_the_server_runs_on_from_its_last_message()
    {
        GameTime.SyncServerTime(1_600_000_000_000);
        Thread.Sleep(100);
        Assert.InRange(GameTime.serverUtcMs, 1_600_000_000_090, 1_600_000_060_000);
        GameTime.SyncServerTime(0);
        Assert.InRange(GameTime.serverUtcMs - GameTime.UtcMs, -60_000, 60_000);
    }

    [Fact]
    public void Dates_are_those_of_the_servers_time_zone()
    {
        // The offset is eight hours in seconds. Midnight there falls on 16:00 UTC, second 57,600,
        // so 57,599 is the last second of the first day.
        GameTime.serverTimeZoneToUtcOffset = 28_800;
        Assert.Equal(new(1970, 1, 1, 8, 0, 0), GameTime.UtcToLocal(0));
        Assert.Equal(0, GameTime.ToSecondsForTimeZone(new(1970, 1, 1, 8, 0, 0)));
        Assert.Equal(28_800, GameTime.ToSeconds(new(1970, 1, 1, 8, 0, 0)));
        Assert.Equal(0, GameTime.ServerTimeStrToUtc("1970-01-01 08:00:00"));
        Assert.True(GameTime.IsSameDate(0, 57_599));
        Assert.False(GameTime.IsSameDate(57_599, 57_600));
    }

    /// <summary>
    /// Less than a whole day apart counts as the same week, even from Sunday to Monday: 11 hours
    /// do, 25 hours don't. Beyond that, a week starts on Monday and seven days are too many. In the
    /// last row the later date comes first, and the answer is true although more than eight days
    /// lie between.
    /// </summary>
    [Theory]
    [InlineData("2024-03-10 23:00", "2024-03-11 10:00", true)] // Sunday night, Monday morning
    [InlineData("2024-03-10 09:00", "2024-03-11 10:00", false)]
    [InlineData("2024-03-11 01:00", "2024-03-17 23:00", true)]
    [InlineData("2024-03-10 22:00", "2024-03-17 23:00", false)]
    [InlineData("2024-03-20 00:00", "2024-03-11 10:00", true)]
    public void Whether_two_dates_are_in_the_same_week_depends_on_the_days_between_them(string first, string second, bool same)
    {
        Assert.True(GameTime.TryParse(first, out var t1));
        Assert.True(GameTime.TryParse(second, out var t2));
        Assert.Equal(same, GameTime.IsSameWeek(t1, t2));
    }

    /// <summary>
    /// Unreadable text doesn't throw: the result is false, the time is the default and one warning
    /// is logged.
    /// </summary>
    [Fact]
    public void A_text_that_is_no_date_gives_a_warning()
    {
        Assert.False(GameTime.TryParse("", out var time));
        Assert.Equal(default, time);
        Assert.Contains("|CS-Warning|Time]", Assert.Single(Logged));
    }
}
