using System.Collections;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

public class RoutineTests : EngineTest
{
    private sealed class Host : Component;

    private readonly Host _host;
    private readonly List<string> _trace = [];

    public RoutineTests() => _host = new SceneObject("host").Add<Host>();

    [Fact]
    public void Each_nested_routine_of_one_frame_costs_one_frame()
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
        public int Began = -1;
        public int WentOn = -1;

        protected override void OnStart() => StartRoutine(Steps());

        private IEnumerator Steps()
        {
            Began = Clock.FrameCount;
            yield return null;
            WentOn = Clock.FrameCount;
        }
    }

    [Fact]
    public void A_frame_waited_for_in_a_callback_is_the_next_one()
    {
        var starter = new SceneObject("starter").Add<Starter>();
        Frames(2);
        Assert.Equal(starter.Began + 1, starter.WentOn);
    }

    [Fact]
    public void Waits_end_where_they_should()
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
        Frames(3, 0.03f);
        Assert.DoesNotContain("seconds", _trace);
        Frames(1, 0.03f);
        GameLoop.Draw.Remove(Draw);
        Assert.Contains("seconds", _trace);
    }

    [Fact]
    public void A_failing_nested_routine_counts_as_ended()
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

    [Fact]
    public void Disabling_ends_all_and_lets_go_of_who_waits()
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

    [Fact]
    public void Stopping_ends_what_it_waits_for_and_runs_the_finally_blocks()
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

    [Fact]
    public void Who_is_switched_on_again_while_going_off_keeps_his_new_routines()
    {
        var stubborn = new SceneObject("stubborn").Add<Stubborn>();
        stubborn.Enabled = false;
        Frames(2);
        Assert.Equal((true, 2), (stubborn.IsActive, stubborn.Frames));
        // He would resist his end too.
        stubborn.DestroyNow();
        Frames(1);
        Assert.Equal(2, stubborn.Frames);
    }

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
