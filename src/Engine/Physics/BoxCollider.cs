using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>
/// A box in its object's space. If the object is rotated by anything but quarter turns, only rays hit the box itself: for contacts and
/// movers its axis-aligned bounds count.
/// </summary>
public sealed class BoxCollider : Collider
{
    private Vector3 _centre;
    private Vector3 _size = Vector3.One;

    public Vector3 Centre
    {
        get => _centre;
        set
        {
            _centre = value;
            MarkChanged();
        }
    }

    public Vector3 Size
    {
        get => _size;
        set
        {
            _size = value;
            MarkChanged();
        }
    }

    /// <summary>A trigger reports contacts, but stops nothing.</summary>
    public bool IsTrigger { get; set; }

    internal Bounds Local => new(_centre, Vector3.Abs(_size) / 2);

    public override Bounds Bounds => Local.Transform(Transform.World);

    internal override bool IsSolid => !IsTrigger;

    internal override Bounds Measure()
    {
        var world = Transform.World;
        IsTurned = !IsAxisAligned(world.X) || !IsAxisAligned(world.Y) || !IsAxisAligned(world.Z);
        return Local.Transform(world);
    }

    /// <summary>Whether an edge of the box runs along one axis of the world.</summary>
    private static bool IsAxisAligned(Vector4 edge)
    {
        var length = Vector4.Abs(edge);
        var sum = length.X + length.Y + length.Z;
        return sum - Math.Max(length.X, Math.Max(length.Y, length.Z)) <= sum * 0.001f;
    }
}
