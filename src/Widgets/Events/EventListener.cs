using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Events;

/// <summary>Passes the events of its object to delegates. Their first argument is the object.</summary>
public sealed class EventListener : Component
{
    /// <summary>Free for data that the handlers need.</summary>
    [Momentary]
    public object? parameter;

    public uint id;

    public Action<SceneObject>? onClick;
    public Action<SceneObject>? onDoubleClick;
    public Action<SceneObject, bool>? onHover;
    public Action<SceneObject, bool>? onPress;
    public Action<SceneObject, bool>? onSelect;
    public Action<SceneObject, float>? onScroll;
    public Action<SceneObject>? onDragStart;
    public Action<SceneObject, Vector2>? onDrag;
    public Action<SceneObject>? onDragOver;
    public Action<SceneObject>? onDragOut;
    public Action<SceneObject>? onDragEnd;
    public Action<SceneObject, SceneObject>? onDrop;
    public Action<SceneObject, Key>? onKey;
    public Action<SceneObject, bool>? onTooltip;

    private bool _isHovered, _isPressed, _isDragged, _showsTooltip;

    /// <summary>The listener of an object. If it has none, one is added, or with <paramref name="autoCreate"/> off null returned.</summary>
    public static EventListener? Get(SceneObject obj, bool autoCreate = true) =>
        obj.Get<EventListener>() ?? (autoCreate ? obj.Add<EventListener>() : null);

    public void OnClick() => onClick?.Invoke(Owner);
    public void OnDoubleClick() => onDoubleClick?.Invoke(Owner);

    public void OnHover(bool over)
    {
        // A handler may hide this object to show another one in its place. That doesn't mean that the pointer has left.
        _isHovered = false;
        onHover?.Invoke(Owner, over);
        _isHovered = over && IsActive;
    }

    public void OnPress(bool down)
    {
        _isPressed = down;
        onPress?.Invoke(Owner, down);
    }

    public void OnSelect(bool on) => onSelect?.Invoke(Owner, on);
    public void OnScroll(float notches) => onScroll?.Invoke(Owner, notches);

    public void OnDragStart()
    {
        _isDragged = true;
        onDragStart?.Invoke(Owner);
    }

    public void OnDrag(Vector2 delta) => onDrag?.Invoke(Owner, delta);
    public void OnDragOver() => onDragOver?.Invoke(Owner);
    public void OnDragOut() => onDragOut?.Invoke(Owner);

    public void OnDragEnd()
    {
        _isDragged = false;
        onDragEnd?.Invoke(Owner);
    }

    public void OnDrop(SceneObject dragged) => onDrop?.Invoke(Owner, dragged);
    public void OnKey(Key key) => onKey?.Invoke(Owner, key);

    public void OnTooltip(bool on)
    {
        _showsTooltip = on;
        onTooltip?.Invoke(Owner, on);
    }

    /// <summary>Inactive objects get no events. What the handlers do until a release, or until the pointer moves on, has to end all the same.</summary>
    protected override void OnDisabled()
    {
        if (_isPressed)
            OnPress(false);
        if (_isDragged)
            OnDragEnd();
        if (_isHovered)
            OnHover(false);
        if (_showsTooltip)
            OnTooltip(false);
    }
}
