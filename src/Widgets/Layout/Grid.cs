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

/// <summary>Arranges its children in cells of one size.</summary>
public sealed class Grid : ChildLayout
{
    public Arrangement arrangement;
    public float cellWidth = 200;
    public float cellHeight = 200;

    /// <summary>Children in a row or column; 0 for all in one.</summary>
    public int maxPerLine;

    /// <summary>Sorts the children by name instead of their order in the scene.</summary>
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
        var perLine = maxPerLine > 0 ? maxPerLine : Math.Max(1, children.Count);
        var (across, along) = (Math.Min(perLine, children.Count), (children.Count + perLine - 1) / perLine);
        var (columns, rows) = arrangement == Arrangement.Horizontal ? (across, along) : (along, across);
        // Positions are measured from the first cell's centre, right and down.
        var pivotShare = pivot.Part();
        var shift = new Vector3((columns - 1) * cellWidth * pivotShare.X, (rows - 1) * cellHeight * (1 - pivotShare.Y), 0);
        for (var i = 0; i < children.Count; i++)
        {
            var (column, row) = arrangement == Arrangement.Horizontal ? (i % perLine, i / perLine) : (i / perLine, i % perLine);
            var child = children[i];
            var position = new Vector3(column * cellWidth - shift.X, shift.Y - row * cellHeight, child.Transform.LocalPosition.Z);
            if (animateSmoothly && IsActive)
                SpringPosition.Begin(child, position, 15);
            else
                child.Transform.LocalPosition = position;
        }
    }
}
