using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

public enum SimulationSpace
{
    /// <summary>Particles don't follow when the object moves.</summary>
    World,

    /// <summary>Particles move with the object.</summary>
    Local,
}

/// <summary>
/// Emits pictures that fly, rotate, grow and fade. Lengths are in the object's units, angles in degrees counter-clockwise from the right.
/// Everything happens in the object's own plane, so a mirrored object mirrors its particles. A particle's state is calculated from its age
/// alone: it doesn't depend on the frame rate, and any length of time can be simulated in one step.
/// </summary>
public sealed class ParticleSystem : Component
{
    // In seconds. A loop without length would emit particles without end in its first frame.
    private const float ShortestLoop = 0.01f;

    private const int MostReserved = 200;

    private static int _lastSeed;

    private readonly List<Particle> _particles = [];
    private readonly Random _random = new(++_lastSeed);
    private Vector3 _lastPosition;
    private double _time;
    private int _next;

    /// <summary>How many particles are emitted in one run.</summary>
    public int Count { get; set; } = 1;

    /// <summary>The length of a run in seconds, over which the particles are emitted one by one; 0 for all at once.</summary>
    public float Duration { get; set; }

    public bool Loop { get; set; }

    /// <summary>Starts a loop as if it had been playing for a while.</summary>
    public bool Prewarm { get; set; }

    public bool PlayOnEnable { get; set; } = true;
    public float StartDelay { get; set; }
    public FloatRange StartLifetime { get; set; } = 1;
    public FloatRange StartSpeed { get; set; }

    /// <summary>The width of a particle. Its height follows from the picture's.</summary>
    public FloatRange StartSize { get; set; } = 1;

    /// <summary>
    /// The direction of flight. The particles of a run are spread evenly over the range; a single one gets a random direction.
    /// </summary>
    public FloatRange Direction { get; set; }

    /// <summary>The initial rotation, spread over the range in the same way.</summary>
    public FloatRange StartRotation { get; set; }

    /// <summary>In degrees per second.</summary>
    public FloatRange Spin { get; set; }

    /// <summary>
    /// Where particles start, relative to the object: anywhere in an ellipsoid of the size <see cref="Area"/> around this point.
    /// </summary>
    public Vector3 Offset { get; set; }

    public Vector3 Area { get; set; }

    /// <summary>Slows particles down: after t seconds their speed has been multiplied by e^(−drag · t).</summary>
    public float Drag { get; set; }

    /// <summary>The downward acceleration in units per second²; with a negative one particles rise.</summary>
    public float Gravity { get; set; }

    /// <summary>Multiplies the size over a particle's life; empty for no change.</summary>
    public AnimationCurve SizeOverLife { get; set; } = new();

    public Gradient ColorOverLife { get; set; } = new();

    /// <summary>Multiplied with all colours.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>Null shows the main texture of the renderer's material.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>How many frames lie side by side in the picture; they play once in each particle's life.</summary>
    public int Frames { get; set; } = 1;

    /// <summary>Rotates particles into their direction of flight.</summary>
    public bool AlongFlight { get; set; }

    public bool UpsideDown { get; set; }

    /// <summary>Adds the particles' colours to the picture behind them, instead of covering it.</summary>
    public bool Light { get; set; }

    public SimulationSpace Space { get; set; }
    public float SimulationSpeed { get; set; } = 1;
    public bool IgnoreTimeScale { get; set; }

    /// <summary>From the start until the last particle of a run is gone.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>Seconds since the system started to play.</summary>
    [Momentary]
    public float Time
    {
        get => (float)_time;
        set
        {
            _time = value;
            _next = 0;
            while (DueAt(_next) < value && (Loop || _next < Count))
                _next++;
        }
    }

    public int ParticleCount => _particles.Count;

    /// <summary>Seconds from the start until the last particle of one run is gone.</summary>
    public float Length => StartDelay + Duration + StartLifetime.Max;

    internal List<Particle> Particles => _particles;

    /// <summary>Plays the system from the beginning, unless it is already playing.</summary>
    public void Play()
    {
        if (IsPlaying)
            return;
        IsPlaying = true;
        _lastPosition = Transform.Position;
        Time = 0;
        if (Loop && Prewarm)
            Advance(StartDelay + Math.Max(Duration, ShortestLoop) + StartLifetime.Max);
        else
            Emit(0);
    }

    /// <summary>Emits no more particles. Those already flying live on.</summary>
    public void Stop() => IsPlaying = false;

