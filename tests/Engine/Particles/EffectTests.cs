/*
 * Checks how effects play: curves that move, scale and fade an object, flip books, attachers that
 * make objects from a template, and EffectParts, which applies settings to an effect and replays
 * it. The tests put components on SceneObjects, run a number of frames and compare the state with
 * values worked out from Step, the time of one frame. Templates are written as short texts and
 * parsed by the helper at the end.
 */
using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Engine.Particles;

public class EffectTests : EngineTest
{
    private const float Step = Clock.FixedStep;

    /// <summary>
    /// Rises evenly from 0 to 2, which makes the expected values easy to work out: 1 at half the
    /// duration, 2 at its end and after.
    /// </summary>
    private static readonly AnimationCurve _curve = new(new KeyFrame(0, 0, 2, 2), new KeyFrame(1, 2, 2, 2));

    /// <summary>
    /// One of the 6 frames is used up by the delay, so the curve is at 5 of 10 steps and has the
    /// value 1. Times the ScaleX of -1, x goes from 1 to 0. TurnZ is not touched by ScaleX and
    /// gives 1 degree.
    /// </summary>
    [Fact]
    public void An_effect_curve_moves_its_object_and_is_undone_when_the_object_is_hidden()
    {
        var carrier = new SceneObject("Carrier");
        var effect = new SceneObject("Place", carrier);
        effect.Transform.LocalPosition = new(1, 5, 0);
        effect.Add<EffectCurveAnimation>(curve => (curve.Delay, curve.Duration, curve.MoveX, curve.TurnZ, curve.ScaleX) = (Step, Step * 10, _curve, _curve, -1));

        Frames(6);
        Assert.Equal(0, effect.Transform.LocalPosition.X, 0.001f);
        Assert.Equal(1, effect.Transform.LocalEuler.Z, 0.01f);

        // The object is moved while the curve runs. The curve must keep its offset apart from the
        // place itself: x ends at 1 - 2 = -1 with y at 6, and after hiding only the offset is
        // gone.
        effect.Transform.LocalPosition += new Vector3(0, 1, 0);
        Frames(20);
        Assert.True(effect.Transform.LocalPosition.Near(new(-1, 6, 0)));

        carrier.Active = false;
        Assert.True(effect.Transform.LocalPosition.Near(new(1, 6, 0)));
        Assert.True(effect.Transform.LocalRotation.Near(Quaternion.Identity));
    }

    /// <summary>
    /// The values at time 0 have to be in place as soon as the component is added, before a frame
    /// runs, or the object would show for a moment at full size.
    /// </summary>
    [Fact]
    public void An_effect_looks_as_its_curves_begin_from_its_first_picture_on_each_time()
    {
        var renderer = new SceneObject("Effect").Add<SpriteRenderer>();
        var effect = renderer.Owner;
        effect.Add<EffectCurveAnimation>(static curve => (curve.Duration, curve.Size, curve.Alpha) = (Step, AnimationCurve.Steps(0.5f, 1), AnimationCurve.Steps(0.5f, 0)));
        Assert.Equal((0.5f, 0.5f), (effect.Transform.LocalScale.X, renderer.Opacity));
        Frames(2);
        Assert.Equal((1, 0), (effect.Transform.LocalScale.X, renderer.Opacity));

        // Hiding gives the renderer its own opacity back, and showing starts the curves from their
        // beginning, not from the end that they had reached.
        effect.Active = false;
        Assert.Equal(1, renderer.Opacity);
        effect.Active = true;
        Assert.Equal((0.5f, 0.5f), (effect.Transform.LocalScale.X, renderer.Opacity));
    }

    /// <summary>
    /// The curve lasts a single step, so after two frames it stands at its end value of 2. The
    /// object that holds it stays at 0, because the movement goes to the transform that GameCamera
    /// returns.
    /// </summary>
    [Fact]
    public void A_camera_movement_in_an_effect_moves_the_camera_of_the_game()
    {
        var game = new SceneObject("Game camera");
        EffectCurveAnimation.GameCamera = () => game.Transform;
        var lent = new SceneObject("Lent");
        var camera = lent.Add<Camera>();
        lent.Add<EffectCurveAnimation>(curve => (curve.Duration, curve.MoveX) = (Step, _curve));

        Frames(2);
        // Taken back before the checks, since a failed check ends the test and the static function
        // would stay behind.
        EffectCurveAnimation.GameCamera = null;

        Assert.False(camera.Enabled);
        Assert.Equal((2, 0), (game.Transform.Position.X, lent.Transform.Position.X));
    }

