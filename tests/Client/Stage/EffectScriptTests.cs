/*
 * Each test puts one component on an object, runs frames of a known length and compares the result
 * with values worked out by hand. The tests share no state of their own. Two of them feed in
 * something from outside, the tilt of the device or the scale of time, and do so before the frames
 * that should react to it.
 */
using System.Numerics;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Tests.Client.Stage;

/// <summary>Small components that designers of effects add to objects.</summary>
public class EffectScriptTests : GameTest
{
    [Fact]
    public void A_curve_updater_reports_the_values_of_its_curve_until_it_ends()
    {
        var values = new List<float>();
        var updater = Make<CurveUpdater>();
        (updater.m_curve, updater.m_maxValue) = (AnimationCurve.Steps(0, 1), 10);
        updater.OnEvaludate += values.Add;
        for (var round = 0; round < 2; round++)
        {
            // Steps of 0.08 s reach 0.96 with the twelfth frame, and 0.96 * 10 is the last value
            // of 9.6. The thirteenth would lie beyond the end at 1, so the updater reports nothing
            // and turns itself off.
            Frames(14, 0.08f);
            Assert.False(updater.Enabled);
            Assert.Equal(12, values.Count);
            Assert.Equal(9.6f, values[^1], 1e-3f);
            // Enabled again without a reset, it reports nothing more.
            updater.Enabled = true;
        }
        // A duration of zero has to give 0, and not the result of a division by zero.
        updater.m_duration = 0;
        Assert.Equal(0, updater.Evaludate(1));
    }

    [Fact]
    public void A_scrolling_texture_starts_over_at_its_edge()
    {
        var renderer = Make<SpriteRenderer>();
        renderer.Owner.Add<EffectTextureUV>(static effect => (effect.scrollSpeedX, effect.scrollSpeedY) = (3, -3));
        var offsets = new List<Vector2>();
        for (var i = 0; i < 5; i++)
        {
            Frames(1, 0.1f);
            offsets.Add(renderer.Material.MainTextureOffset);
        }
        // The offset moves by 3 * 0.1 = 0.3 per frame. What goes past the edge is dropped: 1.2
        // becomes 0 and not 0.2, and below 0 the offset starts again at 1.
        float[] x = [0.3f, 0.6f, 0.9f, 0, 0.3f], y = [1, 0.7f, 0.4f, 0.1f, 1];
        Assert.All(offsets.Index(), offset => Assert.True(Vector2.Distance(new(x[offset.Index], y[offset.Index]), offset.Item) < 1e-4f));
    }

    [Fact]
    public void A_sign_moves_when_the_device_is_tilted_and_comes_back()
    {
        var sign = Make<GravitySensor2D>();
        sign.Transform.LocalPosition = new(10, 20, 30);
        InputFeed.Accelerate(new(0, -1, 0));
        // Gives the sign time to settle, so that the tilt below starts from rest.
        Frames(300);
        Assert.True(Vector3.Distance(new(10, 20, 30), sign.Transform.LocalPosition) < 0.1f);

        InputFeed.Accelerate(new(0.7f, -0.7f, 0));
        Frames(8);
        Assert.InRange(sign.Transform.LocalPosition.X, 20, 80);
        Assert.Equal(30, sign.Transform.LocalPosition.Z);
        // The tilt is held all this time and still the sign returns. It reacts to a change of the
        // tilt, not to the tilt itself.
        Frames(600);
        Assert.True(Vector3.Distance(new(10, 20, 30), sign.Transform.LocalPosition) < 0.1f);
    }

    [Fact]
    public void An_effect_on_unscaled_time_goes_on_during_a_pause_and_repeats_no_burst()
    {
        var effect = new SceneObject("Effect");
        // The two lifetimes lie on either side of the time that the test takes, about 0.6 s, so
        // one burst ends and the other lasts.
        var upper = effect.Add<ParticleSystem>(static particles => (particles.Count, particles.StartLifetime) = (5, 0.3f));
        var lower = new SceneObject("Lower", effect).Add<ParticleSystem>(static particles => (particles.Count, particles.StartLifetime) = (5, 1));
        // Added to the upper object alone, it has to drive the particles of the child as well.
        effect.Add<UnscaledTimeEffect>();
        Clock.TimeScale = 0.01f;
        Frames(6);
        // The first frame still goes by the game's clock.
        Assert.Equal((5, 5), (upper.ParticleCount, lower.ParticleCount));
        // Six frames by real time, less what the first one loses. By the slowed clock it would be
        // just 0.06 of a step.
        Assert.InRange(lower.Time, 4 * Clock.FixedStep, 6.1f * Clock.FixedStep);
        Frames(10);
        Clock.TimeScale = 1;
        Frames(2);
        // The upper particles are gone after 0.3 s and no second burst has replaced them. The
        // lower ones are still the first five.
        Assert.Equal((0, 5), (upper.ParticleCount, lower.ParticleCount));
    }
}
