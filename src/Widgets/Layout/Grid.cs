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
public sealed class Grid : Component
{
    public Arrangement arrangement;
    public float cellWidth = 200;
    public float cellHeight = 200;

    /// <summary>Children to a row or column; 0 for all in one.</summary>
    public int maxPerLine;

    /// <summary>The point of the whole that sits at the grid's own place.</summary>
    public Pivot pivot;

    /// <summary>Children that are switched off take no cell.</summary>
    public bool skipInactive = true;

    /// <summary>By name instead of in the order of the tree.</summary>
    public bool sortByName;

    /// <summary>Children glide to their new cells.</summary>
    public bool animateSmoothly;

    public CallbackList onReposition = new();

    private bool _due = true;

    /// <summary>The children that have a cell, in their order.</summary>
    public List<SceneObject> GetChildList()
    {
        var children = Owner.Children.Where(child => !skipInactive || child.Active);
        return [.. sortByName ? children.OrderBy(child => child.Name, StringComparer.Ordinal) : children];
    }

    /// <summary>Lays out at the end of this frame, however often it is asked for.</summary>
    public void RepositionLater() => _due = true;

    public void Reposition()
    {
        _due = false;
        var children = GetChildList();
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
        Owner.GetAbove<ScrollView>()?.InvalidateBounds();
        onReposition.Run();
    }

    protected override void OnStart() => Reposition();

    protected override void OnLateFrame()
    {
        if (_due)
            Reposition();
    }
}
