using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

public enum Arrangement
{
    /// <summary>Row by row.</summary>
    Horizontal,

    /// <summary>Column by column.</summary>
    Vertical,
}

/// <summary>Lays its children out in cells of one size.</summary>
public sealed class Grid : ChildLayout
{
    public Arrangement arrangement;
    public float cellWidth = 200;
    public float cellHeight = 200;

    /// <summary>Children to a row or column; 0 for all in one.</summary>
    public int maxPerLine;

    /// <summary>By name instead of in the order of the tree.</summary>
    public bool sortByName;

    /// <summary>Children glide to their new cells.</summary>
    public bool animateSmoothly;

    public override List<SceneObject> GetChildList()
    {
        var children = base.GetChildList();
        return sortByName ? [.. children.OrderBy(child => child.Name, StringComparer.Ordinal)] : children;
    }

    private protected override void Arrange(List<SceneObject> children)
    {
        var line = maxPerLine > 0 ? maxPerLine : Math.Max(1, children.Count);
        var (across, along) = (Math.Min(line, children.Count), (children.Count + line - 1) / line);
        var (columns, rows) = arrangement == Arrangement.Horizontal ? (across, along) : (along, across);
        // Cells count from the first one's middle, right and down.
        var part = pivot.Part();
        var shift = new Vector3((columns - 1) * cellWidth * part.X, (rows - 1) * cellHeight * (1 - part.Y), 0);
        for (var i = 0; i < children.Count; i++)
        {
            var (column, row) = arrangement == Arrangement.Horizontal ? (i % line, i / line) : (i / line, i % line);
            var child = children[i];
            var place = new Vector3(column * cellWidth - shift.X, shift.Y - row * cellHeight, child.Transform.LocalPosition.Z);
            if (animateSmoothly && IsActive)
                SpringPosition.Begin(child, place, 15);
            else
                child.Transform.LocalPosition = place;
        }
    }
}
