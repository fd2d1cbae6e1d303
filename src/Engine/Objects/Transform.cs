using System.Numerics;

namespace Zvk.Engine.Objects;

public readonly record struct Pose(Vector3 Position, Quaternion Rotation, Vector3 Scale)
{
    public static Pose Origin => new(Vector3.Zero, Quaternion.Identity, Vector3.One);
}

/// <summary>
/// Where a scene object stands, relative to its parent. Left-handed, y up, z into the picture.
/// World values are worked out on first reading after a change.
/// </summary>
public sealed class Transform : EngineObject
{
    private Pose _local = Pose.Origin;
    private Matrix4x4 _world = Matrix4x4.Identity;
    private bool _stale = true;

    // The child that was read since the last move, and whether others were: else whole trees that nobody looks at would be walked with each move.
    private Transform? _reader;
    private bool _hasMoreReaders;
    private int _revision;

    // Nearly all have one or none: a list would be one more place in memory to look at, thousands of times a frame.
    private Component? _listener;
    private List<Component>? _others;

    internal Transform(SceneObject owner) => Owner = owner;

    public SceneObject Owner { get; }

    /// <summary>The layer of its object. It stands here since each sprite that moves reads it.</summary>
    internal int Layer { get; set; }

    public Transform? Parent
    {
        get;
        internal set
        {
            LeaveParent();
            field = value;
        }
    }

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

    /// <summary>Degrees in [0, 360): turned about z, then x, then y.</summary>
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

    /// <summary>The product of all scales above and here; exact only where nothing between is turned askew.</summary>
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

    /// <summary>The way from this object's own space to that of its parent.</summary>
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

    /// <summary>The world matrix without a copy, for what reads thousands a frame.</summary>
    internal ref readonly Matrix4x4 WorldRef
    {
        get
        {
            if (_stale)
                Update();
            return ref _world;
        }
    }

    /// <summary>Changes whenever <see cref="World"/> does: remember it to see whether something moved.</summary>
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

    /// <summary>A world point in this object's own space; the origin where a scale of zero has no way back.</summary>
    public Vector3 ToLocal(Vector3 point) => Matrix4x4.Invert(WorldRef, out var inverse) ? Vector3.Transform(point, inverse) : Vector3.Zero;

    internal void End()
    {
        IsDestroyed = true;
        LeaveParent();
    }

    /// <summary>Else it would be kept there after its own end.</summary>
    private void LeaveParent()
    {
        if (Parent?._reader == this)
            Parent._reader = null;
    }

    internal void TellMoves(Component listener)
    {
        if (_listener is null)
            _listener = listener;
        else
            (_others ??= []).Add(listener);
    }

    internal void ForgetMoves(Component listener)
    {
        if (_listener == listener)
            _listener = null;
        else
            _others?.Remove(listener);
    }

    internal void TellMoved()
    {
        _listener?.TellMoved();
        for (var i = 0; i < _others?.Count; i++)
            _others[i].TellMoved();
    }

    internal void Invalidate()
    {
        if (_stale)
            return;
        _stale = true;
        TellMoved();
        var reader = _reader;
        _reader = null;
        if (!_hasMoreReaders)
        {
            reader?.Invalidate();
            return;
        }
        _hasMoreReaders = false;
        foreach (var child in Owner.ChildList)
            child.Transform.Invalidate();
    }

    private Quaternion ToLocal(Quaternion turn) => Mirror(Quaternion.Conjugate(_local.Rotation) * (Parent?.ToLocal(turn) ?? turn));

    /// <summary>How a turn below this object looks from above it: in a mirror things turn the other way.</summary>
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
        {
            _world *= parent.WorldRef;
            parent._reader ??= this;
            parent._hasMoreReaders |= parent._reader != this;
        }
        _stale = false;
        _revision++;
    }

    private static float Ratio(float wanted, float above) => above == 0 ? wanted : wanted / above;
}
