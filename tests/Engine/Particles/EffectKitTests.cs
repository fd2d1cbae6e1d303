/*
 * Checks the effect components, and EffectKit, which passes settings to a whole effect and replays
 * it. Most tests build an effect from SceneObjects, let some frames pass and compare what is then
 * shown. Times are given in multiples of Step, the time that one frame of Frames takes, so the
 * expected values can be worked out by counting frames.
 */
using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Engine.Particles;

public class EffectKitTests : EngineTest
{
    private const float Step = Clock.FixedStep;

    /// <summary>
    /// A straight line from 0 to 2, so its value is twice the part of the duration that has passed.
    /// </summary>
    private static readonly AnimationCurve _there = new(new KeyFrame(0, 0, 2, 2), new KeyFrame(1, 2, 2, 2));

    /// <summary>
    /// After 6 frames, 5 of the 10 steps have passed since the delay, so the curve stands at 1.
    /// ScaleX turns that into -1, which takes x from 1 to 0, while z is turned by 1 degree.
    /// </summary>
    [Fact]
    public void A_curve_is_added_to_where_the_object_stands_and_taken_back_when_it_hides()
    {
        var carrier = new SceneObject("Carrier");
        var place = new SceneObject("Place", carrier);
        place.Transform.LocalPosition = new(1, 5, 0);
        place.Add<EffectCurveAnimation>(curve => (curve.Delay, curve.Duration, curve.MoveX, curve.TurnZ, curve.ScaleX) = (Step, Step * 10, _there, _there, -1));

        Frames(6);
        Assert.Equal(0, place.Transform.LocalPosition.X, 0.001f);
        Assert.Equal(1, place.Transform.LocalEuler.Z, 0.01f);

        // The move by other code in the middle of the animation has to last, as the curve only
        // adds its offset. At the end, x is 1 - 2 = -1, and hiding the carrier takes back the
        // offset but leaves y at 6.
        place.Transform.LocalPosition += new Vector3(0, 1, 0);
        Frames(20);
        Assert.True(place.Transform.LocalPosition.Near(new(-1, 6, 0)));

        carrier.Active = false;
        Assert.True(place.Transform.LocalPosition.Near(new(1, 6, 0)));
        Assert.True(place.Transform.LocalRotation.Near(Quaternion.Identity));
    }

    /// <summary>
    /// With a Camera on the same object, the curve moves what GameCamera returns and leaves its own
    /// object at 0. The Camera itself is switched off.
    /// </summary>
    [Fact]
    public void A_lent_camera_movement_drives_the_games_camera()
    {
        var game = new SceneObject("Game camera");
        EffectCurveAnimation.GameCamera = () => game.Transform;
        var lent = new SceneObject("Lent");
        var camera = lent.Add<Camera>();
        lent.Add<EffectCurveAnimation>(curve => (curve.Duration, curve.MoveX) = (Step, _there));

        Frames(2);
        // GameCamera is static, so it is reset before the checks, where a failure would otherwise
        // leave it set for other tests.
        EffectCurveAnimation.GameCamera = null;

        Assert.False(camera.Enabled);
        Assert.Equal((2, 0), (game.Transform.Position.X, lent.Transform.Position.X));
    }

    /// <summary>
    /// Four pictures in 8 steps make two frames for each. The delay of 1.5 steps puts the frames in
    /// the middle between changes, at 0.5, 1.5, 2.5 and so on, where rounding does no harm. Frame 1
    /// comes too early and frame 10 at 8.5 too late, so both show nothing.
    /// </summary>
    [Fact]
    public void A_flip_book_shows_its_pictures_in_its_time_and_nothing_else()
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
    /// The settings are made while nothing is attached yet, so the attacher has to keep them and
    /// hand them to what it makes later, down to the attacher within the template.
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
        EffectKit.SetSorting(effect, "HUD", 7);
        EffectKit.SetRenderQueue(effect, 3100);
        EffectKit.SetRenderLayer(effect, "SceneFront");
        EffectKit.SetAlpha(effect, 0.5f);
        // So close to 1 that no attachment moves to another frame, yet different enough to be
        // recognized below.
        EffectKit.ScaleSpeed(effect, 1.001f);

