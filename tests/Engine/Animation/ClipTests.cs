/*
 * Plays clips on a small tree of objects, Body, Arm and Hand, and checks the pose and the method
 * calls after a known number of frames. Most tests build their clip from the text in Wave, add it
 * to the body with Play and let time pass with Frames. The listener on the body writes down each
 * call that the clip makes. Other tests cover cross fades, the animator with its states, and
 * mistakes in the text of a clip.
 */
using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Engine.Animation;

public class ClipTests : EngineTest
{
    /// <summary>
    /// A dot as the path means the object that plays the clip. The height has slope 2 at both keys
    /// and so rises evenly, as 2 * time, while turn and alpha ease and are halfway at 0.5.
    /// </summary>
    private const string Wave = """
        # A greeting.
        length: 1
        Arm/Hand turn.z: 0 0, 1 90
        . at.y: 0 0 2 2, 1 2 2 2
        . SpriteRenderer.Color.a: 0 1, 1 0
        event: 0 Hear begin
        event: 0.5 Hear @Audio/Hello
        event: 1 Hear
        """;

    /// <summary>A component with a method that clips call.</summary>
    public class Listener : Component
    {
        public readonly List<string> Heard = [];

        /// <summary>
        /// An argument with "@" arrives as the asset of that name, other text as a string, and a
        /// missing one as null.
        /// </summary>
        public void Hear(object? value) => Heard.Add(value switch { AudioClip clip => clip.Name, null => "nothing", _ => (string)value });
    }

    private readonly SceneObject _body;
    private readonly Listener _listener;

    public ClipTests()
    {
        _body = new("Body");
        _ = new SceneObject("Hand", new SceneObject("Arm", _body));
        _body.Add<SpriteRenderer>().Color = new(1, 0.5f, 0.25f);
        _body.Transform.Position = new(7, 0, 0);
        _listener = _body.Add<Listener>();
    }

    /// <summary>
    /// Any asset that the text names becomes a short silent sound with the path as its name, so no
    /// files are needed.
    /// </summary>
    private static AnimationClip Clip(string text) =>
        ClipText.Parse("wave", text).Build("wave", path => new AudioClip(path, new float[8], 1, 8000));

    /// <summary>
    /// The clip is set while the component is being added, and it then starts by itself.
    /// </summary>
    private ClipAnimation Play(string text) => _body.Add<ClipAnimation>(animation => animation.Clip = Clip(text));

