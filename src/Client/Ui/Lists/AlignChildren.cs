using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Lists;

/// <summary>An editing aid: when <see cref="head"/> is set, its siblings line up after it once, and the field is cleared.</summary>
public sealed class AlignChildren : Component
{
    public Transform? head;

    /// <summary>From 2 rows on, the number of columns follows from this one.</summary>
    public uint row = 1;

    public uint column = 1;
    public Vector2 cellSize;
    public Vector2 cellGap;

    /// <summary>How many copies of the head to add first.</summary>
    public uint newCount;

    protected override void OnFrame()
    {
        if (!head.IsAlive())
            return;
        // The copies may contain this component, which must not copy them again.
        var (first, copies) = (head, newCount);
        (head, newCount) = (null, 0);
        if (first.Owner.Parent is { } parent)
        {
            for (; copies > 0; copies--)
                first.Owner.Clone(parent);
            Align(parent, first);
        }
        GameDebug.Log("Edit", $"Aligned!! {row} {column}");
    }

    private void Align(SceneObject parent, Transform first)
    {
        var count = (uint)parent.Children.Count;
        if (row >= 2)
            column = count / row;
        else if (column < 2)
            (row, column) = (1, count);
        // Fewer children than rows: all go into one row.
        var columns = (int)(column == 0 ? count : column);
        var (start, step) = (first.LocalPosition, cellSize + cellGap);
        for (var i = 0; i < count; i++)
        {
            var child = parent.Children[i].Transform;
            if (child != first)
                child.LocalPosition = new(start.X + step.X * (i % columns), start.Y - step.Y * (i / columns), child.LocalPosition.Z);
        }
    }
}
