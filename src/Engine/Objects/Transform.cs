using System.Numerics;

namespace Zvk.Engine.Objects;

public readonly record struct Pose(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    public static Pose Origin => new(Vector3.Zero, Quaternion.Identity, Vector3.One);
}

/// <summary>
/// A scene object's position, rotation and scale, relative to its parent. Left-handed, y up, z into the picture.
/// World values are calculated when they are first read after a change.
/// </summary>
public sealed class Transform : EngineObject
{
    private Pose _local = Pose.Origin;
    private Matrix4x4 _world = Matrix4x4.Identity;
    private bool _stale = true;
    private int _revision;
    private List<Component>? _listeners;

    internal Transform(SceneObject owner) => Owner = owner;

    public SceneObject Owner { get; }

    /// <summary>The layer of the scene object. It is stored here because each sprite that moves reads it.</summary>
    internal int Layer { get; set; }

    public Transform? Parent { get; internal set; }

    public override string Name
    {
        get => Owner.Name;
        set => Owner.Name = value;
    }

    public Vector3 LocalPosition
    {
        get => _local.Position;
        set => Set(_local with { Position = value });
    }

    public Quaternion LocalRotation
    {
        get => _local.Rotation;
        set => Set(_local with { Rotation = value });
    }

    public Vector3 LocalScale
    {
        get => _local.Scale;
        set => Set(_local with { Scale = value });
    }

    /// <summary>Euler angles in degrees, 0 to below 360, applied about z, then x, then y.</summary>
    public Vector3 LocalEuler
    {
        get => Angles.ToEuler(_local.Rotation);
        set => LocalRotation = Angles.FromEuler(value);
    }

    public Pose LocalPose
    {
        get => _local;
        set => Set(value);
    }

    public Vector3 Position
    {
        get => WorldRef.Translation;
        set => LocalPosition = Parent is { } parent ? parent.ToLocal(value) : value;
    }

    public Quaternion Rotation
    {
        get
        {
            var turn = _local.Rotation;
            for (var above = Parent; above is not null; above = above.Parent)
                turn = above._local.Rotation * above.Mirror(turn);
            return turn;
        }
        set => LocalRotation = Parent is { } parent ? Quaternion.Normalize(parent.ToLocal(value)) : value;
    }

    public Vector3 Euler
    {
        get => Angles.ToEuler(Rotation);
        set => Rotation = Angles.FromEuler(value);
    }

    /// <summary>This scale times those of all objects above. Only approximate where something is rotated below an uneven scale.</summary>
    public Vector3 Scale => Parent is { } parent ? parent.Scale * _local.Scale : _local.Scale;

    public Pose WorldPose
    {
        get => new(Position, Rotation, Scale);
        set
        {
            var above = Parent?.Scale ?? Vector3.One;
            Position = value.Position;
            Rotation = value.Rotation;
            LocalScale = new(Ratio(value.Scale.X, above.X), Ratio(value.Scale.Y, above.Y), Ratio(value.Scale.Z, above.Z));
        }
    }

    /// <summary>The matrix from this object's space to that of its parent.</summary>
    public Matrix4x4 Local
    {
        get
        {
            var local = Matrix4x4.CreateFromQuaternion(_local.Rotation);
            local.X *= _local.Scale.X;
            local.Y *= _local.Scale.Y;
            local.Z *= _local.Scale.Z;
            local.Translation = _local.Position;
            return local;
        }
    }

    public Matrix4x4 World
    {
        get
        {
            if (_stale)
                Update();
            return _world;
        }
    }

    /// <summary>The world matrix by reference, for code that reads thousands of them a frame.</summary>
    internal ref readonly Matrix4x4 WorldRef
    {
        get
        {
            if (_stale)
                Update();
            return ref _world;
        }
    }

    /// <summary>Changes whenever <see cref="World"/> does: keep it and compare to find out whether the object has moved.</summary>
    public int Revision
    {
        get
        {
            if (_stale)
                Update();
            return _revision;
        }
    }

    public Vector3 Right => Vector3.Transform(Vector3.UnitX, Rotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, Rotation);
    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, WorldRef);

    /// <summary>Converts a point from world space to this object's space; to zero when a scale of 0 makes that impossible.</summary>
    public Vector3 ToLocal(Vector3 point) => Matrix4x4.Invert(WorldRef, out var inverse) ? Vector3.Transform(point, inverse) : Vector3.Zero;

    internal void EndDestruction() => IsDestroyed = true;

    internal void AddMoveListener(Component listener) => (_listeners ??= []).Add(listener);

    internal void RemoveMoveListener(Component listener) => _listeners?.Remove(listener);

    internal void TellMoved()
    {
        for (var i = 0; i < _listeners?.Count; i++)
            _listeners[i].TellMoved();
    }

    internal void Invalidate()
    {
        if (_stale)
            return;
        _stale = true;
        TellMoved();
        foreach (var child in Owner.ChildList)
            child.Transform.Invalidate();
    }

    private Quaternion ToLocal(Quaternion turn) => Mirror(Quaternion.Conjugate(_local.Rotation) * (Parent?.ToLocal(turn) ?? turn));

    /// <summary>Converts a rotation from below this object's scale to above it, or back: a negative scale mirrors it.</summary>
    private Quaternion Mirror(Quaternion turn)
    {
        var (x, y, z) = (_local.Scale.X < 0, _local.Scale.Y < 0, _local.Scale.Z < 0);
        return new(y == z ? turn.X : -turn.X, x == z ? turn.Y : -turn.Y, x == y ? turn.Z : -turn.Z, turn.W);
    }

    private void Set(Pose pose)
    {
        if (pose == _local)
            return;
        _local = pose;
        Invalidate();
    }

    private void Update()
    {
        _world = Local;
        if (Parent is { } parent)
            _world *= parent.WorldRef;
        _stale = false;
        _revision++;
    }

    private static float Ratio(float wanted, float above) => above == 0 ? wanted : wanted / above;
}
