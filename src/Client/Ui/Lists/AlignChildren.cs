using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Lists;

/// <summary>An aid for authors: whenever <see cref="head"/> is set, all that lie beside that object line up after it, once.</summary>
public sealed class AlignChildren : Component
{
    public Transform? head;

    /// <summary>From 2 on it decides, and the columns follow from it.</summary>
    public uint row = 1;

    public uint column = 1;
    public Vector2 cellSize;
    public Vector2 cellGap;

    /// <summary>Copies of the head to make first.</summary>
    public uint newCount;

    protected override void OnFrame()
    {
        if (!head.IsAlive())
            return;
        if (head.Owner.Parent is { } parent)
        {
            for (; newCount > 0; newCount--)
                head.Owner.Clone(parent);
            Align(parent);
        }
        GameDebug.Log("Edit", $"Aligned!! {row} {column}");
        head = null;
        newCount = 0;
    }

    private void Align(SceneObject parent)
    {
        var count = (uint)parent.Children.Count;
        if (row >= 2)
            column = count / row;
        else if (column < 2)
            (row, column) = (1, count);
        // Fewer than rows: all in one.
        var columns = (int)(column == 0 ? count : column);
        var (start, step) = (head!.LocalPosition, cellSize + cellGap);
        for (var i = 0; i < count; i++)
        {
            var place = parent.Children[i].Transform;
            if (place != head)
                place.LocalPosition = new(start.X + step.X * (i % columns), start.Y - step.Y * (i / columns), place.LocalPosition.Z);
        }
    }
}
