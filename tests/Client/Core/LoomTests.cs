/*
 * Checks how Loom brings work from other threads back to the game's thread. Posted calls and
 * results of background work wait in Loom until a frame runs them, so the tests first let the work
 * end and then step frames. Callbacks write to _done, whose order shows what ran and when.
 */
using System.Collections;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Client.Core;

public class LoomTests : GameTest
{
    private readonly Loom _loom = Make<Loom>();
    private readonly List<string> _done = [];

    /// <summary>
    /// Returns only after the thread has ended, so everything it posted is already queued.
    /// </summary>
    private static void OnWorker(Action action)
    {
        var worker = new Thread(() => action());
        worker.Start();
        worker.Join();
    }

    /// <summary>
    /// Runs no frames, so results of the finished work are still waiting for the game afterwards.
    /// </summary>
    private static void WorkIsOver() => Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));

    [Fact]
    public void Calls_from_another_thread_run_in_their_order_in_the_next_frame()
    {
        Loom.Post(() => _done.Add("at once"));
        OnWorker(() =>
        {
            // The failing call stands first to show that it is logged without taking the two after
            // it along.
            Loom.Post(() => throw new InvalidOperationException("lost"));
            Loom.Post(() => _done.Add("one"));
            Loom.Post(() => _done.Add(_loom.IsOnMainThread ? "two" : "astray"));
        });
        Assert.Equal(["at once"], _done);
        Frames(1);
        Assert.Equal(["at once", "one", "two"], _done);
        Assert.Contains("|CS-Error|Loom]\nSystem.InvalidOperationException: lost", Assert.Single(Logged));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_routine_that_waits_for_background_work_goes_on_even_if_that_fails(bool continuationFails)
    {
        _loom.StartRoutine(Steps());
        WorkIsOver();
        Frames(3);
        Assert.Equal(continuationFails ? ["over"] : ["failed", "over"], _done);

        IEnumerator Steps()
        {
            // Either the callback or the work itself throws. Only the latter reaches the error
            // callback, but the routine must resume both times.
            yield return continuationFails
                ? Loom.AsyncAndQueue(() => 1, _ => throw new InvalidOperationException())
                : Loom.AsyncAndQueue<int>(() => throw new InvalidOperationException(), _ => _done.Add("never"), _ => _done.Add("failed"));
            _done.Add("over");
        }
    }

    [Fact]
    public void Background_work_counts_as_running_until_the_game_has_the_result()
    {
        var flag = Loom.AsyncAndQueue(() => 6 * 7, result => _done.Add($"{result}"));
        WorkIsOver();
        Assert.True(flag);
        Frames(1);
        Assert.False(flag);
        Assert.Equal(["42"], _done);
    }

    [Fact]
    public void Waiting_for_background_work_tells_how_it_ended()
    {
        using var hold = new ManualResetEventSlim();
        Assert.True(Loom.AsyncToSync(() => { }, -1));
        // The work outlasts the limit of 1 and keeps running until hold is set. The last line
        // waits for it, because hold is disposed when the test returns.
        Assert.False(Loom.AsyncToSync(() => hold.Wait(), 1));
        hold.Set();
        // There is no time limit here: the wait has to end because the work has failed.
        Assert.False(Loom.AsyncToSync(() => throw new InvalidOperationException("bad"), -1, error => _done.Add(error.Message)));
        Assert.Equal(["bad"], _done);
        WorkIsOver();
    }

    [Fact]
    public void Results_of_background_work_are_dropped_and_logged_without_a_manager()
    {
        var queued = Loom.AsyncAndQueue(() => 1, _ => _done.Add("never"));
        WorkIsOver();
        // The result is ready but not yet delivered, so destroying the manager has to clear the
        // flag too.
        _loom.DestroyNow();
        Assert.False(queued);

        var late = Loom.AsyncAndQueue(() => 2, _ => _done.Add("never"));
        WorkIsOver();
        Assert.False(late);
        Assert.Empty(_done);
        Assert.Single(Logged);
    }
}
