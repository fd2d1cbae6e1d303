using System.Numerics;

namespace Zvk.Widgets.Layout;

/// <summary>Arranges its children in rows and columns that are as large as their content.</summary>
public sealed class Table : ChildLayout
{
    /// <summary>0 for all children in one row.</summary>
    public int columns = 1;

    /// <summary>Units left free around the content of each cell.</summary>
    public Vector2 padding;

    /// <summary>Where content lies in a cell that is larger.</summary>
    public Pivot cellAlignment;

    private protected override void Arrange(List<SceneObject> children)
    {
        var across = columns > 0 ? columns : Math.Max(1, children.Count);
        var boxes = children.ConvertAll(child => WidgetTools.CalculateRelativeWidgetBounds(Owner, child, !skipInactive));
        var widths = new float[across];
        var heights = new float[(children.Count + across - 1) / across];
        for (var i = 0; i < boxes.Count; i++)
        {
            widths[i % across] = MathF.Max(widths[i % across], boxes[i].Size.X + 2 * padding.X);
            heights[i / across] = MathF.Max(heights[i / across], boxes[i].Size.Y + 2 * padding.Y);
        }
        var whole = pivot.Part();
        var (left, top) = (-widths.Sum() * whole.X, heights.Sum() * (1 - whole.Y));
        var part = cellAlignment.Part();
        var corner = new Vector2(left, top);
        for (var i = 0; i < children.Count; i++)
        {
            var (column, row) = (i % across, i / across);
            if (column == 0)
                corner = new(left, i == 0 ? top : corner.Y - heights[row - 1]);
            var free = new Vector2(widths[column], heights[row]) - 2 * padding - new Vector2(boxes[i].Size.X, boxes[i].Size.Y);
            var low = new Vector2(corner.X, corner.Y - heights[row]) + padding + free * part;
            children[i].Transform.LocalPosition += new Vector3(low.X - boxes[i].Min.X, low.Y - boxes[i].Min.Y, 0);
            corner.X += widths[column];
        }
    }
}
