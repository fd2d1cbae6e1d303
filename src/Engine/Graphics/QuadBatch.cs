using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Quads with one texture, ready to draw. A renderer keeps as many batches as it has textures or clip areas, refills one only
/// when its content changes, and hands all of them to the draw list in every frame:
/// <code>
/// protected override void Draw(DrawList list)
/// {
///     foreach (var batch in _batches)
///         list.Add(this, batch);
/// }
/// </code>
/// Vertices are in the renderer's own space, so the batch needn't be refilled when the object moves, rotates or changes its scale.
/// Batches that follow each other in the draw order are merged into one draw call, also those of different renderers, whatever their
/// textures (up to eight) and clip areas. Only a different shader between them prevents it.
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

    /// <summary>Null for the renderer's material.</summary>
    public Material? Material { get; set; }

    /// <summary>Null for the material's. Within one sorting order, lower queues are drawn first.</summary>
    public int? RenderQueue { get; set; }

    /// <summary>Nothing outside of this area is drawn.</summary>
    public ClipArea? Clip { get; set; }

    /// <summary>Whether the vertices are in world space, not in the renderer's.</summary>
    public bool InWorld { get; set; }

    public int QuadCount => _count / 4;

    /// <summary>The vertices, four for each quad.</summary>
    public ReadOnlySpan<QuadVertex> Corners => Vertices.AsSpan(0, _count);

    public void Clear()
    {
        _count = 0;
        _measured = false;
    }

    /// <summary>Adds quads, and returns their vertices. All four of each must be set before the next call.</summary>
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

    /// <summary>Replaces some quads by new ones, and returns the vertices of these, which must all be set. Later quads move along.</summary>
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

    /// <summary>Adds an axis-aligned rectangle at z 0.</summary>
    public void Add(Rect area, Rect uv, Color32 color, PaintMode mode = PaintMode.Normal, float parameter = 0)
    {
        var corners = Add();
        corners[0] = new(new(area.X, area.Y, 0), new(uv.X, uv.Y), color, mode, parameter);
        corners[1] = new(new(area.X, area.Top, 0), new(uv.X, uv.Top), color, mode, parameter);
        corners[2] = new(new(area.Right, area.Top, 0), new(uv.Right, uv.Top), color, mode, parameter);
        corners[3] = new(new(area.Right, area.Y, 0), new(uv.Right, uv.Y), color, mode, parameter);
    }

    /// <summary>The box around all vertices. Vertices that are changed after the first frame must stay inside.</summary>
    internal Bounds Bounds
    {
        get
        {
            Measure();
            return Bounds.Between(_low, _high);
        }
    }

    /// <summary>Whether any vertex has another paint mode than the normal one, or a parameter.</summary>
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
