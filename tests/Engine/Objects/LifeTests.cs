/*
 * Checks which callbacks a component gets, in what order, and what becomes of objects when they
 * are hidden, destroyed or left behind by a scene change. A Tracer writes a line to the shared
 * _trace for each callback, and the tests compare that list with the expected one after driving
 * the engine with Frames. The list is static, so it has to be emptied before each test. Exceptions
 * that the engine catches show up in Logged.
 */
using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

public class LifeTests : EngineTest
{
    /// <summary>
    /// Static because the engine makes the tracers in Add, and they hold no reference to the test
    /// that reads the list.
    /// </summary>
    private static readonly List<string> _trace = [];

    private class Tracer : Component
    {
        public string Label = "";
        /// <summary>
        /// Runs inside the callback that was just noted, so a test can throw or make objects from
        /// there.
        /// </summary>
        public Action<Tracer, string>? Also;

        protected override void OnCreated() => Note("created");
        protected override void OnEnabled() => Note("enabled");
        protected override void OnStart() => Note("start");
        protected override void OnFixedStep() => Note("fixed");
        protected override void OnFrame() => Note("frame");
        protected override void OnLateFrame() => Note("late");
        protected override void OnDisabled() => Note("disabled");
        protected override void OnDestroyed() => Note("destroyed");

        /// <summary>
        /// The line is written before Also runs, so a callback that throws still appears in the
        /// trace.
        /// </summary>
        private void Note(string callback)
        {
            _trace.Add($"{Label} {callback}");
            Also?.Invoke(this, callback);
        }
    }

    /// <summary>
    /// xUnit makes a new instance for each test, so this runs before each one and removes the lines
    /// of the test before it.
    /// </summary>
    public LifeTests() => _trace.Clear();

    /// <summary>
    /// The function given to Add runs before the created callback, or the first line would lack its
    /// label. Created and enabled come at once, the rest only within a frame.
    /// </summary>
    [Fact]
    public void The_callbacks_of_components_come_in_the_documented_order()
    {
        var parent = new SceneObject("parent");
        parent.Add<Tracer>(tracer => tracer.Label = "a");
        var child = new SceneObject("child", parent);
        child.Add<Tracer>(tracer => tracer.Label = "b");
        Frames(1);
        // Takes effect at once: "b disabled" stands before the callbacks of the second frame, in
        // which b gets none.
        child.Active = false;
        Frames(1);
        // Destroy waits for the end of the frame, so a still gets its fixed, frame and late
        // callbacks. As b is disabled already, it is only told that it is destroyed.
        parent.Destroy();
        Frames(1);

        Assert.Equal(
        [
            "a created", "a enabled", "b created", "b enabled",
            "a start", "b start", "a fixed", "b fixed", "a frame", "b frame", "a late", "b late",
            "b disabled", "a fixed", "a frame", "a late",
            "a fixed", "a frame", "a late", "a disabled", "a destroyed", "b destroyed",
        ], _trace);
        Assert.True(child.IsDestroyed);
    }

    [Fact]
    public void Components_of_an_inactive_object_are_created_when_it_is_first_activated()
    {
        var obj = new SceneObject("place") { Active = false };
        obj.Add<Tracer>(tracer => tracer.Label = "a");
        Frames(1);
        Assert.Empty(_trace);

        obj.Active = true;
        Assert.Equal(["a created", "a enabled"], _trace);
    }

    [Fact]
    public void A_component_that_was_never_created_gets_no_callback_for_its_end()
    {
        var obj = new SceneObject("place") { Active = false };
        obj.Add<Tracer>();
        obj.DestroyNow();
        Assert.Empty(_trace);
    }

    /// <summary>
    /// Tracer a throws in all six of its callbacks: created, enabled, start, fixed, frame and late.
    /// That makes six log entries, while b misses nothing. The first five lines, up to "a start",
    /// are skipped.
    /// </summary>
    [Fact]
    public void An_exception_in_a_callback_keeps_no_other_from_running()
    {
        new SceneObject("a").Add<Tracer>(tracer => (tracer.Label, tracer.Also) = ("a", (_, callback) => throw new InvalidOperationException(callback)));
        new SceneObject("b").Add<Tracer>(tracer => tracer.Label = "b");
        Frames(1);

        Assert.Equal(["b start", "a fixed", "b fixed", "a frame", "b frame", "a late", "b late"], _trace[5..]);
        Assert.Equal(6, Logged.Count);
    }

