using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A rectangle in the space of a transform, outside of which nothing is visible. Areas can lie inside each other, in any number: then all
/// count. But of those with soft edges, or rotated against each other, only the innermost four do.
/// </summary>
public sealed class ClipArea(Transform space)
{
    internal const int Depth = 4;

    /// <summary>The number of the merged draw that used it last, and its slot there.</summary>
    internal int SlotDraw;
    internal int Slot;

    public Transform Space { get; } = space;
    public Rect Rect { get; set; }

    /// <summary>Over which distance the picture fades out inside the left and right edge (x), and the lower and upper edge (y).</summary>
    public Vector2 Softness { get; set; }

    public ClipArea? Outer { get; set; }

    /// <summary>
    /// Reduces the rectangle to what is inside the areas around it, as long as these have hard edges and aren't rotated against it.
    /// <paramref name="outer"/> is the first area around those. So a chain of plain areas costs no more than one.
    /// </summary>
    internal Rect Narrow(out ClipArea? outer)
    {
        var low = new Vector2(Rect.X, Rect.Y);
        var high = new Vector2(Rect.Right, Rect.Top);
        for (outer = Outer; Softness == default && outer is { Softness: { X: 0, Y: 0 } }; outer = outer.Outer)
        {
            if (!Matrix4x4.Invert(outer.Space.World, out var inverse))
                break;
            var toOuter = Space.World * inverse;
            var skew = Math.Abs(toOuter.M12) + Math.Abs(toOuter.M21) + Math.Abs(toOuter.M31) + Math.Abs(toOuter.M32);
            if (skew > 1e-4f * Math.Min(Math.Abs(toOuter.M11), Math.Abs(toOuter.M22)))
                break;
            var scale = new Vector2(toOuter.M11, toOuter.M22);
            var shift = new Vector2(toOuter.M41, toOuter.M42);
            var corner = (new Vector2(outer.Rect.X, outer.Rect.Y) - shift) / scale;
            var opposite = (new Vector2(outer.Rect.Right, outer.Rect.Top) - shift) / scale;
            low = Vector2.Max(low, Vector2.Min(corner, opposite));
            high = Vector2.Min(high, Vector2.Max(corner, opposite));
        }
        return new(low.X, low.Y, high.X - low.X, high.Y - low.Y);
    }

    /// <summary>
    /// Writes three vectors for the shader. The products of the first two with a position relative to the camera are between −1 and 1 inside
    /// the rectangle. The third contains the steepness of both fades and the number of the outer area.
    /// </summary>
    internal void Write(Span<Vector4> rows, Rect rect, Vector3 camera, int outer)
    {
        var half = new Vector2(rect.Width, rect.Height) / 2;
        if (half.X <= 0 || half.Y <= 0 || !Matrix4x4.Invert(Space.World, out var inverse))
        {
            // No position is inside.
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
