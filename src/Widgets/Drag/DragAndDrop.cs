using System.Numerics;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Layout;

namespace Zvk.Widgets.Drag;

/// <summary>The parent of items while they are being dragged, above everything else.</summary>
public sealed class DragAndDropRoot : Component
{
    private static readonly List<SceneObject> _roots = [];

    /// <summary>The root of the window that was opened last.</summary>
    public static SceneObject? root => _roots.LastOrDefault();

    protected override void OnEnabled() => _roots.Add(Owner);

    protected override void OnDisabled() => _roots.Remove(Owner);
}

/// <summary>Accepts dropped items.</summary>
public sealed class DragAndDropContainer : Component
{
    /// <summary>The new parent of dropped items; null for this object.</summary>
    public SceneObject? target;
}

/// <summary>An item that the player can drag into a container. Dropped elsewhere, it returns to its place.</summary>
public sealed class DragAndDropItem : Component
{
    /// <summary>The player drags a copy, and the item itself stays.</summary>
    public bool carriesCopy;

    /// <summary>Called with the container that accepted the item, or null when it has returned to its place.</summary>
    public Action<SceneObject?>? onDropped;

    /// <summary>Called with each item that has a new parent. The game sets it, to draw the item above this parent.</summary>
    public static Action<SceneObject>? Placed { get; set; }

    private SceneObject? _dragged;
    private SceneObject? _oldParent;
    private Vector3 _oldPosition;
    private int _oldIndex;

    /// <summary>How much larger things are below the present parent than below the old one.</summary>
    private Vector3 _growth;

    public void OnDragStart()
    {
        if (!IsActive)
            return;
        _dragged = carriesCopy ? Owner.Clone() : Owner;
        _oldParent = Owner.Parent;
        _oldPosition = Transform.LocalPosition;
        _oldIndex = Owner.SiblingIndex;
        // Otherwise the pointer would always find the dragged object itself, not the container below it.
        SetTouchable(_dragged, false);
        if (DragAndDropRoot.root.IsAlive())
            _dragged.SetParent(DragAndDropRoot.root);
        _growth = ScaleOf(_dragged.Parent) / ScaleOf(_oldParent);
        Arrange(_oldParent);
    }

    public void OnDrag(Vector2 delta)
    {
        if (_dragged.IsAlive())
            _dragged.Transform.LocalPosition += new Vector3(delta, 0);
    }

    public void OnDragEnd() => End(EventCamera.current?.objectUnderPointer?.GetAbove<DragAndDropContainer>());

    /// <summary>The window may close during the drag. Inactive objects get no events, so nobody else ends it.</summary>
    protected override void OnDisabled() => End(container: null);

    private void End(DragAndDropContainer? container)
    {
        if (!_dragged.IsAlive())
            return;
        var dragged = _dragged;
        // Below an inactive parent, the item is disabled, which ends the drag again.
        _dragged = null;
        SetTouchable(dragged, true);
        var target = container is null ? _oldParent : container.target.Alive() ?? container.Owner;
        if (container is null && dragged != Owner)
        {
            WidgetTools.Destroy(dragged);
        }
        else
        {
            // The item can't just keep its size on the screen, since a closing window shrinks.
            var scale = dragged.Transform.LocalScale * _growth;
            dragged.SetParent(target);
            if (target == _oldParent)
                dragged.SiblingIndex = _oldIndex;
            if (container is null)
                (dragged.Transform.LocalPosition, dragged.Transform.LocalScale) = (_oldPosition, scale);
            Placed?.Invoke(dragged);
        }
        Arrange(_oldParent);
        Arrange(target);
        onDropped?.Invoke(container?.Owner);
    }

    private static Vector3 ScaleOf(SceneObject? parent) => parent?.Transform.Scale ?? Vector3.One;

    private static void SetTouchable(SceneObject obj, bool on)
    {
        foreach (var collider in obj.GetAllBelow<BoxCollider2D>(includeInactive: true))
            collider.Enabled = on;
    }

    private static void Arrange(SceneObject? parent) => parent.Alive()?.Get<ChildLayout>()?.RepositionLater();
}