    public void Clear() => _particles.Clear();

    protected override void OnCreated()
    {
        Owner.GetOrAdd<ParticleRenderer>();
        // Memory is allocated now, so that the list needn't grow in the middle of a fight.
        _particles.EnsureCapacity(Math.Min(Count * (Loop ? 2 + (int)(StartLifetime.Max / Math.Max(Duration, ShortestLoop)) : 1), MostReserved));
    }

    protected override void OnEnabled()
    {
        if (PlayOnEnable)
            Play();
    }

    protected override void OnDisabled()
    {
        IsPlaying = false;
        _particles.Clear();
    }

    protected override void OnLateFrame() =>
        Advance((IgnoreTimeScale ? Clock.UnscaledDelta : Clock.Delta) * SimulationSpeed);

    internal void Advance(float seconds)
    {
        if (seconds <= 0)
            return;
        foreach (ref var particle in CollectionsMarshal.AsSpan(_particles))
            particle.Age += seconds;
        _particles.RemoveAll(static particle => particle.Age >= particle.Life);
        if (IsPlaying)
        {
            _time += seconds;
            Emit(seconds);
            IsPlaying = Loop || _next < Count || _particles.Count > 0;
        }
        _lastPosition = Transform.Position;
    }

    private void Emit(float seconds)
    {
        var moved = Space == SimulationSpace.World ? Transform.Position - _lastPosition : default;
        while (Count > 0 && (Loop || _next < Count))
        {
            var age = (float)(_time - DueAt(_next));
            if (age < 0)
                return;
            // Spread over the distance that the object has moved since the last frame.
            if (age < StartLifetime.Max)
                EmitOne(_next, age, Transform.ToWorld(Offset) - moved * (age < seconds ? age / seconds : 1));
            _next++;
        }
    }

    /// <summary>When a particle is emitted, in seconds after the start. Numbers go on increasing from run to run.</summary>
    private double DueAt(int number)
    {
        var count = Math.Max(1, Count);
        double run = number / count;
        return StartDelay + run * Math.Max(Duration, Loop ? ShortestLoop : 0) + (double)(number % count) / count * Duration;
    }

    private void EmitOne(int number, float age, Vector3 position)
    {
        var direction = Spread(Direction, number) * MathF.PI / 180;
        var velocity = new Vector3(MathF.Cos(direction), MathF.Sin(direction), 0) * StartSpeed.At(_random.NextSingle());
        var offset = Area == default ? default : RandomInBall() * Area / 2;
        if (Space == SimulationSpace.World)
        {
            offset = Vector3.TransformNormal(offset, Transform.World);
            velocity = Vector3.TransformNormal(velocity, Transform.World);
        }
        else
        {
            position = Transform.ToLocal(position);
        }
        var particle = new Particle
        {
            Age = age,
            Life = Math.Max(0.001f, StartLifetime.At(_random.NextSingle())),
            Origin = position + offset,
            Velocity = velocity,
            Size = StartSize.At(_random.NextSingle()),
            Rotation = Spread(StartRotation, number),
            Spin = Spin.At(_random.NextSingle()),
        };
        if (age < particle.Life)
            _particles.Add(particle);
    }

    /// <summary>A particle's position at an age, in the simulation space.</summary>
    internal Vector3 PositionOf(in Particle particle, float age)
    {
        var flightTime = Drag == 0 ? age : (1 - MathF.Exp(-Drag * age)) / Drag;
        return particle.Origin + particle.Velocity * flightTime + new Vector3(0, -FallAcceleration / 2 * age * age, 0);
    }

    internal Vector3 VelocityOf(in Particle particle, float age) =>
        particle.Velocity * MathF.Exp(-Drag * age) + new Vector3(0, -FallAcceleration * age, 0);

    private float FallAcceleration => Space == SimulationSpace.World ? Gravity * MathF.Abs(Transform.Scale.Y) : Gravity;

    private float Spread(FloatRange range, int number) =>
        range.At(Count > 1 ? (number % Count + 0.5f) / Count : _random.NextSingle());

    private Vector3 RandomInBall()
    {
        while (true)
        {
            var point = new Vector3(_random.NextSingle(), _random.NextSingle(), _random.NextSingle()) * 2 - Vector3.One;
            if (Area.Z == 0)
                point.Z = 0;
            if (point.LengthSquared() <= 1)
                return point;
        }
    }
}
