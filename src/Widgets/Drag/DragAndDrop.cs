using System.Numerics;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Layout;

namespace Zvk.Widgets.Drag;

/// <summary>Where items are while they are being dragged: above everything else.</summary>
public sealed class DragAndDropRoot : Component
{
    public static SceneObject? root { get; private set; }

    protected override void OnEnabled() => root = Owner;

    protected override void OnDisabled()
    {
        if (root == Owner)
            root = null;
    }
}

/// <summary>Takes dropped items in.</summary>
public sealed class DragAndDropContainer : Component
{
    /// <summary>Where they go; this object, when none is set.</summary>
    public SceneObject? target;
}

/// <summary>An item that is carried to a container, or goes back where it was.</summary>
public sealed class DragAndDropItem : Component
{
    /// <summary>A copy is carried, and the item stays.</summary>
    public bool carriesCopy;

    /// <summary>Told the container that took the item, or null when it went back.</summary>
    public Action<SceneObject?>? onDropped;

    private SceneObject? _carried;
    private SceneObject? _home;
    private Vector3 _homePlace;

    public void OnDragStart()
    {
        if (!IsActive)
            return;
        _carried = carriesCopy ? Owner.Clone() : Owner;
        _home = Owner.Parent;
        _homePlace = Transform.LocalPosition;
        // What is carried must not hide what it is carried over.
        SetTouchable(_carried, false);
        if (DragAndDropRoot.root.IsAlive())
            _carried.SetParent(DragAndDropRoot.root);
        Arrange(_home);
    }

    public void OnDrag(Vector2 way)
    {
        if (_carried.IsAlive())
            _carried.Transform.LocalPosition += new Vector3(way, 0);
    }

    public void OnDragEnd()
    {
        if (!_carried.IsAlive())
            return;
        var container = EventCamera.current?.objectUnderPointer?.GetAbove<DragAndDropContainer>();
        SetTouchable(_carried, true);
        var target = container is null ? _home : container.target.Alive() ?? container.Owner;
        if (container is null && _carried != Owner)
        {
            WidgetTools.Destroy(_carried);
        }
        else
        {
            _carried.SetParent(target);
            if (container is null)
                _carried.Transform.LocalPosition = _homePlace;
        }
        _carried = null;
        Arrange(_home);
        Arrange(target);
        onDropped?.Invoke(container?.Owner);
    }

    private static void SetTouchable(SceneObject place, bool on)
    {
        foreach (var collider in place.GetAllBelow<BoxCollider2D>(includeInactive: true))
            collider.Enabled = on;
    }

    private static void Arrange(SceneObject? place) => place.Alive()?.Get<ChildLayout>()?.RepositionLater();
}