        // The delay ends between the first and the second frame. Two objects are there after four
        // frames, and after the third the attacher switches itself off.
        Frames(1);
        Assert.Empty(effect.Children);
        Frames(3);
        Assert.Equal((2, true), (effect.Children.Count, attacher.Enabled));
        Frames(8);
        Assert.Equal((3, false), (effect.Children.Count, attacher.Enabled));

        var spark = effect.Children[0].Get<SpriteRenderer>()!;
        Assert.Equal(("HUD", 7, 3100, 5, 0.5f), (spark.SortingLayer, spark.SortingOrder, spark.RenderQueue, spark.Owner.Layer, spark.Fade));
        Assert.Equal(1.001f, spark.Get<EffectCurveAnimation>()!.Speed);
        Assert.Equal("HUD", effect.Children[0].GetBelow<EffectAttacher>()!.m_SortingLayer);
        Layers.SetName(5, "");
        SortingLayers.Declare("Default");

        // Replay hides the attached objects and lets the attacher begin with its delay again. The
        // count stays at 3, so an old object is used, and its speed must not be scaled a second
        // time.
        EffectKit.Replay(effect);
        Frames(1);
        Assert.Equal((false, true), (effect.Children.Any(static child => child.Active), attacher.Enabled));
        Frames(2);
        Assert.Single(effect.Children, static child => child.Active);
        // It serves again, as it was made.
        Assert.Equal((3, 1.001f), (effect.Children.Count, effect.Children.Single(static child => child.Active).Get<EffectCurveAnimation>()!.Speed));
    }

    /// <summary>
    /// The third object comes in the third frame and ends the work, so the fourth adds none.
    /// </summary>
    [Fact]
    public void Without_time_between_them_attachments_come_frame_by_frame()
    {
        var attacher = new SceneObject("Effect").Add<EffectAttacher>(attacher => (attacher.RepeatCount, attacher.AttachTemplate) = (3, Template("Spark")));
        Frames(2);
        Assert.Equal((2, true), (attacher.Owner.Children.Count, attacher.Enabled));
        Frames(2);
        Assert.Equal((3, false), (attacher.Owner.Children.Count, attacher.Enabled));
    }

    /// <summary>
    /// The curve sets Opacity and the window sets Fade, so neither overwrites the other.
    /// </summary>
    [Fact]
    public void An_effect_with_a_curve_of_its_own_fades_with_its_window()
    {
        var effect = new SceneObject("Effect");
        var renderer = effect.Add<SpriteRenderer>();
        effect.Add<EffectCurveAnimation>(animation => animation.Alpha = AnimationCurve.Steps(0.5f, 0.5f));
        EffectKit.SetAlpha(effect, 0.25f);
        Frames(2);
        Assert.Equal((0.5f, 0.25f), (renderer.Opacity, renderer.Fade));
    }

    /// <summary>
    /// Frames of the game do not count here, only the time handed to UpdateInCartoon. It adds up:
    /// 0.6 is short of the delay of 1, and 1.2 is past it.
    /// </summary>
    [Fact]
    public void A_cartoon_drives_an_attacher_by_its_own_clock()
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
    /// The particle lives 3 steps and is gone after 5 frames. Replay brings it back at once,
    /// without a frame, and PrepareReplay removes it. On a hidden effect, Replay also has to switch
    /// the object on.
    /// </summary>
    [Fact]
    public void Replay_starts_particles_and_trails_afresh_also_on_a_hidden_effect()
    {
        var effect = new SceneObject("Effect");
        var burst = new SceneObject("Burst", effect).Add<ParticleSystem>(system => system.StartLifetime = Step * 3);
        Frames(5);
        Assert.Equal(0, burst.ParticleCount);

        EffectKit.Replay(effect);
        Assert.Equal(1, burst.ParticleCount);

        EffectKit.PrepareReplay(effect);
        Assert.Equal(0, burst.ParticleCount);
        effect.Active = false;
        EffectKit.Replay(effect);
        Frames(1);
        Assert.Equal((true, 1), (effect.Active, burst.ParticleCount));
    }

    /// <summary>
    /// The lookups that are passed in find nothing, so a text can not refer to anything outside
    /// itself.
    /// </summary>
    private static Template Template(string text) =>
        new(TemplateText.Parse("test", text, _ => null), "test", (_, _) => null);
}
