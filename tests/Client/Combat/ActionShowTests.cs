/*
 * Plays the action attack_1 of one actor and checks what becomes visible or audible. The
 * constructor joins the actor and takes hold of the action's record; a test writes its settings
 * into that record, then Strike sends the command and lets frames pass. Results are read from
 * events that Heard collects, which must be set up before the strike, or from sprites and particle
 * systems in the scene. The last test plays nothing and only looks up the resources that action
 * files name.
 */
using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Content;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Schema;

namespace Zvk.Tests.Client.Combat;

/// <summary>What an action shows besides its animation: movements of the camera, colours, effects and sounds.</summary>
public sealed class ActionShowTests : StageTest
{
    private readonly ActorProcess _mira;
    /// <summary>
    /// The record that the running action reads, not a copy, so settings written here take effect
    /// at the next strike.
    /// </summary>
    private readonly ActionLogicDataProto _action;

    public ActionShowTests()
    {
        _mira = Join(Mira);
        _action = _mira.m_stateManager.GetActionLogicData("attack_1")!.mData;
    }

    /// <summary>
    /// The count is that of the repeats: 2 gives three shakes and 1 gives two. A start of 0 means
    /// that there is no shake at all. Times are those of the frames in which a shake was heard,
    /// hence 0.23 for a start of 0.2.
    /// </summary>
    [Theory]
    [InlineData(0.2f, 2, 0.1f, "0.23 0.37 0.53")]
    [InlineData(0.2f, 1, 0.3f, "0.23 0.53")]
    [InlineData(0, 2, 0.3f, "")]
    public void An_action_shakes_the_camera_at_its_time(float start, int count, float interval, string times)
    {
        var shaken = Heard("SceneFight_CameraShake");
        _action.OnTimeCameraShake = new() { Start = start, Count = count, Interval = interval, ShakeRange = new() { X = 3.7f, Y = 5 }, ShakeK = new() { X = 0.5f } };
        Assert.Equal(times, Times(shaken));
        // The range is cut to whole numbers, 3.7 to 3 and not to 4, while the factor keeps its
        // fraction. For the row without shakes the list is empty and this passes.
        Assert.All(shaken, static shake => Assert.Equal([new Vector2(3, 5), new Vector2(0.5f, 0)], shake));
    }

    [Fact]
    public void The_stage_fades_and_time_slows_as_the_action_says()
    {
        var (stage, others, pace, angle) = (Heard("SceneFight_SceneFade"), Heard("SceneFight_ActorFade"), Heard("FightBase_TimeScale"), Heard("SceneFight_CameraFov"));
        _action.SceneFadeStart = new() { Start = 0.1f, Duration = 0.3f, Type = 2 };
        _action.SceneFadeEnd = new() { Start = 0.3f, Duration = 0.2f };
        // Has no start time, so no actor fade may be heard. The second entries for time scale and
        // camera angle lack one too and are ignored in the same way.
        _action.ActorFadeStart = new() { Duration = 0.3f };
        _action.TimeScaleParam.Add([new TimeScaleData { Start = 0.1f, Scale = 0.5f }, new TimeScaleData { Scale = 0 }]);
        _action.CamFovData.Add([new CameraFovData { Start = 0.1f, Fov = 0.8f, Duration = 0.2f }, new CameraFovData { Fov = 1 }]);
        GameTime.timeScale = 0.8f;
        Strike(30);

        // The first value tells whether the stage comes back: False when the fade starts, True
        // when it ends. Duration and type follow.
        Assert.Equal(["False 0.3 2", "True 0.2 0"], stage.Select(Text));
        Assert.Empty(others);
        // The scale of the action is multiplied by the one already set: 0.5 times 0.8.
        Assert.Equal("0.4", Text(pace.Single()));
        Assert.Equal("0.8 0.2", Text(angle.Single()));
    }

    [Fact]
    public void An_action_can_tint_its_actor_from_one_colour_to_another()
    {
        var picture = _mira.m_visual.GetVisualObject().m_visualObject!.Owner.Child("ActorAnim")!.Get<SpriteRenderer>()!;
        (_action.ColorMaskTimeBegin, _action.ColorMaskTimeEnd) = (0.1f, 0.5f);
        (_action.ColorMaskValueBegin, _action.ColorMaskValueEnd) = (new() { R = 255, A = 255 }, new() { B = 255, A = 255 });
        // Two frames are still before the start at 0.1, so the picture has its own colour.
        Strike(2);
        Assert.Equal(Color32.White, (Color32)picture.Color);
        Frames(7);
        // Nine frames in, the tint is about halfway: red has fallen from 255 to 127 and blue has
        // risen as far. The tolerance is there because a frame need not fall exactly on the
        // middle.
        Assert.Equal((Color32)picture.Color, new(127, 0, 127), (a, b) => Math.Abs(a.R - b.R) < 6 && Math.Abs(a.B - b.B) < 6 && a.G == b.G);
        // By now the end at 0.5 has passed, and the tint must be gone instead of staying at its
        // last colour.
        Frames(7);
        Assert.Equal(Color32.White, (Color32)picture.Color);
    }

