using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

public enum SimulationSpace
{
    /// <summary>Particles stay where they flew when the object moves on.</summary>
    World,

    /// <summary>Particles move with the object.</summary>
    Local,
}

/// <summary>Starts particles of another system wherever one of this system begins or ends.</summary>
[OwnedData]
public sealed class SubSystem
{
    /// <summary>It plays by itself too unless its <see cref="ParticleSystem.PlayOnEnable"/> is off.</summary>
    public ParticleSystem? System { get; set; }

    public bool AtEnd { get; set; } = true;
}

/// <summary>
/// Pictures that fly, turn, grow and fade. Lengths are in the object's units, angles in degrees counter-clockwise from the right, and
/// all lies in the object's own plane, so a mirrored object mirrors its particles. Where a particle is follows from its
/// age alone: the frame rate changes nothing, and any time can be skipped at once.
/// </summary>
public sealed class ParticleSystem : Component
{
    // A loop without length would never end its first frame.
    private const float ShortestLoop = 0.01f;

    private const int MostReserved = 200;

    private static int _lastSeed;

    private readonly List<Particle> _particles = [];
    private readonly Random _random = new(++_lastSeed);
    private Vector3 _lastPosition;
    private double _time;
    private int _next;

    /// <summary>Its particles are being gone through. Systems may start each other in a ring, which would never end.</summary>
    private bool _busy;

    /// <summary>How many come in one run.</summary>
    public int Count { get; set; } = 1;

    /// <summary>The length of a run, over which they come one by one; 0 for all at once.</summary>
    public float Duration { get; set; }

    /// <summary>All particles come at the beginning of a run, whatever its length.</summary>
    public bool Burst { get; set; }

    public bool Loop { get; set; }

    /// <summary>A loop that looks from the start as if it had been going on.</summary>
    public bool Prewarm { get; set; }

    public bool PlayOnEnable { get; set; } = true;
    public float StartDelay { get; set; }
    public FloatRange StartLifetime { get; set; } = 1;
    public FloatRange StartSpeed { get; set; }

    /// <summary>The width of the picture. Its height follows.</summary>
    public FloatRange StartSize { get; set; } = 1;

    /// <summary>Where they fly. Those of one run share the range out evenly; a single one takes any.</summary>
    public FloatRange Direction { get; set; }

    /// <summary>How they lie at first, shared out as directions are.</summary>
    public FloatRange StartRotation { get; set; }

    /// <summary>Degrees a second.</summary>
    public FloatRange Spin { get; set; }

    /// <summary>Where they start: off the object, and anywhere in an ellipsoid of this size.</summary>
    public Vector3 Offset { get; set; }

    public Vector3 Area { get; set; }

    /// <summary>After t seconds the speed is down to e^(−drag · t).</summary>
    public float Drag { get; set; }

    /// <summary>Units a second², down; negative rises.</summary>
    public float Gravity { get; set; }

    /// <summary>Factors on the size over the life; empty for none.</summary>
    public AnimationCurve SizeOverLife { get; set; } = new();

    public Gradient ColorOverLife { get; set; } = new();

    /// <summary>Multiplied with all colours.</summary>
    public Color Color { get; set; } = Color.White;

    /// <summary>None shows the renderer's main texture.</summary>
    public Sprite? Sprite { get; set; }

    /// <summary>How many frames lie side by side in the picture; they play once in each particle's life.</summary>
    public int Frames { get; set; } = 1;

    /// <summary>The particles point where they fly.</summary>
    public bool AlongFlight { get; set; }

    public bool UpsideDown { get; set; }

    /// <summary>Added to what lies behind instead of laid over it.</summary>
    public bool Light { get; set; }

    /// <summary>The particles turn to the camera instead of lying in the object's plane.</summary>
    public bool FaceCamera { get; set; }

    public SimulationSpace Space { get; set; }
    public float SimulationSpeed { get; set; } = 1;
    public bool IgnoreTimeScale { get; set; }
    public List<SubSystem> SubSystems { get; set; } = [];

    /// <summary>From the start until the last particle of a run is gone.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>Seconds since it began to play.</summary>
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

    /// <summary>When the last particle of one run is gone.</summary>
    public float Length => StartDelay + Duration + StartLifetime.Max;

    internal List<Particle> Particles => _particles;