    /// <summary>
    /// A picture lasts 8 / 4 = 2 steps. Frame n comes n - 1.5 steps after the delay: frame 2 at 0.5
    /// shows picture 0, frame 4 at 2.5 shows picture 1, and frame 10 at 8.5 is past the end. The
    /// renderer has no sprite outside that time, although it was given one before.
    /// </summary>
    [Fact]
    public void A_flip_book_shows_its_pictures_in_time_and_nothing_before_and_after()
    {
        var renderer = new SceneObject("Book").Add<SpriteRenderer>();
        renderer.Sprite = Texture.White.Sprite;
        renderer.Owner.Add<EffectSpriteAnimation>(book =>
            (book.Strip, book.Frames, book.AnimationTime, book.Delay) = (Texture.White.Sprite, 4, Step * 8, Step * 1.5f));

        var shown = new List<string>();
        for (var i = 0; i < 11; i++)
        {
            Frames(1);
            shown.Add(renderer.Sprite?.Rect.X.ToString() ?? "-");
        }

        Assert.Equal("- 0 0 1 1 2 2 3 3 - -", string.Join(' ', shown));
    }

    /// <summary>
    /// Checks three things in turn: when objects are attached, that they get settings made before
    /// they existed, and that a replay uses them again.
    /// </summary>
    [Fact]
    public void An_attacher_repeats_its_template_and_passes_its_settings_on()
    {
        var effect = new SceneObject("Effect");
        var attacher = effect.Add<EffectAttacher>(attacher =>
        {
            attacher.AttachTemplate = Template("Spark\n  [SpriteRenderer]\n  [EffectCurveAnimation]\n  Deeper\n    [EffectAttacher]");
            (attacher.Delay, attacher.RepeatTime, attacher.RepeatCount) = (Step * 1.5f, Step * 1.5f, 3);
        });
        Layers.SetName(5, "SceneFront");
        SortingLayers.Declare("Default", "HUD");
        // An EffectParts is made anew for each call, so the settings have to be kept by the
        // components of the effect.
        new EffectParts(effect).SetSorting("HUD", 7);
        new EffectParts(effect).SetRenderQueue(3100);
        new EffectParts(effect).SetRenderLayer("SceneFront");
        new EffectParts(effect).SetAlpha(0.5f);
        // Far too small a change to shift the frame of an attachment, but visible in the Speed of
        // the attached curve.
        new EffectParts(effect).ScaleSpeed(1.001f);

        Frames(1);
        Assert.Empty(effect.Children);
        Frames(3);
        Assert.Equal((2, true), (effect.Children.Count, attacher.Enabled));
        // More frames than the three attachments need, to show that no fourth one comes and that
        // the attacher is disabled.
        Frames(8);
        Assert.Equal((3, false), (effect.Children.Count, attacher.Enabled));

        var spark = effect.Children[0].Get<SpriteRenderer>()!;
        Assert.Equal(("HUD", 7, 3100, 5, 0.5f), (spark.SortingLayer, spark.SortingOrder, spark.RenderQueue, spark.Owner.Layer, spark.Fade));
        Assert.Equal(1.001f, spark.Get<EffectCurveAnimation>()!.Speed);
        Assert.Equal("HUD", effect.Children[0].GetBelow<EffectAttacher>()!.m_SortingLayer);
        // Layer names are shared by all tests. The attached objects have been checked by now, and
        // the replay below does not look at names.
        Layers.SetName(5, "");
        SortingLayers.Declare("Default");

        // After one frame the delay still runs and the old objects are hidden. Two frames later
        // one of them is active again. A Speed of 1.001 shows that the factor was not applied once
        // more on reuse.
        new EffectParts(effect).Replay();
        Frames(1);
        Assert.Equal((false, true), (effect.Children.Any(static child => child.Active), attacher.Enabled));
        Frames(2);
        Assert.Single(effect.Children, static child => child.Active);
        // The attached object is used again, with the settings that it had.
        Assert.Equal((3, 1.001f), (effect.Children.Count, effect.Children.Single(static child => child.Active).Get<EffectCurveAnimation>()!.Speed));
    }

