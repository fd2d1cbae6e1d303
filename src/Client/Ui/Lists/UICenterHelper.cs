using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// Puts its children one after the other and moves itself so that all of them stand in the middle of another object: for things
/// whose size changes with their text.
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

    /// <summary>Follows changes of the children in every frame.</summary>
    public bool autoRefresh = true;

    public Mode centerMode;

    /// <summary>Whose middle counts; without one that of this object's parent.</summary>
    public SceneObject? parent;

    /// <summary>Moves the whole to the right, or down.</summary>
    public int offset;

    /// <summary>Children that don't show take no room.</summary>
    public bool hideInactive = true;

    /// <summary>More room after a child, by its number.</summary>
    public int[]? spans;

    private Vector3 _middle;
    private bool _isInited;
    private bool _isDue;

    /// <summary>The width of the row when it was last laid out.</summary>
    public int totalWidth { get; private set; }

    /// <summary>The height of the column when it was last laid out.</summary>
    public int totalHeight { get; private set; }

    private bool IsRow => centerMode == Mode.horizatal;

    /// <summary>Say what has changed: the place or size of <see cref="parent"/>, or the children.</summary>
    public void Reposition(bool parentChange, bool childChange)
    {
        if (parentChange)
            _middle = parent.IsAlive() ? ToOwnSpace(CenterOf(parent)) : Vector3.Zero;
        if (childChange)
            AdjustChildrenPos();
        var place = Transform.LocalPosition;
        Transform.LocalPosition = IsRow
            ? place with { X = _middle.X - totalWidth / 2 + offset }
            : place with { Y = _middle.Y + totalHeight / 2 - offset };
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
            var (place, scale, widget) = (child.Transform.LocalPosition, child.Transform.LocalScale, child.Get<Widget>());
            var span = i < spans?.Length ? spans[i] : 0;
            child.Transform.LocalPosition = IsRow ? place with { X = end } : place with { Y = end };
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

    // By now everybody has set what it shows in its first picture.
    protected override void OnLateFrame()
    {
        if (!_isDue)
            return;
        _isDue = false;
        Reposition(true, true);
    }

    private Vector3 ToOwnSpace(Vector3 point) => Transform.Parent?.ToLocal(point) ?? point;

    /// <summary>The middle of an object, as a place in the world.</summary>
    private Vector3 CenterOf(SceneObject target)
    {
        var place = target.Transform;
        if (target.Get<Widget>() is not { } widget)
            return place.Position;
        var way = IsRow
            ? new Vector3((1 - widget.pivot.Column()) * (widget.width / 2), 0, 0)
            : new Vector3(0, (widget.pivot.Row() - 1) * (widget.height / 2), 0);
        return way == Vector3.Zero ? place.Position : place.Parent?.ToWorld(place.LocalPosition + way) ?? place.LocalPosition + way;
    }
}
