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

    /// <summary>Where a child lies, by its index, when there are <paramref name="count"/> of them.</summary>
    public Vector3 PositionOf(int index, int count)
    {
        var perLine = maxPerLine > 0 ? maxPerLine : Math.Max(1, count);
        var (across, along) = (Math.Min(perLine, count), (count + perLine - 1) / perLine);
        var (columns, rows) = arrangement == Arrangement.Horizontal ? (across, along) : (along, across);
        var (column, row) = arrangement == Arrangement.Horizontal ? (index % perLine, index / perLine) : (index / perLine, index % perLine);
        // Positions are measured from the first cell's centre, right and down.
        var pivotShare = pivot.Part();
        return new((column - (columns - 1) * pivotShare.X) * cellWidth, ((rows - 1) * (1 - pivotShare.Y) - row) * cellHeight, 0);
    }

    private protected override void Arrange(List<SceneObject> children)
    {
        for (var i = 0; i < children.Count; i++)
        {
            var child = children[i];
            var position = PositionOf(i, children.Count) with { Z = child.Transform.LocalPosition.Z };
            if (animateSmoothly && IsActive)
                SpringPosition.Begin(child, position, 15);
            else
                child.Transform.LocalPosition = position;
        }
    }
}
