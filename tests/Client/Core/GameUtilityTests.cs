/*
 * Checks helpers of GameUtility. The first tests feed rows of plain values to one function; the
 * later ones build SceneObjects and read the outcome from the returned length or from the
 * components. The effect test also counts entries in Logged, and the screen test has to set static
 * values of Screen, GameDefine and UIBaseProcess before it calls.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Client.Core;

public sealed class GameUtilityTests : GameTest
{
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(1, 0, 90)]
    [InlineData(0, -1, 180)]
    [InlineData(-1, 0, 270)]
    [InlineData(-1, 1, 315)]
    [InlineData(0, 0, -1)]
    public void Angles_go_clockwise_from_up(float x, float y, int angle) =>
        Assert.Equal(angle, GameUtility.GetAngle(new Vector2(3, 4) + new Vector2(x, y), new(3, 4)));

    /// <summary>
    /// From (0, 0) to (1, 0) counts as a Z change when facing right but as an X change when facing
    /// left. From (-1, 0) to (1, 0) it is an X change even when facing right.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 1, 0, true, false, true)]
    [InlineData(0, 0, 1, 0, false, true, false)]
    [InlineData(-1, 0, 1, 0, true, true, false)]
    [InlineData(1, 0, 0, 0, true, false, true)]
    [InlineData(1, 0, 1, 1, true, false, true)]
    [InlineData(1, 1, 1, 1, true, false, false)]
    [InlineData(1, -1, 1, 0, true, false, true)]
    public void A_change_of_direction_is_noticed(float x, float y, float toX, float toY, bool right, bool changesX, bool changesZ)
    {
        // A quaternion and its negation describe the same rotation, so the negated LEFT only
        // passes if facings are compared as rotations and not number by number.
        var facing = right ? GameDefine.RIGHT : Quaternion.Negate(GameDefine.LEFT);
        Assert.Equal(changesX, GameUtility.IsDirectionChangeX(new(x, y), new(toX, toY), facing));
        Assert.Equal(changesZ, GameUtility.IsDirectionChangeZ(new(x, y), new(toX, toY), facing));
    }

    [Fact]
    public void Content_that_came_with_the_program_has_an_address() =>
        Assert.Equal(Folders.BuiltIn + Path.DirectorySeparatorChar, new Uri(GameUtility.GetStreamWWWPath()).LocalPath);

    /// <summary>
    /// The unit is chosen before rounding, so one byte less than 1 EB shows as 1024.00 PB.
    /// long.MinValue has no positive counterpart, so simply taking its absolute value would
    /// overflow.
    /// </summary>
    [Theory]
    [InlineData(1023, "1023 B")]
    [InlineData(1024, "1.00 KB")]
    [InlineData(-2048, "-2.00 KB")]
    [InlineData(1048576, "1.00 MB")]
    [InlineData((1L << 60) - 1, "1024.00 PB")]
    [InlineData(long.MinValue, "-8.00 EB")]
    public void Sizes_of_files_are_written_for_people(long size, string text) => Assert.Equal(text, GameUtility.ToHumanreadable(size));

    [Fact]
    public void Texts_of_digits_and_signs_are_recognised()
    {
        Assert.True(GameUtility.IsStringOnlyNum("2021/03/04") && GameUtility.IsStringOnlyNum("12:30") && GameUtility.IsStringOnlyNum(""));
        Assert.False(GameUtility.IsStringOnlyNum("1.5") || GameUtility.IsStringNumOrChar("a b"));
    }

    /// <summary>An attached effect is measured at speed 1, and divided by the speed only once, together with the rest.</summary>
    [Theory]
    [InlineData(1, 5)]
    [InlineData(2, 2.5f)]
    [InlineData(7, 5)]
    public void An_effect_lasts_until_its_last_part_ends(float speed, float length)
    {
        // Delay 1, duration 1 and the longest lifetime 2 make 4, and the attacher's delay makes 5,
        // although the part is inactive. Speed 2 halves that; speed 7 is logged and leaves it at
        // 5.
        var spark = new Template(TemplateText.Parse("Spark", """
            Spark
              [ParticleSystem]
                StartDelay: 1
                Duration: 1
                StartLifetime: 1 2
            """, _ => null), "Spark", (_, _) => null);
        var effect = new SceneObject("effect");
        new SceneObject("part", effect) { Active = false }.Add<EffectAttacher>(attacher => (attacher.Delay, attacher.AttachTemplate) = (1, spark));
        effect.Add<EffectCurveAnimation>(animation => animation.Duration = 3);

        Assert.Equal(length, GameUtility.GetEffectDuration(effect, speed));
        Assert.Equal(speed < 5 ? 0 : 1, Logged.Count);
        Assert.Equal(0.1f, GameUtility.GetEffectDuration(new SceneObject("nothing")));
        // A sequence overrides the longer attached effect: its bundles add up to 1 + 3 = 4, and
        // here speed 7 does divide.
        effect.Add<EffectSequence>(sequence => sequence.m_EffectBundleArray = [new() { m_duration = 1 }, new() { m_duration = 3 }]);
        Assert.Equal(4 / speed, GameUtility.GetEffectDuration(effect, speed));
    }

    [Fact]
    public void Hidden_models_keep_the_particles_that_fly_in_the_world()
    {
        var model = new SceneObject("model");
        var body = model.Add<SpriteRenderer>();
        Renderer Add(SimulationSpace space)
        {
            var system = new SceneObject("dust", model).Add<ParticleSystem>(dust => (dust.Space, dust.Loop) = (space, true));
            return system.Owner.GetOrAdd<ParticleRenderer>();
        }
        var (own, free) = (Add(SimulationSpace.Local), Add(SimulationSpace.World));
        GameUtility.SetModelVisible(model, false);
        // The renderer of the world-space particles stays on, so those already in the air can
        // still be drawn, while their system stops.
        Assert.Equal([false, false, true], [body.Enabled, own.Enabled, free.Enabled]);
        Assert.False(free.Get<ParticleSystem>()!.IsPlaying);
        GameUtility.SetModelVisible(model, true);
        Assert.True(body.Enabled && own.Enabled && free.Get<ParticleSystem>()!.IsPlaying);
    }

    /// <summary>
    /// At 2000 x 1000 a 16:9 picture is 1777.8 wide with bars of 111.1 at the sides, so x = 111.1
    /// becomes 0 and the centre 640. At 1600 x 1000 it is 900 high, with bars of 50.
    /// </summary>
    [Theory]
    [InlineData(2000, 1000, 1000, 500, 640, 360)]
    [InlineData(2000, 1000, 111.1111f, 0, 0, 0)]
    [InlineData(1600, 1000, 0, 50, 0, 0)]
    public void Positions_on_the_screen_leave_out_the_bars_beside_the_picture(int width, int height, float x, float y, float uiX, float uiY)
    {
        Screen.Resize(width, height);
        GameDefine.g_EnableRenderTexture = true;
        UIBaseProcess.AdaptedAspect = 16 / 9f;
        (UIBaseProcess.AdaptedWidth, UIBaseProcess.AdaptedHeight) = (1280, 720);
        var position = GameUtility.DeviceToUIPoint(new(x, y, 5));
        GameDefine.g_EnableRenderTexture = false;
        Assert.Equal(new(x, y, 5), GameUtility.DeviceToUIPoint(new(x, y, 5)));
        Assert.InRange(Vector3.Distance(new(uiX, uiY, 5), position), 0, 0.01f);
    }
}
