/*
 * Turns a fill amount into geometry that shows only that share of a picture. The public method
 * picks nothing, the whole rectangle, a strip cut equally from box and uv, or a sector. Sectors
 * are outlined in shares of the picture, in convex pieces that are then mapped to places and
 * texture coordinates. Angles belong to that unit square, so they can differ from those on a
 * widget that isn't square.
 */
using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets.Sprites;

/// <summary>Draws the filled part of a picture: a strip, or a sector around a point.</summary>
internal readonly struct SpriteFill(Rect box, Rect uv, Color32 paint)
{
    public void Add(Geometry geometry, FillDirection direction, float amount, bool inverted)
    {
        if (amount <= 0)
            return;
        if (amount >= 1)
        {
            geometry.Add(box, uv, paint);
            return;
        }
        // Inverted fills end at the far side: an amount of 0.3 starts at 0.7 and covers 0.7 to 1.
        var start = inverted ? 1 - amount : 0;
        switch (direction)
        {
            case FillDirection.Horizontal:
                geometry.Add(box with { X = box.X + start * box.Width, Width = amount * box.Width }, uv with { X = uv.X + start * uv.Width, Width = amount * uv.Width }, paint);
                break;
            case FillDirection.Vertical:
                geometry.Add(box with { Y = box.Y + start * box.Height, Height = amount * box.Height }, uv with { Y = uv.Y + start * uv.Height, Height = amount * uv.Height }, paint);
                break;
            // The angles are degrees, clockwise from up.
            case FillDirection.Radial90:
                AddSector(geometry, new(0, 0), start * 90, amount * 90);
                break;
            case FillDirection.Radial180:
                AddSector(geometry, new(0.5f, 0), start * 180 - 90, amount * 180);
                break;
            default:
                AddSector(geometry, new(0.5f, 0.5f), start * 360, amount * 360);
                break;
        }
    }

    /// <summary>
    /// Adds the part between two rays from a point of the picture, whose corners are (0, 0) lower left and (1, 1) upper right.
    /// </summary>
    private void AddSector(Geometry geometry, Vector2 middle, float from, float degrees)
    {
        // In pieces of up to 90 degrees, since the shapes must be convex.
        Span<Vector2> outline = stackalloc Vector2[8];
        Span<(float Angle, Vector2 Place)> between = stackalloc (float, Vector2)[4];
        for (var turned = 0f; turned < degrees; turned += 90)
        {
            var (first, last) = (from + turned, from + MathF.Min(degrees, turned + 90));
            var count = 0;
            outline[count++] = middle;
            outline[count++] = Edge(middle, first);
            // The corners of the picture between the two rays, by their angle.
            ReadOnlySpan<Vector2> corners = [new(1, 1), new(1, 0), new(0, 0), new(0, 1)];
            var cornerCount = 0;
            foreach (var corner in corners)
            {
                if (corner == middle)
                    continue;
                // The remainder keeps its sign, so negative results are raised by a turn: from the
                // centre, corner (0, 1) lies at -45, and with first at 270 that gives -315, then
                // 45.
                var angle = (AngleOf(corner - middle) - first) % 360;
                if (angle < 0)
                    angle += 360;
                // Corners on a ray are left out, since Edge already gives that point.
                if (angle > 0.001f && angle < last - first - 0.001f)
                    between[cornerCount++] = (angle, corner);
            }
            // The outline must follow the turn: from (0.5, 0) with first at -30, (1, 1) is found
            // first at 56.6, but (0, 1) lies at 3.4.
            between[..cornerCount].Sort(static (a, b) => a.Angle.CompareTo(b.Angle));
            foreach (var (_, corner) in between[..cornerCount])
                outline[count++] = corner;
            outline[count++] = Edge(middle, last);
            Add(geometry, outline[..count]);
        }
    }

    private void Add(Geometry geometry, ReadOnlySpan<Vector2> outline)
    {
        Span<Vector2> places = stackalloc Vector2[outline.Length];
        Span<Vector2> uvs = stackalloc Vector2[outline.Length];
        for (var i = 0; i < outline.Length; i++)
        {
            places[i] = new(box.X + outline[i].X * box.Width, box.Y + outline[i].Y * box.Height);
            uvs[i] = new(uv.X + outline[i].X * uv.Width, uv.Y + outline[i].Y * uv.Height);
        }
        geometry.Add(places, uvs, paint);
    }

    /// <summary>
    /// X goes first, which makes up 0 and right 90.
    /// </summary>
    private static float AngleOf(Vector2 direction) => MathF.Atan2(direction.X, direction.Y) * 180 / MathF.PI;

    /// <summary>Where a ray leaves the picture.</summary>
    private static Vector2 Edge(Vector2 middle, float degrees)
    {
        var (x, y) = MathF.SinCos(degrees * MathF.PI / 180);
        var right = x > 1e-6f ? (1 - middle.X) / x : x < -1e-6f ? -middle.X / x : float.MaxValue;
        // A tiny component counts as parallel to the side. At 90 degrees the computed cosine is
        // about -4e-8, which from (0, 0) would give distance 0 and leave the point on the middle.
        var up = y > 1e-6f ? (1 - middle.Y) / y : y < -1e-6f ? -middle.Y / y : float.MaxValue;
        return middle + new Vector2(x, y) * MathF.Min(right, up);
    }
}
