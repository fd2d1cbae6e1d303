/*
 * Checks when routines go on, and how they end when they are stopped, fail or lose their
 * component. Most tests write local iterators, start them on _host and let frames pass, while
 * _trace or a counter shows how far they came. StartRoutine runs an iterator up to its first yield
 * at once, so a routine is already waiting when the call returns. Starter and Stubborn start
 * routines from their own callbacks instead.
 */
using System.Collections;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

public class RoutineTests : EngineTest
{
    private sealed class Host : Component;

    private readonly Host _host;
    private readonly List<string> _trace = [];

    public RoutineTests() => _host = new SceneObject("host").Add<Host>();

    /// <summary>
    /// The outer routine has to go on in the same frame in which the nested one ends, and start the
    /// next one there. So 27 nested waits take exactly 27 frames: after 26 the last is still
    /// waiting. One lost frame per nesting would double that.
    /// </summary>
    [Fact]
    public void A_nested_routine_that_waits_a_frame_takes_a_single_frame()
    {
        IEnumerator OneFrame()
        {
            yield return null;
        }

        IEnumerator All()
        {
            for (var i = 0; i < 27; i++)
                yield return _host.StartRoutine(OneFrame());
        }

        var all = _host.StartRoutine(All());
        Frames(26);
        Assert.False(all.IsDone);
        Frames(1);
        Assert.True(all.IsDone);
    }

    private sealed class Starter : Component
    {
        /// <summary>
        /// With -1 in both fields the test also fails if the routine never ran, as Began + 1 would
        /// then be 0.
        /// </summary>
        public int Began = -1;
        public int WentOn = -1;

        /// <summary>
        /// This start falls within a frame, where a routine could wrongly be continued in the same
        /// frame that began it.
        /// </summary>
        protected override void OnStart() => StartRoutine(Steps());

        private IEnumerator Steps()
        {
            Began = Clock.FrameCount;
            yield return null;
            WentOn = Clock.FrameCount;
        }
    }

    [Fact]
    public void A_routine_that_waits_a_frame_goes_on_in_the_next_one()
    {
        var starter = new SceneObject("starter").Add<Starter>();
        Frames(2);
        Assert.Equal(starter.Began + 1, starter.WentOn);
    }

    /// <summary>
    /// One routine goes through the three kinds of wait. In the first frame it goes on before
    /// drawing, waits for EndOfFrame, and goes on after the Draw handler has run.
    /// </summary>
    [Fact]
    public void Routines_go_on_after_a_frame_after_drawing_or_after_some_seconds()
    {
        IEnumerator Steps()
        {
            _trace.Add("at once");
            yield return null;
            _trace.Add("frame");
            yield return EndOfFrame.Instance;
            _trace.Add("drawn");
            yield return new Seconds(0.1f);
            _trace.Add("seconds");
        }

        void Draw() => _trace.Add("draw");
        GameLoop.Draw.Add(Draw);
        _host.StartRoutine(Steps());
        Assert.Equal(["at once"], _trace);
        Frames(1);
        Assert.Equal(["at once", "frame", "draw", "drawn"], _trace);
        // Three frames of 0.03 make 0.09 seconds, less than the 0.1 asked for, and the fourth
        // makes 0.12. Draw adds lines in these frames too, so the checks look for a single entry
        // and not for the whole list.
        Frames(3, 0.03f);
        Assert.DoesNotContain("seconds", _trace);
        Frames(1, 0.03f);
        GameLoop.Draw.Remove(Draw);
        Assert.Contains("seconds", _trace);
    }

    /// <summary>
    /// The failure is logged once and counts as the end of the nested routine, so the outer one
    /// goes on in the same frame.
    /// </summary>
    [Fact]
    public void A_routine_goes_on_when_a_nested_one_has_failed()
    {
        IEnumerator Fails()
        {
            yield return null;
            throw new InvalidOperationException("broken");
        }

        IEnumerator Outer()
        {
            yield return _host.StartRoutine(Fails());
            _trace.Add("went on");
        }

        _host.StartRoutine(Outer());
        Frames(1);
        Assert.Equal(["went on"], _trace);
        Assert.Contains("broken", Assert.Single(Logged));
    }

    /// <summary>
    /// The waiting routine runs on another component, as disabling _host would end it as well if it
    /// ran there.
    /// </summary>
    [Fact]
    public void Disabling_a_component_ends_its_routines_and_frees_those_that_wait_for_them()
    {
        var other = new SceneObject("other").Add<Host>();
        IEnumerator Forever()
        {
            while (true)
                yield return null;
        }

        IEnumerator Waits()
        {
            yield return _host.StartRoutine(Forever());
            _trace.Add("free");
        }

        other.StartRoutine(Waits());
        _host.Enabled = false;
        Frames(1);
        Assert.Equal(["free"], _trace);
    }

    /// <summary>
    /// Inner is yielded as a plain iterator, without a StartRoutine of its own. Both have entered
    /// their try blocks when Stop is called, so both finally blocks run, the inner one first. What
    /// the inner one throws is logged and does not keep the outer one from running.
    /// </summary>
    [Fact]
    public void Stopping_a_routine_also_ends_nested_ones_and_runs_their_finally_blocks()
    {
        IEnumerator Inner()
        {
            try
            {
                yield return null;
                _trace.Add("never");
            }
            finally
            {
                _trace.Add("inner");
                throw new InvalidOperationException("broken");
            }
        }

        IEnumerator Outer()
        {
            try
            {
                yield return Inner();
            }
            finally
            {
                _trace.Add("outer");
            }
        }

        _host.StartRoutine(Outer()).Stop();
        Frames(2);
        Assert.Equal(["inner", "outer"], _trace);
        Assert.Contains("broken", Assert.Single(Logged));
    }

    /// <summary>
    /// Enables itself from within its own disabling, so OnEnabled starts a new Count while the old
    /// routines are being ended.
    /// </summary>
    private sealed class Stubborn : Component
    {
        public int Frames;

        protected override void OnEnabled() => StartRoutine(Count());
        protected override void OnDisabled() => Enabled = true;

        private IEnumerator Count()
        {
            while (true)
            {
                yield return null;
                Frames++;
            }
        }
    }

    /// <summary>
    /// Two frames have to count exactly 2: it would be 4 if the old routine lived on, and 0 if the
    /// new one were ended along with it.
    /// </summary>
    [Fact]
    public void A_component_that_enables_itself_while_it_is_disabled_keeps_its_new_routines()
    {
        var stubborn = new SceneObject("stubborn").Add<Stubborn>();
        stubborn.Enabled = false;
        Frames(2);
        Assert.Equal((true, 2), (stubborn.IsActive, stubborn.Frames));
        // While it is destroyed it is disabled as well, and enables itself again.
        stubborn.DestroyNow();
        Frames(1);
        Assert.Equal(2, stubborn.Frames);
    }

    /// <summary>
    /// The routine is in the middle of a step when it is stopped, so the code up to the next yield
    /// still runs. After that it is not resumed, though two more frames pass.
    /// </summary>
    [Fact]
    public void A_routine_that_stops_itself_runs_on_to_its_next_wait()
    {
        IEnumerator Steps()
        {
            yield return null;
            _host.StopAllRoutines();
            _trace.Add("still here");
            yield return null;
            _trace.Add("never");
        }

        _host.StartRoutine(Steps());
        Frames(3);
        Assert.Equal(["still here"], _trace);
    }
}
