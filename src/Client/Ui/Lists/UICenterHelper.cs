using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// Lays out its children in a row or a column, and moves itself so that they are centred on another object. For
/// children whose size changes with their text.
/// </summary>
public sealed class UICenterHelper : Component
{
    public enum Mode
    {
        /// <summary>A row.</summary>
        horizatal,

        /// <summary>A column.</summary>
        vertical,
    }

    /// <summary>Lays out the children anew in every frame.</summary>
    public bool autoRefresh = true;

    public Mode centerMode;

    /// <summary>The object to centre on; by default the parent of this one.</summary>
    public SceneObject? parent;

    /// <summary>How far to move all of it to the right, or down.</summary>
    public int offset;

    /// <summary>Inactive children take no space.</summary>
    public bool hideInactive = true;

    /// <summary>Extra space after each child, by its index.</summary>
    public int[]? spans;

    private Vector3 _center;
    private bool _isInited;
    private bool _isDue;

    /// <summary>The width of the row when it was last laid out.</summary>
    public int totalWidth { get; private set; }

    /// <summary>The height of the column when it was last laid out.</summary>
    public int totalHeight { get; private set; }

    private bool IsRow => centerMode == Mode.horizatal;

    /// <summary>Lays out what has changed: the position or size of <see cref="parent"/>, or the children.</summary>
    public void Reposition(bool parentChange, bool childChange)
    {
        if (parentChange)
            _center = parent.IsAlive() ? ToOwnSpace(CenterOf(parent)) : Vector3.Zero;
        if (childChange)
            AdjustChildrenPos();
        var position = Transform.LocalPosition;
        Transform.LocalPosition = IsRow
            ? position with { X = _center.X - totalWidth / 2 + offset }
            : position with { Y = _center.Y + totalHeight / 2 - offset };
    }

    public void RepositionInEditor() => Reposition(true, true);

    public void AdjustChildrenPos()
    {
        var end = 0;
        for (var i = 0; i < Owner.Children.Count; i++)
        {
            var child = Owner.Children[i];
            if (hideInactive && !child.ActiveInHierarchy)
                continue;
            var (position, scale, widget) = (child.Transform.LocalPosition, child.Transform.LocalScale, child.Get<Widget>());
            var span = i < spans?.Length ? spans[i] : 0;
            child.Transform.LocalPosition = IsRow ? position with { X = end } : position with { Y = end };
            end = (int)(IsRow ? scale.X * (widget?.width ?? 0) + end + span : end - scale.Y * (widget?.height ?? 0) - span);
        }
        if (IsRow)
            totalWidth = end;
        else
            totalHeight = -end;
    }

    protected override void OnEnabled()
    {
        _isDue |= !_isInited;
        _isInited = true;
    }

    protected override void OnFrame()
    {
        if (autoRefresh)
            Reposition(false, true);
    }

    // By now all others have set their texts for the first frame.
    protected override void OnLateFrame()
    {
        if (!_isDue)
            return;
        _isDue = false;
        Reposition(true, true);
    }

    private Vector3 ToOwnSpace(Vector3 point) => Transform.Parent?.ToLocal(point) ?? point;

    /// <summary>The centre of an object in world space.</summary>
    private Vector3 CenterOf(SceneObject target)
    {
        var transform = target.Transform;
        if (target.Get<Widget>() is not { } widget)
            return transform.Position;
        var toCenter = IsRow
            ? new Vector3((1 - widget.pivot.Column()) * (widget.width / 2), 0, 0)
            : new Vector3(0, (widget.pivot.Row() - 1) * (widget.height / 2), 0);
        return toCenter == Vector3.Zero ? transform.Position : transform.Parent?.ToWorld(transform.LocalPosition + toCenter) ?? transform.LocalPosition + toCenter;
    }
}
