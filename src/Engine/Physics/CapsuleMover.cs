using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>Where the last move was stopped.</summary>
[Flags]
public enum CollisionFlags
{
    None = 0,
    Sides = 1,
    Above = 2,
    Below = 4,
}

/// <summary>
/// Walks an upright body through the solid boxes of the scene: it stops at floors and ceilings and slides along walls.
/// It knows no gravity, steps or slopes, pushes nobody, and keeps no position of its own: whoever sets the transform
/// teleports it.
/// </summary>
public sealed class CapsuleMover : Collider
{
    /// <summary>The gap that stays between the body and what stops it. A body at rest stands exactly this high above its floor.</summary>
    public const float Skin = 0.02f;

    private const float Endless = 1e9f;

    private static readonly List<Collider> _near = [];
    private static readonly List<Ends> _walls = [];

    private Vector3 _centre;
    private float _height = 2;
    private float _radius = 0.5f;

    public Vector3 Centre
    {
        get => _centre;
        set
        {
            _centre = value;
            MarkChanged();
        }
    }

    /// <summary>From sole to crown; never less than twice the radius.</summary>
    public float Height
    {
        get => _height;
        set
        {
            _height = value;
            MarkChanged();
        }
    }

    public float Radius
    {
        get => _radius;
        set
        {
            _radius = value;
            MarkChanged();
        }
    }

    public CollisionFlags Flags { get; private set; }

    /// <summary>The last move pressed on a floor. A level move or one upward ends it; a teleport does not.</summary>
    public bool IsGrounded => (Flags & CollisionFlags.Below) != 0;

    public override Bounds Bounds
    {
        get
        {
            var scale = Vector3.Abs(Transform.Scale);
            var radius = _radius * Math.Max(scale.X, scale.Z);
            return new(Transform.ToWorld(_centre), new(radius, Math.Max(radius, _height * scale.Y / 2), radius));
        }
    }

    /// <summary>Goes as far as it can, axis by axis: up first, down last. An inactive one stays where it is.</summary>
    public CollisionFlags Move(Vector3 displacement)
    {
        Flags = CollisionFlags.None;
        if (!IsActive)
            return Flags;

        var ends = Space.EndsOf(this);
        var (min, max) = (ends.Min, ends.Max);
        FindWalls(min + Vector3.Min(displacement, Vector3.Zero), max + Vector3.Max(displacement, Vector3.Zero));

        var moved = Vector3.Zero;
        if (displacement.Y > 0)
            moved += Reach(Vector3.UnitY, displacement.Y, min, max);
        moved += Reach(Vector3.UnitX, displacement.X, min + moved, max + moved);
        moved += Reach(Vector3.UnitZ, displacement.Z, min + moved, max + moved);
        if (displacement.Y < 0)
            moved += Reach(Vector3.UnitY, displacement.Y, min + moved, max + moved);
        Transform.Position += moved;

        if (moved.X != displacement.X || moved.Z != displacement.Z)
            Flags |= CollisionFlags.Sides;
        if (moved.Y != displacement.Y)
            Flags |= displacement.Y > 0 ? CollisionFlags.Above : CollisionFlags.Below;
        return Flags;
    }

    /// <summary>What may stop a body on its way through the given box.</summary>
    private void FindWalls(Vector3 min, Vector3 max)
    {
        _walls.Clear();
        Space.Find(new(min - new Vector3(Skin), max + new Vector3(Skin)), LayerPairs.MaskOf(Owner.Layer), _near);
        foreach (var collider in _near)
        {
            if (!collider.IsSolid || collider.Owner == Owner)
                continue;
            Space.WarnOfTurn(collider);
            _walls.Add(Space.EndsOf(collider));
        }
    }

    /// <summary>How far the body gets along one axis. What it already stands in more than skin-deep doesn't hold it.</summary>
    private static Vector3 Reach(Vector3 axis, float wanted, Vector3 min, Vector3 max)
    {
        var reach = MathF.Abs(wanted);
        if (reach == 0 || _walls.Count == 0)
            return axis * wanted;
        // Edges within the skin don't count: a body glides over the seam of two floors.
        var margin = new Vector3(Skin) - axis * Endless;
        var body = new Ends(min + margin, max - margin);
        foreach (var wall in _walls)
        {
            if (!wall.Overlaps(body))
                continue;
            var gap = Vector3.Dot(wanted > 0 ? wall.Min - max : min - wall.Max, axis);
            if (gap >= -Skin)
                reach = Math.Min(reach, gap - Skin);
        }
        return axis * (wanted > 0 ? reach : -reach);
    }
}
