using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>The sides at which the last move was stopped.</summary>
[Flags]
public enum CollisionFlags
{
    None = 0,
    Sides = 1,
    Above = 2,
    Below = 4,
}

/// <summary>
/// Moves an upright body through the solid boxes of the scene: it stops at floors and ceilings and slides along walls.
/// There is no gravity, and there are no steps or slopes. It pushes nothing, and has no position of its own: setting the transform
/// teleports it.
/// </summary>
public sealed class CapsuleMover : Collider
{
    /// <summary>The gap that stays between the body and what stops it. A body at rest stands exactly this high above its floor.</summary>
    public const float Skin = 0.02f;

    private const float Endless = 1e9f;

    private static readonly List<Collider> _near = [];
    private static readonly List<MinMaxBox> _walls = [];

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

    /// <summary>The body's whole height; never less than twice the radius.</summary>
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

    /// <summary>Whether the last move ended on a floor. Moving level or upward resets it, a teleport doesn't.</summary>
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

    /// <summary>Moves as far as possible, one axis after the other: up first, down last. Does nothing while inactive.</summary>
    public CollisionFlags Move(Vector3 displacement)
    {
        Flags = CollisionFlags.None;
        if (!IsActive)
            return Flags;

        var box = Space.BoxOf(this);
        var (min, max) = (box.Min, box.Max);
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

    /// <summary>Collects what may stop a body on its way through the given box.</summary>
    private void FindWalls(Vector3 min, Vector3 max)
    {
        _walls.Clear();
        Space.Find(new(min - new Vector3(Skin), max + new Vector3(Skin)), LayerPairs.MaskOf(Owner.Layer), _near);
        foreach (var collider in _near)
        {
            if (!collider.IsSolid || collider.Owner == Owner)
                continue;
            Space.WarnOfTurn(collider);
            _walls.Add(Space.BoxOf(collider));
        }
    }

    /// <summary>How far the body gets along one axis. A box that it already overlaps by more than the skin doesn't stop it.</summary>
    private static Vector3 Reach(Vector3 axis, float wanted, Vector3 min, Vector3 max)
    {
        var reach = MathF.Abs(wanted);
        if (reach == 0 || _walls.Count == 0)
            return axis * wanted;
        // The body is made narrower by the skin, so that it isn't stopped where two floors meet.
        var margin = new Vector3(Skin) - axis * Endless;
        var body = new MinMaxBox(min + margin, max - margin);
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
