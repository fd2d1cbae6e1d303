using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>
/// The shape of one widget in its own space. Colours leave out the widget's alpha: the panel multiplies it in, so that
/// fading needs no new shape.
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

    /// <summary>What the shape shows; without one the widget is not drawn.</summary>
    public Texture? Texture { get; set; }

    internal int QuadCount { get; private set; }
    internal ReadOnlySpan<Corner> Corners => _corners.AsSpan(0, QuadCount * 4);

    public void Clear()
    {
        Texture = null;
        QuadCount = 0;
    }

    /// <summary>Where a part of the texture, given in pixels, lies on it.</summary>
    internal Rect UvOf(Rect pixels) => new(pixels.X / Texture!.Width, pixels.Y / Texture.Height, pixels.Width / Texture.Width, pixels.Height / Texture.Height);

    /// <summary>An upright rectangle.</summary>
    public void Add(Rect place, Rect uv, Color32 color) => Add(place, uv, color, color);

    /// <summary>Adds a quad that changes its colour from the upper to the lower edge.</summary>
    public void Add(Rect place, Rect uv, Color32 top, Color32 bottom)
    {
        var corners = AddQuad();
        Set(ref corners[0], new(place.X, place.Y), new(uv.X, uv.Y), bottom);
        Set(ref corners[1], new(place.X, place.Top), new(uv.X, uv.Top), top);
        Set(ref corners[2], new(place.Right, place.Top), new(uv.Right, uv.Top), top);
        Set(ref corners[3], new(place.Right, place.Y), new(uv.Right, uv.Y), bottom);
    }

    /// <summary>Any flat shape without dents, its corners in turn.</summary>
    public void Add(ReadOnlySpan<Vector2> places, ReadOnlySpan<Vector2> uvs, Color32 color)
    {
        for (var i = 1; i + 1 < places.Length; i += 2)
        {
            var last = Math.Min(i + 2, places.Length - 1);
            var corners = AddQuad();
            Set(ref corners[0], places[0], uvs[0], color);
            Set(ref corners[1], places[i], uvs[i], color);
            Set(ref corners[2], places[i + 1], uvs[i + 1], color);
            Set(ref corners[3], places[last], uvs[last], color);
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