    /// <summary>Starts from the beginning, unless it plays already.</summary>
    public void Play(bool withChildren = true)
    {
        if (withChildren)
            ForChildren(static system => system.Play(withChildren: false));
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

    /// <summary>No new ones come; those that fly live on.</summary>
    public void Stop(bool withChildren = true)
    {
        if (withChildren)
            ForChildren(static system => system.Stop(withChildren: false));
        IsPlaying = false;
    }

    public void Clear(bool withChildren = true)
    {
        if (withChildren)
            ForChildren(static system => system.Clear(withChildren: false));
        _particles.Clear();
    }

    /// <summary>Lets that much time pass at once, whatever the clocks say.</summary>
    public void Simulate(float seconds, bool withChildren = true, bool restart = false)
    {
        if (withChildren)
        {
            foreach (var system in Owner.GetAllBelow<ParticleSystem>())
            {
                if (system != this)
                    system.Simulate(seconds, withChildren: false, restart);
            }
        }
        if (restart)
        {
            Clear(withChildren: false);
            IsPlaying = false;
            Play(withChildren: false);
        }
        Advance(seconds * SimulationSpeed);
    }

    /// <summary>Starts as many as one run has, at a place in the world.</summary>
    public void EmitAt(Vector3 place, float age = 0)
    {
        if (_busy)
            return;
        _busy = true;
        for (var i = 0; i < Count; i++)
            Begin(i, age, place);
        _busy = false;
    }

    protected override void OnCreated()
    {
        Owner.GetOrAdd<ParticleRenderer>();
        // So that none of them makes garbage in the middle of a fight.
        _particles.EnsureCapacity(Math.Min(Count * (Loop ? 2 + (int)(StartLifetime.Max / Math.Max(Duration, ShortestLoop)) : 1), MostReserved));
    }

    protected override void OnEnabled()
    {
        if (PlayOnEnable)
            Play(withChildren: false);
    }

    protected override void OnDisabled()
    {
        IsPlaying = false;
        _particles.Clear();
    }

    protected override void OnLateFrame() =>
        Advance((IgnoreTimeScale ? Clock.UnscaledDelta : Clock.Delta) * SimulationSpeed);

    private void Advance(float seconds)
    {
        if (seconds <= 0)
            return;
        Age(seconds);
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
            // Born on the way here, not all where the object stands now.
            if (age < StartLifetime.Max)
                Begin(_next, age, Transform.ToWorld(Offset) - moved * (age < seconds ? age / seconds : 1));
            _next++;
        }
    }

    /// <summary>Seconds after the start at which that one comes, counted through all runs.</summary>
    private double DueAt(int number)
    {
        var count = Math.Max(1, Count);
        double run = number / count;
        var within = Burst ? 0 : (double)(number % count) / count;
        return StartDelay + run * Math.Max(Duration, Loop ? ShortestLoop : 0) + within * Duration;
    }

    private void Begin(int number, float age, Vector3 place)
    {
        var direction = Share(Direction, number) * MathF.PI / 180;
        var velocity = new Vector3(MathF.Cos(direction), MathF.Sin(direction), 0) * StartSpeed.At(_random.NextSingle());
        var off = Area == default ? default : InBall() * Area / 2;
        if (Space == SimulationSpace.World)
        {
            off = Vector3.TransformNormal(off, Transform.World);
            velocity = Vector3.TransformNormal(velocity, Transform.World);
        }
        else
        {
            place = Transform.ToLocal(place);
        }
        var particle = new Particle
        {
            Age = age,
            Life = Math.Max(0.001f, StartLifetime.At(_random.NextSingle())),
            Origin = place + off,
            Velocity = velocity,
            Size = StartSize.At(_random.NextSingle()),
            Rotation = Share(StartRotation, number),
            Spin = Spin.At(_random.NextSingle()),
        };
        StartSubSystems(atEnd: false, particle.Origin, age);
        if (age < particle.Life)
            _particles.Add(particle);
        else
            StartSubSystems(atEnd: true, PlaceOf(particle, particle.Life), age - particle.Life);
    }

    private void Age(float seconds)
    {
        _busy = true;
        var kept = 0;
        for (var i = 0; i < _particles.Count; i++)
        {
            var particle = _particles[i];
            particle.Age += seconds;
            if (particle.Age < particle.Life)
                _particles[kept++] = particle;
            else
                StartSubSystems(atEnd: true, PlaceOf(particle, particle.Life), particle.Age - particle.Life);
        }
        _particles.RemoveRange(kept, _particles.Count - kept);
        _busy = false;
    }

    private void StartSubSystems(bool atEnd, Vector3 place, float age)
    {
        foreach (var sub in SubSystems)
        {
            if (sub.AtEnd == atEnd)
                sub.System?.EmitAt(Space == SimulationSpace.World ? place : Transform.ToWorld(place), age);
        }
    }

    /// <summary>In the space it flies in.</summary>
    internal Vector3 PlaceOf(in Particle particle, float age)
    {
        var way = Drag == 0 ? age : (1 - MathF.Exp(-Drag * age)) / Drag;
        return particle.Origin + particle.Velocity * way + new Vector3(0, -Fall / 2 * age * age, 0);
    }

    internal Vector3 VelocityOf(in Particle particle, float age) =>
        particle.Velocity * MathF.Exp(-Drag * age) + new Vector3(0, -Fall * age, 0);

    private float Fall => Space == SimulationSpace.World ? Gravity * MathF.Abs(Transform.Scale.Y) : Gravity;

    private float Share(FloatRange range, int number) =>
        range.At(Count > 1 ? (number % Count + 0.5f) / Count : _random.NextSingle());

    private Vector3 InBall()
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

    private void ForChildren(Action<ParticleSystem> action)
    {
        foreach (var system in Owner.GetAllBelow<ParticleSystem>())
        {
            if (system != this)
                action(system);
        }
    }
}
