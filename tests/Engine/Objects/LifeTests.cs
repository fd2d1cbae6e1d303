using Zvk.Engine.Frame;

namespace Zvk.Tests.Engine.Objects;

public class LifeTests : EngineTest
{
    private static readonly List<string> _trace = [];

    private class Tracer : Component
    {
        public string Label = "";
        public Action<Tracer, string>? Also;

        protected override void OnCreated() => Note("created");
        protected override void OnEnabled() => Note("enabled");
        protected override void OnStart() => Note("start");
        protected override void OnFixedStep() => Note("fixed");
        protected override void OnFrame() => Note("frame");
        protected override void OnLateFrame() => Note("late");
        protected override void OnDisabled() => Note("disabled");
        protected override void OnDestroyed() => Note("destroyed");

        private void Note(string what)
        {
            _trace.Add($"{Label} {what}");
            Also?.Invoke(this, what);
        }
    }

    public LifeTests() => _trace.Clear();

    [Fact]
    public void Callbacks_come_in_the_documented_order()
    {
        var parent = new SceneObject("parent");
        parent.Add<Tracer>(it => it.Label = "a");
        var child = new SceneObject("child", parent);
        child.Add<Tracer>(it => it.Label = "b");
        Frames(1);
        child.Active = false;
        Frames(1);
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
    public void An_inactive_object_waits_for_its_first_activation()
    {
        var place = new SceneObject("place") { Active = false };
        place.Add<Tracer>(it => it.Label = "a");
        Frames(1);
        Assert.Empty(_trace);

        place.Active = true;
        Assert.Equal(["a created", "a enabled"], _trace);
    }

    [Fact]
    public void What_never_was_created_is_not_told_of_its_end()
    {
        var place = new SceneObject("place") { Active = false };
        place.Add<Tracer>();
        place.DestroyNow();
        Assert.Empty(_trace);
    }

    [Fact]
    public void A_failing_callback_costs_only_itself()
    {
        new SceneObject("a").Add<Tracer>(it => (it.Label, it.Also) = ("a", (_, what) => throw new InvalidOperationException(what)));
        new SceneObject("b").Add<Tracer>(it => it.Label = "b");
        Frames(1);

        Assert.Equal(["b start", "a fixed", "b fixed", "a frame", "b frame", "a late", "b late"], _trace[5..]);
        Assert.Equal(6, Logged.Count);
    }

    [Fact]
    public void What_a_frame_callback_makes_starts_in_the_next_frame()
    {
        var made = false;
        var maker = new SceneObject("a").Add<Tracer>(it => it.Label = "a");
        maker.Also = (_, what) =>
        {
            if (what != "frame" || made)
                return;
            made = true;
            new SceneObject("b").Add<Tracer>(it => it.Label = "b");
        };
        Frames(1);
        Assert.DoesNotContain("b start", _trace);
        Frames(1);
        Assert.Equal(["b start", "a fixed", "b fixed", "a frame", "b frame", "a late", "b late"], _trace[^7..]);
    }

    [Fact]
    public void A_destroyed_object_answers_no_more()
    {
        var place = new SceneObject("place");
        new SceneObject("child", place).Add<Tracer>();
        place.Add<Tracer>();
        place.DestroyNow();

        Assert.False(place.Transform.IsAlive());
        Assert.Null(place.Get<Tracer>());
        Assert.Null(place.Child("child"));
        place.SiblingIndex = 0;
        Assert.Empty(World.Roots);
        Assert.Throws<InvalidOperationException>(() => new SceneObject("late", place));
        Assert.Throws<InvalidOperationException>(() => new SceneObject("late").SetParent(place));
    }

    [Fact]
    public void A_scene_change_leaves_only_survivors()
    {
        new SceneObject("goes").Add<Tracer>(it => it.Label = "old").Also = static (_, what) =>
        {
            if (what == "destroyed")
                new SceneObject("smoke");
        };
        var stays = new SceneObject("stays") { SurvivesSceneLoads = true };
        Scenes.Add("next", () => new SceneObject("came").Add<Tracer>(it => it.Label = "new"));

        Scenes.Load("next");
        Assert.NotNull(World.Find("goes"));
        Frames(1);

        Assert.Equal(["old created", "old enabled", "old disabled", "old destroyed", "new created", "new enabled"], _trace[..6]);
        Assert.Equal(["stays", "came"], World.Roots.Select(root => root.Name));
        Assert.False(stays.IsDestroyed);
        Assert.Equal("next", Scenes.Current);
    }

    [Fact]
    public void A_scene_that_fails_costs_only_itself()
    {
        new SceneObject("stays") { SurvivesSceneLoads = true }.Add<Tracer>(it => it.Label = "a");
        Scenes.Add("broken", () => throw new InvalidOperationException("broken"));
        Scenes.Load("broken");
        Frames(1);
        Assert.Contains("broken", Assert.Single(Logged));
        Assert.Contains("a frame", _trace);
    }

    [Fact]
    public void Time_scale_0_stops_steps_but_not_frames()
    {
        new SceneObject("a").Add<Tracer>(it => it.Label = "a");
        Clock.TimeScale = 0;
        Frames(2);
        Assert.DoesNotContain("a fixed", _trace);
        Assert.Equal(2, _trace.Count(line => line == "a frame"));
    }
}
