using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>
/// The quads of one widget in its local space. Their colours leave out the widget's alpha: the panel multiplies it in, so that fading needs
/// no new geometry.
/// </summary>
public sealed class Geometry
{
    internal struct Corner
    {
        public Vector2 Position;
        public Vector2 Uv;
        public Color32 Color;
    }

    private Corner[] _corners = [];

    /// <summary>The texture of all quads; <see cref="Texture.White"/> for plain colours. Without one the widget isn't drawn.</summary>
    public Texture? Texture { get; set; }

    internal int QuadCount { get; private set; }
    internal ReadOnlySpan<Corner> Corners => _corners.AsSpan(0, QuadCount * 4);

    public void Clear()
    {
        Texture = null;
        QuadCount = 0;
    }

    /// <summary>The texture coordinates of a part of the texture, given in pixels.</summary>
    internal Rect UvOf(Rect pixels) => new(pixels.X / Texture!.Width, pixels.Y / Texture.Height, pixels.Width / Texture.Width, pixels.Height / Texture.Height);

    /// <summary>Adds a rectangle.</summary>
    public void Add(Rect box, Rect uv, Color32 color) => Add(box, uv, color, color);

    /// <summary>Adds a rectangle with a vertical gradient.</summary>
    public void Add(Rect box, Rect uv, Color32 top, Color32 bottom)
    {
        var corners = AddQuad();
        Set(ref corners[0], new(box.X, box.Y), new(uv.X, uv.Y), bottom);
        Set(ref corners[1], new(box.X, box.Top), new(uv.X, uv.Top), top);
        Set(ref corners[2], new(box.Right, box.Top), new(uv.Right, uv.Top), top);
        Set(ref corners[3], new(box.Right, box.Y), new(uv.Right, uv.Y), bottom);
    }

    /// <summary>Adds a convex polygon, its corners in order.</summary>
    public void Add(ReadOnlySpan<Vector2> positions, ReadOnlySpan<Vector2> uvs, Color32 color)
    {
        for (var i = 1; i + 1 < positions.Length; i += 2)
        {
            var last = Math.Min(i + 2, positions.Length - 1);
            var corners = AddQuad();
            Set(ref corners[0], positions[0], uvs[0], color);
            Set(ref corners[1], positions[i], uvs[i], color);
            Set(ref corners[2], positions[i + 1], uvs[i + 1], color);
            Set(ref corners[3], positions[last], uvs[last], color);
        }
    }

    private static void Set(ref Corner corner, Vector2 position, Vector2 uv, Color32 color)
    {
        corner.Position = position;
        corner.Uv = uv;
        corner.Color = color;
    }

    private Span<Corner> AddQuad()
    {
        var first = QuadCount++ * 4;
        if (first == _corners.Length)
            Array.Resize(ref _corners, Math.Max(4, first * 2));
        return _corners.AsSpan(first, 4);
    }
}
