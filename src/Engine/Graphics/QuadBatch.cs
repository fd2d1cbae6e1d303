using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Ready quads with one texture. A renderer keeps as many batches as it has textures or clip areas, refills one only
/// when its content changes, and hands all of them to the draw list in every frame:
/// <code>
/// protected override void Draw(DrawList list)
/// {
///     foreach (var batch in _batches)
///         list.Add(this, batch);
/// }
/// </code>
/// Corners stand in the renderer's own space, so an object that moves, turns or fades in scale needs no refill.
/// Neighbours in the draw order merge into one draw, also across renderers, whatever their textures (up to eight) and
/// clip areas are; another shader between them is what separates them.
/// </summary>
public sealed class QuadBatch
{
    internal QuadVertex[] Vertices = [];

    private int _count;
    private Vector3 _low;
    private Vector3 _high;
    private bool _hasModes;
    private bool _measured;

    /// <summary>Null shows the material's main texture.</summary>
    public Texture? Texture { get; set; }

    /// <summary>Null takes the renderer's.</summary>
    public Material? Material { get; set; }

    /// <summary>Null takes the material's. The lower is drawn first within one sorting order.</summary>
    public int? RenderQueue { get; set; }

    /// <summary>What lies outside of it is not drawn.</summary>
    public ClipArea? Clip { get; set; }

    /// <summary>The corners are places in the world, not in the renderer's space.</summary>
    public bool InWorld { get; set; }

    public int QuadCount => _count / 4;

    /// <summary>The corners as they stand, four to a quad.</summary>
    public ReadOnlySpan<QuadVertex> Corners => Vertices.AsSpan(0, _count);

    public void Clear()
    {
        _count = 0;
        _measured = false;
    }

    /// <summary>Room for that many more quads: fill all four corners of each at once.</summary>
    public Span<QuadVertex> Add(int quads = 1)
    {
        var needed = _count + quads * 4;
        if (needed > Vertices.Length)
            Array.Resize(ref Vertices, Math.Max(needed, Math.Max(16, Vertices.Length * 2)));
        var added = Vertices.AsSpan(_count, quads * 4);
        _count = needed;
        _measured = false;
        return added;
    }

    /// <summary>Room for some quads in the place of others; those behind them move along. Fill all corners of it at once.</summary>
    public Span<QuadVertex> Replace(int first, int old, int quads)
    {
        var end = (first + old) * 4;
        var behind = _count - end;
        if (quads > old)
            Add(quads - old);
        Vertices.AsSpan(end, behind).CopyTo(Vertices.AsSpan((first + quads) * 4));
        _count = (first + quads) * 4 + behind;
        _measured = false;
        return Vertices.AsSpan(first * 4, quads * 4);
    }

    /// <summary>An upright rectangle at z 0.</summary>
    public void Add(Rect place, Rect uv, Color32 color, PaintMode mode = PaintMode.Normal, float parameter = 0)
    {
        var corners = Add();
        corners[0] = new(new(place.X, place.Y, 0), new(uv.X, uv.Y), color, mode, parameter);
        corners[1] = new(new(place.X, place.Top, 0), new(uv.X, uv.Top), color, mode, parameter);
        corners[2] = new(new(place.Right, place.Top, 0), new(uv.Right, uv.Top), color, mode, parameter);
        corners[3] = new(new(place.Right, place.Y, 0), new(uv.Right, uv.Y), color, mode, parameter);
    }

    /// <summary>Around all corners; corners changed in place after the first frame must stay inside.</summary>
    internal Bounds Bounds
    {
        get
        {
            Measure();
            return Bounds.Between(_low, _high);
        }
    }

    /// <summary>Whether any corner has another paint mode than the normal one, or a number for its shader.</summary>
    internal bool HasModes
    {
        get
        {
            Measure();
            return _hasModes;
        }
    }

    private void Measure()
    {
        if (_measured)
            return;
        _measured = true;
        _low = new(float.MaxValue);
        _high = new(float.MinValue);
        var hasModes = false;
        foreach (ref readonly var corner in Corners)
        {
            _low = Vector3.Min(_low, corner.Position);
            _high = Vector3.Max(_high, corner.Position);
            hasModes |= (BitConverter.HalfToInt16Bits(corner.Mode) | BitConverter.HalfToInt16Bits(corner.Parameter)) != 0;
        }
        _hasModes = hasModes;
    }
}
