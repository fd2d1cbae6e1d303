/*
 * Checks how a particle system emits, moves and ends its particles, by their count and by what a
 * camera draws. Tests get a system of small red dots from Make, then drive it with Advance for an
 * exact time or with Frames for the whole engine. Where a position matters, Middle turns the red
 * pixels of a screenshot back into units, which gives the place of a particle while just one is in
 * view. Restart takes a system back to its beginning for another run.
 */
using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Particles;
using Zvk.Tests.Engine.Graphics;

namespace Zvk.Tests.Engine.Particles;

public class ParticleTests : DrawingTest
{
    private static readonly Color _red = new(1, 0, 0);

    [Fact]
    public void Particles_move_the_same_at_every_frame_rate()
    {
        var system = Make(system =>
        {
            (system.StartSpeed, system.Drag, system.Gravity, system.StartLifetime) = (2, 1.5f, 1, 3);
            system.Direction = 45;
        });
        var camera = Camera();

        // One step of a second and, after a restart, a hundred steps of 0.01 must end at the same
        // place. That needs motion worked out from a formula, as adding up speeds step by step
        // would drift with the step length.
        system.Advance(1);
        var once = Middle(Screenshot(camera));
        Restart(system, 0);
        for (var i = 0; i < 100; i++)
            system.Advance(0.01f);
        var often = Middle(Screenshot(camera));

        // 2 units a second, slowed down to (1 − e^−1.5) / 1.5 of the way, and half a unit of fall.
        var distance = 2 * (1 - MathF.Exp(-1.5f)) / 1.5f * MathF.Sqrt(0.5f);
        Assert.True(Vector2.Distance(once, often) < 0.02f);
        Assert.True(Vector2.Distance(once, new(distance, distance - 0.5f)) < 0.02f, $"it is at {once}");
    }

    /// <summary>
    /// The first frame emits the particle at the origin, and only then does the object move to x =
    /// 1. A particle in world space stays at 0, a local one is carried along to 1.
    /// </summary>
    [Theory]
    [InlineData(SimulationSpace.World, 0)]
    [InlineData(SimulationSpace.Local, 1)]
    public void Only_local_particles_follow_their_object(SimulationSpace space, float x)
    {
        var system = Make(system => system.Space = space);
        Frames(1);
        system.Transform.Position = new(1, 0, 0);
        Frames(1);

        Assert.True(Vector2.Distance(Middle(Screenshot(Camera())), new(x, 0)) < 0.02f);
    }

    [Fact]
    public void Particles_appear_one_by_one_after_their_delay_and_again_only_in_a_loop()
    {
        var system = Make(system => (system.Count, system.Duration, system.StartDelay, system.StartLifetime) = (4, 0.8f, 0.5f, 10));
        system.Advance(0.4f);
        Assert.Equal(0, system.ParticleCount);
        // Four particles in 0.8 seconds are 0.2 apart. At 0.75 seconds, 0.25 after the delay,
        // those of 0 and 0.2 are out.
        system.Advance(0.35f);
        Assert.Equal(2, system.ParticleCount);
        system.Advance(5);
        Assert.Equal((4, true), (system.ParticleCount, system.IsPlaying));
        // The last particle comes at 0.5 + 0.6 = 1.1 and lives until 11.1, so at 11.75 none is
        // left. The system counts as playing until then, though it stopped emitting long before.
        system.Advance(6);
        Assert.Equal((0, false), (system.ParticleCount, system.IsPlaying));

        system.Loop = true;
        // The delay counts once and not in each round: 1.68 seconds of emission hold the times 0,
        // 0.2 … 1.6, which are nine.
        Restart(system, 0.5f + 0.8f * 2.1f);
        Assert.Equal((9, true), (system.ParticleCount, system.IsPlaying));

        system.Stop();
        // Stop ends the emission but lets living particles grow old. The ninth was 0.08 old and
        // reaches 9.98 of its 10 seconds; the eighth would be 10.18.
        system.Advance(9.9f);
        Assert.Equal(1, system.ParticleCount);

        system.Count = 0;
        Restart(system, 1);
        Assert.Equal(0, system.ParticleCount);
    }

    [Fact]
    public void A_prewarmed_loop_of_particles_is_full_from_the_start()
    {
        // Ten a second that live for two seconds make 20, give or take one at the edges. Nothing
        // advances the system here.
        var system = Make(system => (system.Count, system.Duration, system.StartLifetime, system.Loop, system.Prewarm) = (10, 1, 2, true, true));
        Assert.InRange(system.ParticleCount, 19, 21);
    }

    [Fact]
    public void An_effect_that_is_used_again_begins_without_its_old_particles()
    {
        var system = Make(static _ => { });
        system.Owner.Active = false;
        system.Owner.Active = true;
        // A particle kept from the first use would make two, and a system that didn't play again
        // after clearing would have none.
        Assert.Equal(1, system.ParticleCount);
    }

    [Fact]
    public void A_paused_game_stops_all_particles_but_those_that_ignore_the_pause()
    {
        var held = Make(_ => { });
        var free = Make(system => system.IgnoreTimeScale = true);
        Clock.TimeScale = 0;
        Frames(31);

        Assert.Equal((1, 0), (held.ParticleCount, free.ParticleCount));
    }

    /// <summary>
    /// Clear is needed after Stop, which leaves living particles in place. Play then begins at time
    /// zero, so the delay is part of the seconds given.
    /// </summary>
    private static void Restart(ParticleSystem system, float seconds)
    {
        system.Stop();
        system.Clear();
        system.Play();
        system.Advance(seconds);
    }

    /// <summary>
    /// Runs setUp last, so that a test can replace the colour and size. Settings belong in setUp
    /// and not after the call, since a prewarmed system is already full when this returns.
    /// </summary>
    private static ParticleSystem Make(Action<ParticleSystem> setUp) =>
        new SceneObject("Particles").Add<ParticleSystem>(system =>
        {
            system.ColorOverLife = new(_red);
            system.StartSize = 0.1f;
            setUp(system);
        });

    /// <summary>The middle of all red pixels, in units.</summary>
    private static Vector2 Middle(Picture picture)
    {
        var (sum, count) = (Vector2.Zero, 0);
        for (var y = 0; y < picture.Height; y++)
        {
            for (var x = 0; x < picture.Width; x++)
            {
                if (picture[x, y].R > 128)
                    (sum, count) = (sum + new Vector2(x, y), count + 1);
            }
        }
        // Without this check a blank picture would divide by zero, and the tests would fail on NaN
        // with no hint of the cause.
        Assert.True(count > 0, "nothing is red");
        // Measures from the middle of the picture, at 100 pixels a unit. Pixels count by their
        // corner, which shifts the result by 0.005 at most, well within the 0.02 that the tests
        // allow.
        return (sum / count - new Vector2(picture.Width, picture.Height) / 2) / 100;
    }
}