    /// <summary>
    /// Five frames are a quarter of the action, so fading in has reached 0.25 and fading out has
    /// 0.75 left.
    /// </summary>
    [Theory]
    [InlineData(1, 0.25f)]
    [InlineData(-1, 0.75f)]
    public void An_actor_that_fades_in_or_out_does_it_over_the_whole_action(int option, float seen)
    {
        _action.AlphaOption = option;
        Strike(5);
        Assert.Equal(seen, _mira.m_visual.GetVisualObject().m_visualObject!.Owner.Child("ActorAnim")!.Get<SpriteRenderer>()!.Color.A, 0.02f);
    }

    /// <summary>
    /// Each effect is written as its start time and an optional word. The four numbers count the
    /// effects playing after 2, 5, 10 and 30 frames, so an effect at 0.1 is not there at the first
    /// count.
    /// </summary>
    [Theory]
    // One effect at its time, one of two by chance, one that lasts until the action ends, and one that another action has to end.
    [InlineData("0.1", "0 1 1 1")]
    [InlineData("0.1 random, 0.1 random", "0 1 1 1")]
    [InlineData("0 bound", "1 1 1 0")]
    [InlineData("0 number", "1 1 1 1")]
    public void Effects_come_and_go_with_the_action(string effects, string seen)
    {
        foreach (var text in effects.Split(", "))
        {
            // All effects share one name, so the counts tell how many play but not which. Two
            // random ones must therefore give 1, not 2.
            _action.AddEffects.Add(new EffectObjectData
            {
                Name = "heal",
                Start = float.Parse(text.Split(' ')[0], CultureInfo.InvariantCulture),
                RandomPlay = text.Contains("random"),
                DurationBinding = text.Contains("bound"),
                CustomDurationId = text.Contains("number") ? 4 : 0,
            });
        }
        Strike(2);
        var counts = new List<int> { Playing() };
        Frames(3);
        counts.Add(Playing());
        Frames(5);
        counts.Add(Playing());
        Frames(20);
        counts.Add(Playing());
        Assert.Equal(seen, string.Join(' ', counts));

        // Only effects with a running particle system count, since an object may outlast what it
        // shows. If nothing named heal exists yet, the count is 0.
        static int Playing() => World.Find("heal")?.Children.Count(static effect =>
            effect.Name == "heal" && effect.GetAllBelow<ParticleSystem>().Exists(static system => system.IsPlaying)) ?? 0;
    }

    /// <summary>
    /// A file is checked only if it has a row here.
    /// </summary>
    [Theory]
    [InlineData("mira")]
    [InlineData("tobo")]
    [InlineData("ilse")]
    [InlineData("wren")]
    [InlineData("dusk-moth")]
    [InlineData("tin-crab")]
    [InlineData("tide-bell")]
    [InlineData("additional/kite")]
    public void All_effects_and_sounds_that_an_action_file_names_exist(string file)
    {
        var resources = ResourceManager.Instance!;
        foreach (var action in ActionLogicDataManager.LoadFromProtoBytesFiles(file))
        {
            // Includes the effects shown on a hit. The name is the message of the assertion, so a
            // failure tells which resource is missing.
            foreach (var effect in action.addEffects.Concat(action.hitEffects))
                Assert.True(resources.GetResourceByType<Template>($"Effect/Show/{effect.Name}") is not null, effect.Name);
            foreach (var sound in action.audioVec.Append(action.hitAudio).SelectMany(static audio => audio.Path))
                Assert.True(resources.GetAudioClip($"Audio/{sound}") is not null, sound);
        }
    }

    /// <summary>
    /// Strikes and returns the times at which the list grew, within 25 frames. Several events in
    /// one frame give a single time.
    /// </summary>
    private string Times(List<object?[]> heard)
    {
        var times = new List<string>();
        // Only sends the command, so that the first frame of the action is step 1.
        Strike(0);
        for (var step = 1; step <= 25; step++)
        {
            var before = heard.Count;
            Frames(1);
            if (heard.Count > before)
                times.Add((step * Clock.FixedStep).ToString("0.##", CultureInfo.InvariantCulture));
        }
        return string.Join(' ', times);
    }

    /// <summary>
    /// Sends the command before any frame passes; 0 frames leave the action just started.
    /// </summary>
    private void Strike(int frames)
    {
        _mira.m_stateManager.SendActionCommand("attack_1");
        Frames(frames);
    }

    /// <summary>
    /// Formats without regard to the system's language, so that 0.4 never becomes 0,4.
    /// </summary>
    private static string Text(object?[] values) => string.Join(' ', values.Select(static value => Convert.ToString(value, CultureInfo.InvariantCulture)));
}