    /// <summary>
    /// With the delay and the repeat time left out, one object comes per frame until RepeatCount is
    /// reached.
    /// </summary>
    [Fact]
    public void An_attacher_without_a_repeat_time_attaches_once_a_frame()
    {
        var attacher = new SceneObject("Effect").Add<EffectAttacher>(attacher => (attacher.RepeatCount, attacher.AttachTemplate) = (3, Template("Spark")));
        Frames(2);
        Assert.Equal((2, true), (attacher.Owner.Children.Count, attacher.Enabled));
        Frames(2);
        Assert.Equal((3, false), (attacher.Owner.Children.Count, attacher.Enabled));
    }

    /// <summary>
    /// No RepeatCount is set, so the attacher goes on without end, about once a step. Sixty frames
    /// would leave some sixty children if those that are over were not used again. The second check
    /// wants a mark that has nearly grown to full size, so marks must not be taken back before
    /// their curve has played.
    /// </summary>
    [Fact]
    public void An_attacher_without_an_end_uses_what_is_over_again()
    {
        var attacher = new SceneObject("Effect").Add<EffectAttacher>(static attacher =>
            (attacher.RepeatTime, attacher.AttachTemplate) = (Step, Template("Mark\n  [ParticleSystem]\n    StartLifetime: 0.1\n  [EffectCurveAnimation]\n    Duration: 0.05\n    Size: 0, 1")));
        Frames(60);
        Assert.InRange(attacher.Owner.Children.Count, 2, 6);
        Assert.Contains(attacher.Owner.Children, static mark => mark.Transform.LocalScale.X > 0.9f);
    }

    /// <summary>
    /// Own curve and window fade are held in two values of the renderer, Opacity and Fade. Were
    /// they one, the curve would overwrite the 0.25 in the next frame.
    /// </summary>
    [Fact]
    public void An_effect_with_its_own_alpha_curve_still_fades_with_its_window()
    {
        var effect = new SceneObject("Effect");
        var renderer = effect.Add<SpriteRenderer>();
        effect.Add<EffectCurveAnimation>(animation => animation.Alpha = AnimationCurve.Steps(0.5f, 0.5f));
        new EffectParts(effect).SetAlpha(0.25f);
        Frames(2);
        Assert.Equal((0.5f, 0.25f), (renderer.Opacity, renderer.Fade));
    }

    /// <summary>
    /// After SetInCartoon the attacher ignores the frames of the game. The two calls add up to 1.2,
    /// which passes the delay of 1 only with the second.
    /// </summary>
    [Fact]
    public void In_a_cartoon_an_attacher_follows_the_clock_of_the_cartoon()
    {
        var attacher = new SceneObject("Effect").Add<EffectAttacher>(attacher => (attacher.Delay, attacher.AttachTemplate) = (1, Template("Spark")));
        attacher.SetInCartoon();
        Frames(60);
        Assert.Empty(attacher.Owner.Children);

        attacher.UpdateInCartoon(0.6f);
        attacher.UpdateInCartoon(0.6f);
        Assert.Single(attacher.Owner.Children);
    }

    /// <summary>
    /// Goes through a replay after the end, one that is prepared first, and one on a hidden object.
    /// The lifetime of 3 steps makes sure that the first particle is gone after 5 frames, so a
    /// count of 1 can only come from the replay.
    /// </summary>
    [Fact]
    public void An_effect_can_be_played_again_from_the_start_also_while_it_is_hidden()
    {
        var effect = new SceneObject("Effect");
        var burst = new SceneObject("Burst", effect).Add<ParticleSystem>(system => system.StartLifetime = Step * 3);
        Frames(5);
        Assert.Equal(0, burst.ParticleCount);

        new EffectParts(effect).Replay();
        Assert.Equal(1, burst.ParticleCount);

        new EffectParts(effect).PrepareReplay();
        Assert.Equal(0, burst.ParticleCount);
        effect.Active = false;
        new EffectParts(effect).Replay();
        Frames(1);
        Assert.Equal((true, 1), (effect.Active, burst.ParticleCount));
    }

    /// <summary>
    /// Turns an indented text into a template: names are objects, lines in brackets are their
    /// components. Both lookups answer null, so the text has to do without outside references.
    /// </summary>
    private static Template Template(string text) =>
        new(TemplateText.Parse("test", text, _ => null), "test", (_, _) => null);
}
