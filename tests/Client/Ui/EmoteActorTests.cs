using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Cartoons;
using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Ui;

/// <summary>Mira says three lines, at 1, 3 and 5 seconds. There are no managers here, so there is no sound, but all the rest works.</summary>
public class EmoteActorTests : GameTest
{
    private readonly Reader _reader = Make<Reader>();

    /// <summary>Receives the subtitles, like the clip of a cartoon, which is a parent of its scene.</summary>
    private sealed class Reader : Component
    {
        public List<string> Shown { get; } = [];

        public void ShowSubtitle(string text) => Shown.Add(text);
    }

    [Fact]
    public void A_dialogue_waits_for_a_tap_before_each_line_but_the_first()
    {
        var actor = Scene(talk: true);
        actor.InitAnim();
        Assert.Equal(2.5f, actor.ManualUpdate(2.5f));
        Assert.Equal(["mira,21_mira"], _reader.Shown);

        // Only the time until the next line counts, and none while the actor waits for a tap.
        Assert.Equal([0.5f, 0, 0], [actor.ManualUpdate(2.5f), actor.ManualUpdate(1), actor.ManualUpdate(1)]);
        Assert.True(actor.IsWaiting);
        actor.SkipAnim();
        Assert.Equal(1, actor.ManualUpdate(1));
        Assert.Equal(["mira,21_mira", "mira,22_mira"], _reader.Shown);

        Assert.Equal(1, actor.ManualUpdate(2));
        actor.SkipAnim();
        // After the last line the actor waits for a tap once more.
        Assert.Equal([0.5f, 0], [actor.ManualUpdate(3), actor.ManualUpdate(1)]);
        actor.SkipAnim();
        Assert.Equal(1, actor.ManualUpdate(1));
        Assert.Equal(3, _reader.Shown.Count);
    }

    [Fact]
    public void A_paused_game_stays_paused_while_a_line_waits_for_its_tap()
    {
        var actor = Scene(talk: true);
        actor.InitAnim();
        actor.ManualUpdate(2.5f);
        actor.ManualUpdate(1);
        Assert.True(actor.IsWaiting);
        GameTime.timeScale = 0;
        actor.ManualUpdate(0);
        Assert.Equal(0, GameTime.timeScale);
    }

    [Fact]
    public void Without_taps_each_line_disappears_a_second_after_its_voice()
    {
        var actor = Scene(talk: false);
        actor.InitAnim();
        actor.ManualUpdate(0.99f);
        actor.ManualUpdate(1.4f);
        Assert.Equal(["mira,21_mira"], _reader.Shown);
        actor.ManualUpdate(0.2f);
        Assert.Equal(["mira,21_mira", ""], _reader.Shown);
        actor.ManualUpdate(10);
        Assert.Equal(["mira,22_mira", "mira,23_mira", ""], _reader.Shown[2..]);
    }

    [Theory]
    [InlineData(1.5f, 14.25f)]
    [InlineData(5.2f, 47.5f)]
    public void Skipping_a_line_silences_it_and_speeds_the_game_up_until_the_next_one(float moment, float speed)
    {
        var actor = Scene(talk: false);
        actor.InitAnim();
        // In short steps, since after one long step only the last line would be spoken.
        for (var time = 0f; time < moment - 0.001f; time += 0.05f)
            actor.ManualUpdate(0.05f);
        actor.SkipAnim();
        Assert.Equal(speed, GameTime.timeScale, 0.05f);
        Assert.Null(actor.Owner.GetBelow<AudioSource>()!.Clip);
        actor.ManualUpdate(2);
        Assert.Equal(moment > 5 ? speed : 1, GameTime.timeScale, 0.05f);
        actor.Owner.Active = false;
        Assert.Equal(1, GameTime.timeScale);
    }

    [Fact]
    public void Unknown_events_and_missing_sounds_of_a_cartoon_are_logged()
    {
        Scene(talk: false, new AnimationEvent(1, "Dance"), new AnimationEvent(2, "PlayClip"));
        Assert.Equal(["Dance 1", "miss clip time = 2"], Logged.Select(static line => line.Split('\n')[^1]));
    }

    private EmoteActor Scene(bool talk, params AnimationEvent[] events)
    {
        if (events.Length == 0)
            events = [.. new[] { 1, 3, 5 }.Select(static (time, i) => new AnimationEvent(time, "PlayClip", Object: new AudioClip($"2{i + 1}_mira", new float[4000], 1, 8000)))];
        var scene = new SceneObject("Stage", _reader.Owner);
        new SceneObject("mira", scene).Add<EmoteSequencePlayer>();
        scene.Add<ClipAnimation>(animation => (animation.Clip, animation.PlayAutomatically) = (new("Talk", [], events), false));
        return scene.Add<EmoteActor>(actor => actor.mBlock = talk);
    }
}