    [Fact]
    public void A_clip_moves_its_objects_and_calls_methods_at_their_time()
    {
        var animation = Play(Wave);
        Frames(1, seconds: 0.1f);
        Assert.Equal(["begin"], _listener.Heard);
        for (var i = 0; i < 4; i++)
            Frames(1, seconds: 0.1f);

        // After five frames the clip is at 0.5: the height is 2 * 0.5 = 1, the turn is half of 90,
        // and x keeps its 7 because the clip has no curve for it.
        Assert.Equal(new Vector3(7, 1, 0), _body.Transform.Position, (a, b) => (a - b).Length() < 1e-3f);
        Assert.Equal(45, _body.Child("Arm/Hand")!.Transform.LocalEuler.Z, 0.01f);
        var color = _body.Get<SpriteRenderer>()!.Color;
        Assert.Equal((1, 0.5f, 0.25f), (color.R, color.G, color.B));
        Assert.Equal(0.5f, color.A, 1e-3f);

        // These frames go beyond the length of 1, so the clip has to stop in its last pose and
        // still make the call at its end.
        for (var i = 0; i < 8; i++)
            Frames(1, seconds: 0.1f);
        Assert.Equal(["begin", "Audio/Hello", "nothing"], _listener.Heard);
        Assert.False(animation.IsPlaying);
        Assert.Equal(2, _body.Transform.Position.Y, 1e-3f);
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_looped_clip_calls_in_each_round_and_stops_while_the_game_is_paused()
    {
        Play("wrap: Loop\n" + Wave);
        for (var i = 0; i < 25; i++)
            Frames(1, seconds: 0.1f);
        // 25 frames are 2.5 seconds: two whole rounds and the beginning of the third.
        Assert.Equal(["begin", "Audio/Hello", "nothing", "begin", "Audio/Hello", "nothing", "begin"], _listener.Heard);
        var height = _body.Transform.Position.Y;
        Clock.TimeScale = 0;
        Frames(3, seconds: 0.1f);
        Assert.Equal(height, _body.Transform.Position.Y);
    }

    [Fact]
    public void A_looped_clip_also_makes_the_call_at_its_very_end()
    {
        Play("wrap: Loop\n" + Wave);
        // 0.0625 is exact in binary, so the 16th frame lands right on the end of the clip, where a
        // call could get lost between two rounds. In all, 36 frames are 2.25 rounds.
        Frames(36, seconds: 0.0625f);
        Assert.Equal(["begin", "Audio/Hello", "nothing", "begin", "Audio/Hello", "nothing", "begin"], _listener.Heard);
    }

    [Theory]
    [InlineData(0, 1e9f)]
    [InlineData(0, float.PositiveInfinity)]
    [InlineData(1e20f, 1)]
    public async Task A_looped_clip_never_hangs_the_game_however_fast_it_plays(float time, float speed)
    {
        // At a speed of 1e9 a single frame covers 100 million rounds, and at a time of 1e20 adding
        // 0.1 changes nothing in a float. Stepping through the rounds one by one would never
        // finish.
        var state = Play("wrap: Loop\n" + Wave).States[0];
        (state.Time, state.Speed) = (time, speed);
        var stop = TestContext.Current.CancellationToken;
        // The frames run on another thread, so that an endless loop fails this test after five
        // seconds instead of blocking the run.
        await Task.Run(static () => Frames(2, seconds: 0.1f), stop).WaitAsync(TimeSpan.FromSeconds(5), stop);
        Assert.InRange(_listener.Heard.Count, 0, 10000);
    }

    [Fact]
    public void A_clip_that_is_played_backwards_ends_at_its_beginning()
    {
        // The first frame goes from 0.15 to 0.05, and the second would pass 0, which ends the
        // clip.
        var animation = Play(Wave);
        (animation.States[0].Time, animation.States[0].Speed) = (0.15f, -1);
        Frames(1, seconds: 0.1f);
        Assert.True(animation.IsPlaying);
        Frames(1, seconds: 0.1f);
        Assert.False(animation.IsPlaying);
    }

    [Fact]
    public void A_missing_clip_keeps_no_other_from_playing()
    {
        var animation = _body.Add<ClipAnimation>(animation => animation.Clips = [null!, Clip(Wave)]);
        Assert.True(animation.Play("wave"));
    }

    [Fact]
    public void A_clip_can_show_a_single_moment_without_making_its_calls()
    {
        var animation = _body.Add<ClipAnimation>(animation => (animation.Clip, animation.PlayAutomatically) = (Clip(Wave), false));
        // The state has to be enabled for Sample to apply it. It is disabled again before the
        // frames, so they neither move the body nor make calls.
        var state = animation.States[0];
        (state.Enabled, state.Time) = (true, 0.75f);
        animation.Sample();
        state.Enabled = false;
        Frames(2);
        Assert.Equal(1.5f, _body.Transform.Position.Y, 1e-3f);
        Assert.Empty(_listener.Heard);
        // The clip does have its three calls, so the empty list above means that Sample left them
        // out.
        Assert.Equal(3, animation.Clip!.Events.Count);
    }

    [Fact]
    public void A_cross_fade_turns_the_short_way_into_the_pose_of_the_next_clip()
    {
        var hand = _body.Child("Arm/Hand")!.Transform;
        // The rotations of the hand are quaternions: 0 0 0 -1 is no turn at all, written with the
        // opposite sign, and 0 0 1 1 is 90 degrees around z once normalized. A blend that ignores
        // the sign would take the long way round.
        var clips = _body.Add<ClipAnimation>(animation => animation.Clips =
        [
            new("Low", [new(".", "at", null, Still(0)), new("Arm/Hand", "rotation", Still(0), Still(0), Still(0), Still(-1)), new("Arm", "turn", null, null, Still(350))]),
            new("High", [new(".", "at", null, Still(4)), new("Arm/Hand", "rotation", Still(0), Still(0), Still(1), Still(1)), new("Arm", "turn", null, null, Still(30))]),
        ]);
        clips.Play("Low");
        Frames(1, seconds: 0.1f);
        Assert.False(clips.CrossFade("Sideways", 1));
        Assert.True(clips.CrossFade("High", 0.4f));
        Assert.False(clips["Low"]!.Enabled);
        Frames(2, seconds: 0.1f);
        // Two of the four tenths have passed, so everything is halfway: 0 to 4 gives 2, and 350 to
        // 30 gives 10 by way of 360, not 190.
        Assert.Equal(2, _body.Transform.Position.Y, 1e-3f);
        Assert.InRange(hand.LocalEuler.Z, 30, 60);
        Assert.Equal(10, _body.Child("Arm")!.Transform.LocalEuler.Z, 0.1f);

        // A cross fade to the same clip begins with the pose of that moment.
        clips.CrossFade("High", 0.4f);
        Frames(2, seconds: 0.1f);
        // The new fade starts at height 2, and half of the way from there to 4 is 3.
        Assert.Equal(3, _body.Transform.Position.Y, 1e-3f);
        Frames(3, seconds: 0.1f);
        Assert.Equal((4, 90), (_body.Transform.Position.Y, MathF.Round(hand.LocalEuler.Z)));

        static AnimationCurve Still(float value) => new([new(0, value), new(9, value)]);
    }

    [Fact]
    public void An_animator_goes_from_state_to_state()
    {
        var animator = _body.Add<StateAnimator>(animator => animator.States =
        [
            new() { Name = "Idle" },
            new() { Name = "Open", Clip = Clip(Wave), Speed = 2, Next = "Idle" },
        ]);
        Assert.Equal("Idle", animator.Current);
        Assert.False(animator.Play("Close"));

        Assert.True(animator.HasState("Open") && animator.Play("Open"));
        animator.Advance(0);
        // The clip lasts 1 second and plays at speed 2, which makes 0.5.
        Assert.Equal(0.5f, animator.CurrentLength);
        // 0.6 seconds are more than 0.5, so the animator moves on to Next. Idle has no clip, so
        // the last pose of the body stays.
        Frames(6, seconds: 0.1f);
        Assert.Equal("Idle", animator.Current);
        Assert.Equal(2, _body.Transform.Position.Y, 1e-3f);
    }

    /// <summary>
    /// Lines count from 1 and include empty ones. A loop that is too short is reported at its
    /// "wrap" line, not at "length".
    /// </summary>
    [Theory]
    [InlineData("length: 1\nnonsense", 2)]
    [InlineData("wrap: Sometimes", 1)]
    [InlineData("\n\n. at.q: 0 0, 1 1", 3)]
    [InlineData("event: soon Hear", 1)]
    [InlineData("length: 0.0001\nwrap: Loop", 2)]
    public void Mistakes_in_a_clip_are_reported_with_their_line(string text, int line) =>
        Assert.Equal(line, Assert.Throws<TemplateException>(() => ClipText.Parse("wave", text)).Line);

    public class Singer : Component
    {
        public string? Sung;

        /// <summary>
        /// The default has to be filled in by whoever makes the call; a null here would mean that
        /// it was passed over.
        /// </summary>
        public void Sing(string song = "la") => Sung = song;
    }

    [Fact]
    public void A_call_without_an_argument_takes_the_default_of_the_method()
    {
        var singer = _body.Add<Singer>();
        Play("length: 1\nevent: 0 Sing");
        Frames(1, seconds: 0.1f);
        Assert.Equal("la", singer.Sung);
    }
}
