using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A rectangle, in the space of the transform it belongs to, outside of which nothing shows. It may lie inside another:
/// then both hold. Four deep at most; of a deeper chain the innermost four count.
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
    /// Three vectors: two whose product with a place relative to the camera is −1 … 1 inside the rectangle,
    /// then the steepness of both fades and the number of the outer area.
    /// </summary>
    internal void Write(Span<Vector4> rows, Vector3 camera, int outer)
    {
        var half = new Vector2(Rect.Width, Rect.Height) / 2;
        if (half.X <= 0 || half.Y <= 0 || !Matrix4x4.Invert(Space.World, out var inverse))
        {
            // Nothing is inside.
            rows[0] = rows[1] = new(0, 0, 0, 2);
            rows[2] = new(1, 1, outer, 0);
            return;
        }
        var middle = Vector3.Transform(camera, inverse);
        rows[0] = new Vector4(inverse.M11, inverse.M21, inverse.M31, middle.X - Rect.Centre.X) / half.X;
        rows[1] = new Vector4(inverse.M12, inverse.M22, inverse.M32, middle.Y - Rect.Centre.Y) / half.Y;
        var steep = half / Vector2.Max(Softness, half * 0.001f);
        rows[2] = new(steep.X, steep.Y, outer, 0);
    }
}
