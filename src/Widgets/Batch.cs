using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>Widgets of a panel that are drawn in one go. Effects take its render queue to lie right above it.</summary>
public sealed class Batch
{
    // Above that many shapes of another length it is cheaper to write all of them anew.
    private const int MostMoves = 4;

    internal readonly QuadBatch Quads = new() { InWorld = true };
    internal readonly List<Widget> Widgets = [];
    private int _moves;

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

    /// <summary>Writes the corners of all its widgets.</summary>
    internal void WriteAll()
    {
        _moves = 0;
        Quads.Clear();
        foreach (var widget in Widgets)
        {
            widget.FirstQuad = Quads.QuadCount;
            widget.QuadCount = widget.Shape.QuadCount;
            if (widget.QuadCount > 0)
                Write(widget, Quads.Add(widget.QuadCount), moving: false);
        }
    }

    /// <summary>Writes those of one that has changed; false when there were too many of them in this frame.</summary>
    internal bool TryWrite(Widget widget, bool moving)
    {
        var count = widget.Shape.QuadCount;
        var moved = count - widget.QuadCount;
        if (moved != 0 && ++_moves > MostMoves)
            return false;
        var corners = Quads.Replace(widget.FirstQuad, widget.QuadCount, count);
        widget.QuadCount = count;
        Write(widget, corners, moving);
        if (moved == 0)
            return true;
        for (var i = Widgets.Count - 1; Widgets[i] != widget; i--)
            Widgets[i].FirstQuad += moved;
        return true;
    }

    internal void EndFrame() => _moves = 0;

    private static void Write(Widget widget, Span<QuadVertex> corners, bool moving)
    {
        var world = widget.Transform.World;
        var alpha = widget.DrawnAlpha;
        // On its way a text moves as smoothly as what it stands on.
        var origin = widget.KeepsToPixels && !moving && world.M12 == 0 && world.M21 == 0 ? WidgetRoot.ToPixel(world.Translation) : world.Translation;
        // What can't be seen shrinks to a point, and costs nothing.
        var right = alpha > 0 ? new Vector3(world.M11, world.M12, world.M13) : default;
        var up = alpha > 0 ? new Vector3(world.M21, world.M22, world.M23) : default;
        var opacity = (int)(Math.Clamp(alpha, 0, 1) * 255 + 0.5f);
        var painted = new QuadVertex(default, default, default, widget.PaintMode, widget.additionalParam);
        var shape = widget.Shape.Corners;
        for (var i = 0; i < shape.Length; i++)
        {
            ref readonly var corner = ref shape[i];
            painted.Position = origin + corner.Position.X * right + corner.Position.Y * up;
            painted.Uv = corner.Uv;
            painted.Color = corner.Color with { A = (byte)((corner.Color.A * opacity + 127) / 255) };
            corners[i] = painted;
        }
    }
}
