/*
 * Draws each particle as one quad in the world. Draw looks up the system once, reserves four
 * corners per particle in a reused batch, and has Write fill them in list order. Write derives
 * everything from the particle's age, taking position and velocity from the system, so nothing is
 * simulated here.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Particles;

/// <summary>Draws the particles of the <see cref="ParticleSystem"/> on the same object.</summary>
public sealed class ParticleRenderer : Renderer
{
    private readonly QuadBatch _quads = new() { InWorld = true };
    private ParticleSystem? _system;

    protected internal override void Draw(DrawList list)
    {
        _system ??= Owner.Get<ParticleSystem>();
        if (_system.Alive() is not { ParticleCount: > 0 } system)
            return;
        _quads.Clear();
        _quads.Texture = system.Sprite?.Texture;
        var corners = _quads.Add(system.ParticleCount);
        ref readonly var world = ref Transform.WorldRef;
        // The object's right and up axes in the world, unnormalised, so that its scale and
        // mirroring carry over to the quads.
        var x = new Vector3(world.M11, world.M12, world.M13);
        var y = new Vector3(world.M21, world.M22, world.M23);
        var first = 0;
        foreach (ref readonly var particle in CollectionsMarshal.AsSpan(system.Particles))
        {
            Write(corners.Slice(first, 4), system, particle, x, y);
            first += 4;
        }
        list.Add(this, _quads);
    }

    private void Write(Span<QuadVertex> corners, ParticleSystem system, in Particle particle, Vector3 x, Vector3 y)
    {
        var age = particle.Age;
        var life = Math.Clamp(age / particle.Life, 0, 1);
        var centre = system.PositionOf(particle, age);
        var angle = (particle.Rotation + particle.Spin * age) * MathF.PI / 180;
        if (system.AlongFlight)
        {
            // In world space, dividing by the squared length undoes the axis's scale: with x =
            // (-2, 0, 0), a flight of (4, 0, 0) gives -2, an angle of 180°, and the quad's right
            // side again points along the flight.
            var flight = system.VelocityOf(particle, age);
            // The angle in the particles' plane, which may be mirrored against the world.
            angle += system.Space == SimulationSpace.World
                ? MathF.Atan2(Vector3.Dot(flight, y) / y.LengthSquared(), Vector3.Dot(flight, x) / x.LengthSquared())
                : MathF.Atan2(flight.Y, flight.X);
        }
        if (system.Space == SimulationSpace.Local)
            centre = Transform.ToWorld(centre);

        var sprite = system.Sprite;
        var (low, high) = sprite is null ? (Vector2.Zero, Vector2.One) : (sprite.LowUv, sprite.HighUv);
        // With 4 frames, a life of 0.5 shows frame 2, u from 0.5 to 0.75 of the sprite. The
        // minimum keeps a life of 1 on the last frame.
        var frame = Math.Min((int)(life * system.Frames), system.Frames - 1);
        var width = (high.X - low.X) / system.Frames;
        (low.X, high.X) = (low.X + width * frame, low.X + width * (frame + 1));
        // Height over width of a single frame: a 400 × 100 strip of 4 frames gives 1.
        var aspect = sprite is null ? 1 : sprite.Rect.Height / sprite.Rect.Width * system.Frames;

        var half = particle.Size / 2 * (system.SizeOverLife.Keys.Count > 0 ? system.SizeOverLife.Evaluate(life) : 1);
        var (sine, cosine) = MathF.SinCos(angle);
        var right = (x * cosine + y * sine) * half;
        var up = (y * cosine - x * sine) * half * aspect;
        // Only the corners flip; the texture coordinates stay, so the picture is turned over.
        if (system.UpsideDown)
            up = -up;

        Color32 color = system.ColorOverLife.Evaluate(life) * system.Color;
        var mode = system.Light ? PaintMode.Light : PaintMode.Normal;
        corners[0] = new(centre - right - up, low, color, mode);
        corners[1] = new(centre - right + up, new(low.X, high.Y), color, mode);
        corners[2] = new(centre + right + up, high, color, mode);
        corners[3] = new(centre + right - up, new(high.X, low.Y), color, mode);
    }
}
