using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A rectangle, in the space of the transform it belongs to, outside of which nothing shows. It may lie inside another:
/// then both hold. Any number may, but of those with soft edges or turned against each other the innermost four count.
/// </summary>
public sealed class ClipArea(Transform space)
{
    internal const int Depth = 4;

    /// <summary>Place within the merged draw that used it last.</summary>
    internal int SlotStamp;
    internal int Slot;

    public Transform Space { get; } = space;
    public Rect Rect { get; set; }

    /// <summary>How far inside the left and right edge (x), the lower and upper edge (y) the picture fades out.</summary>
    public Vector2 Softness { get; set; }

    public ClipArea? Outer { get; set; }

    /// <summary>
    /// What is left of the rectangle inside the hard-edged areas around it that lie straight in its space, and the first
    /// area around those: so a chain of plain ones costs no more than one.
    /// </summary>
    internal Rect Narrow(out ClipArea? outer)
    {
        var low = new Vector2(Rect.X, Rect.Y);
        var high = new Vector2(Rect.Right, Rect.Top);
        for (outer = Outer; Softness == default && outer is { Softness: { X: 0, Y: 0 } }; outer = outer.Outer)
        {
            if (!Matrix4x4.Invert(outer.Space.World, out var inverse))
                break;
            var way = Space.World * inverse;
            var aslant = Math.Abs(way.M12) + Math.Abs(way.M21) + Math.Abs(way.M31) + Math.Abs(way.M32);
            if (aslant > 1e-4f * Math.Min(Math.Abs(way.M11), Math.Abs(way.M22)))
                break;
            var scale = new Vector2(way.M11, way.M22);
            var shift = new Vector2(way.M41, way.M42);
            var one = (new Vector2(outer.Rect.X, outer.Rect.Y) - shift) / scale;
            var other = (new Vector2(outer.Rect.Right, outer.Rect.Top) - shift) / scale;
            low = Vector2.Max(low, Vector2.Min(one, other));
            high = Vector2.Min(high, Vector2.Max(one, other));
        }
        return new(low.X, low.Y, high.X - low.X, high.Y - low.Y);
    }

    /// <summary>
    /// Three vectors: two whose product with a place relative to the camera is −1 … 1 inside the rectangle,
    /// then the steepness of both fades and the number of the outer area.
    /// </summary>
    internal void Write(Span<Vector4> rows, Rect rect, Vector3 camera, int outer)
    {
        var half = new Vector2(rect.Width, rect.Height) / 2;
        if (half.X <= 0 || half.Y <= 0 || !Matrix4x4.Invert(Space.World, out var inverse))
        {
            // Nothing is inside.
            rows[0] = rows[1] = new(0, 0, 0, 2);
            rows[2] = new(1, 1, outer, 0);
            return;
        }
        var middle = Vector3.Transform(camera, inverse);
        rows[0] = new Vector4(inverse.M11, inverse.M21, inverse.M31, middle.X - rect.Centre.X) / half.X;
        rows[1] = new Vector4(inverse.M12, inverse.M22, inverse.M32, middle.Y - rect.Centre.Y) / half.Y;
        var steep = half / Vector2.Max(Softness, half * 0.001f);
        rows[2] = new(steep.X, steep.Y, outer, 0);
    }
}
