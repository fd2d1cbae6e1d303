using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>
/// Widgets of a panel that are drawn with one draw call. An effect that takes over its render queue is drawn right above it.
/// </summary>
public sealed class Batch
{
    // When more widgets than this change their number of quads in a frame, rewriting the whole batch is cheaper than moving the quads
    // behind each.
    private const int MostResizes = 4;

    internal readonly QuadBatch Quads = new() { InWorld = true };
    internal readonly List<Widget> Widgets = [];
    private int _resizes;

    public int renderQueue => Quads.RenderQueue ?? 0;
    public Texture? texture => Quads.Texture;

    internal void Begin(Texture? texture, Material? material, int queue)
    {
        Widgets.Clear();
        Quads.Texture = texture;
        Quads.Material = material;
        Quads.RenderQueue = queue;
    }

    internal void Add(Widget widget)
    {
        widget.Drawer = this;
        Widgets.Add(widget);
    }

    /// <summary>Writes the vertices of all widgets.</summary>
    internal void WriteAll()
    {
        _resizes = 0;
        Quads.Clear();
        foreach (var widget in Widgets)
        {
            widget.FirstQuad = Quads.QuadCount;
            widget.QuadCount = widget.Shape.QuadCount;
            if (widget.QuadCount > 0)
                Write(widget, Quads.Add(widget.QuadCount), moving: false);
        }
    }

    /// <summary>
    /// Writes the vertices of a changed widget. False when too many widgets have changed their number of quads in this frame: then the
    /// whole batch must be written.
    /// </summary>
    internal bool TryWrite(Widget widget, bool moving)
    {
        var count = widget.Shape.QuadCount;
        var added = count - widget.QuadCount;
        if (added != 0 && ++_resizes > MostResizes)
            return false;
        var corners = Quads.Replace(widget.FirstQuad, widget.QuadCount, count);
        widget.QuadCount = count;
        Write(widget, corners, moving);
        if (added == 0)
            return true;
        for (var i = Widgets.Count - 1; Widgets[i] != widget; i--)
            Widgets[i].FirstQuad += added;
        return true;
    }

    internal void EndFrame() => _resizes = 0;

    private static void Write(Widget widget, Span<QuadVertex> corners, bool moving)
    {
        var world = widget.Transform.World;
        var alpha = widget.DrawnAlpha;
        // A moving text isn't aligned to pixels: it would tremble against its background.
        var origin = widget.KeepsToPixels && !moving && world.M12 == 0 && world.M21 == 0 ? WidgetRoot.ToPixel(world.Translation) : world.Translation;
        // The quads of an invisible widget shrink to a point, which costs the graphics card nothing.
        var right = alpha > 0 ? new Vector3(world.M11, world.M12, world.M13) : default;
        var up = alpha > 0 ? new Vector3(world.M21, world.M22, world.M23) : default;
        var opacity = (int)(Math.Clamp(alpha, 0, 1) * 255 + 0.5f);
        var vertex = new QuadVertex(default, default, default, widget.PaintMode, widget.additionalParam);
        var shape = widget.Shape.Corners;
        for (var i = 0; i < shape.Length; i++)
        {
            ref readonly var corner = ref shape[i];
            vertex.Position = origin + corner.Position.X * right + corner.Position.Y * up;
            vertex.Uv = corner.Uv;
            vertex.Color = corner.Color with { A = (byte)((corner.Color.A * opacity + 127) / 255) };
            corners[i] = vertex;
        }
    }
}