    [Fact]
    public void Components_that_are_added_during_a_frame_start_in_the_next_one()
    {
        // Without this flag, the second frame would make another b and change the last seven
        // lines.
        var made = false;
        var maker = new SceneObject("a").Add<Tracer>(tracer => tracer.Label = "a");
        maker.Also = (_, callback) =>
        {
            if (callback != "frame" || made)
                return;
            made = true;
            new SceneObject("b").Add<Tracer>(tracer => tracer.Label = "b");
        };
        Frames(1);
        Assert.DoesNotContain("b start", _trace);
        Frames(1);
        Assert.Equal(["b start", "a fixed", "b fixed", "a frame", "b frame", "a late", "b late"], _trace[^7..]);
    }

    [Fact]
    public void A_destroyed_object_has_no_components_and_takes_no_children()
    {
        var parent = new SceneObject("place");
        new SceneObject("child", parent).Add<Tracer>();
        parent.Add<Tracer>();
        parent.DestroyNow();

        Assert.False(parent.Transform.IsAlive());
        Assert.Null(parent.Get<Tracer>());
        Assert.Null(parent.Child("child"));
        // Setting the index of a destroyed object must not put it back among the roots. This is
        // checked before the last line below, which makes a new root.
        parent.SiblingIndex = 0;
        Assert.Empty(World.Roots);
        Assert.Throws<InvalidOperationException>(() => new SceneObject("late", parent));
        Assert.Throws<InvalidOperationException>(() => new SceneObject("late").SetParent(parent));
    }

    /// <summary>
    /// The old object makes "smoke" while it is being destroyed. That one has to go too, so only
    /// "stays" and "came" are left as roots.
    /// </summary>
    [Fact]
    public void A_scene_change_destroys_all_objects_without_the_survive_mark()
    {
        new SceneObject("goes").Add<Tracer>(tracer => tracer.Label = "old").Also = static (_, callback) =>
        {
            if (callback == "destroyed")
                new SceneObject("smoke");
        };
        var stays = new SceneObject("stays") { SurvivesSceneLoads = true };
        Scenes.Add("next", () => new SceneObject("came").Add<Tracer>(tracer => tracer.Label = "new"));

        // Load only asks for the change: "goes" can still be found until the next frame. There the
        // old objects end before the new scene is built, and "old start" never comes.
        Scenes.Load("next");
        Assert.NotNull(World.Find("goes"));
        Frames(1);

        Assert.Equal(["old created", "old enabled", "old disabled", "old destroyed", "new created", "new enabled"], _trace[..6]);
        Assert.Equal(["stays", "came"], World.Roots.Select(root => root.Name));
        Assert.False(stays.IsDestroyed);
        Assert.Equal("next", Scenes.Current);
    }

    [Fact]
    public void A_scene_that_can_not_be_built_stops_nothing_else()
    {
        new SceneObject("stays") { SurvivesSceneLoads = true }.Add<Tracer>(tracer => tracer.Label = "a");
        Scenes.Add("broken", () => throw new InvalidOperationException("broken"));
        Scenes.Load("broken");
        // The builder throws within this frame, which leaves one log entry, and the surviving
        // object still gets its frame callback.
        Frames(1);
        Assert.Contains("broken", Assert.Single(Logged));
        Assert.Contains("a frame", _trace);
    }

    [Fact]
    public void Time_scale_0_stops_steps_but_not_frames()
    {
        new SceneObject("a").Add<Tracer>(tracer => tracer.Label = "a");
        Clock.TimeScale = 0;
        Frames(2);
        Assert.DoesNotContain("a fixed", _trace);
        Assert.Equal(2, _trace.Count(line => line == "a frame"));
    }
}
