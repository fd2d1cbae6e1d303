using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>
/// A box in its object's space. It stands square to the axes after any quarter turn; turned otherwise, only rays see it
/// as it is, and everything else meets the upright box around it.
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

    /// <summary>Touches, but stops nobody.</summary>
    public bool IsTrigger { get; set; }

    internal Bounds Local => new(_centre, Vector3.Abs(_size) / 2);

    public override Bounds Bounds => Local.Transform(Transform.World);

    internal override bool IsSolid => !IsTrigger;

    internal override Bounds Measure()
    {
        var world = Transform.World;
        IsTurned = !IsSquare(world.X) || !IsSquare(world.Y) || !IsSquare(world.Z);
        return Local.Transform(world);
    }

    /// <summary>An edge along one axis of the world.</summary>
    private static bool IsSquare(Vector4 edge)
    {
        var length = Vector4.Abs(edge);
        var sum = length.X + length.Y + length.Z;
        return sum - Math.Max(length.X, Math.Max(length.Y, length.Z)) <= sum * 0.001f;
    }
}
