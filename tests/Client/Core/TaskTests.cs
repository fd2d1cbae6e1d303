/*
 * Checks the order in which a task runs its steps and callbacks, and two small helpers, the memory
 * pool and the message command. Routines and callbacks write into one shared trace, and the tests
 * compare it after a counted number of frames. The constructor makes the task manager before any
 * task is created.
 */
using System.Collections;
using Zvk.Client.Core.Commands;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Tasks;
using Zvk.Engine.Frame;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Tests.Client.Core;

public class TaskTests : GameTest
{
    private readonly List<string> _trace = [];

    public TaskTests() => Make<TaskManager>();

    private IEnumerator Count(int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            _trace.Add($"{i}");
            yield return null;
        }
    }

    /// <summary>
    /// Starts the routine at once and watches both ways of being told of its end: the callback,
    /// which learns whether the task was stopped by hand, and the OnEnd list, which comes after it.
    /// </summary>
    private Task Watched(IEnumerator routine)
    {
        var task = new Task(routine, autoStart: true, manual => _trace.Add(manual ? "stopped" : "ended"));
        task.OnEnd.Add(() => _trace.Add("next"));
        return task;
    }

    [Fact]
    public void A_task_runs_once_and_then_makes_its_callbacks()
    {
        var task = Watched(Count(2));
        // The task already runs, so neither call may start it again: each number appears only once
        // in the trace.
        task.Start();
        task.Begin();
        Assert.True(task.Running);
        Frames(3);
        Assert.Equal(["0", "1", "ended", "next"], _trace);
        Assert.False(task.Running);
    }

    [Fact]
    public void A_paused_task_goes_on_where_it_stood()
    {
        var task = Watched(Count(2));
        task.Pause();
        Frames(5);
        // The first step ran when the task was created, before the pause.
        Assert.Equal(["0"], _trace);
        task.Resume();
        Frames(2);
        Assert.Equal(["0", "1", "ended", "next"], _trace);
    }

    [Fact]
    public void A_stopped_task_ends_after_its_wait_and_starts_nothing_else()
    {
        var task = Watched(Wait());
        task.Stop();
        Frames(2);
        Assert.Empty(_trace);
        // The stop is reported only once the wait of three steps is over. The routine doesn't go
        // on after it, and OnEnd isn't called, so "next" is missing.
        Frames(2);
        Assert.Equal(["stopped"], _trace);

        IEnumerator Wait()
        {
            yield return new Seconds(3 * Clock.FixedStep);
            _trace.Add("never");
        }
    }

    [Fact]
    public void A_chunk_of_memory_is_empty_when_it_is_used_again()
    {
        var pool = new MemoryPool(64, 2);
        var (first, second) = (pool.Allocate(), pool.Allocate());
        first[5] = 1;
        pool.Release(first);
        pool.Release(second);
        Assert.Same(first, pool.Allocate());
        Assert.Equal(new byte[64], first);
        Assert.Same(second, pool.Allocate());
        // Both chunks are in use by now, yet the pool still hands out one of the full size.
        Assert.Equal(64, pool.Allocate().Length);
    }

    [Fact]
    public void A_message_command_can_be_printed_with_its_content()
    {
        Assert.Equal("Notification Name: Go\nBody:null\nType:null", new MessageCommand("Go").ToString());
        Assert.Equal("Notification Name: Go\nBody:7\nType:fast", new MessageCommand("Go", 7, "fast").ToString());
    }
}
