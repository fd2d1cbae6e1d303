using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Events;

/// <summary>
/// Hands what happens to an object on to functions. Each gets the object first; those added to one event are called in
/// their order.
/// </summary>
public sealed class EventListener : Component
{
    /// <summary>Anything its owner wants to find again in a handler.</summary>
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

    /// <summary>The object's listener. Without one it gets one, or with <paramref name="autoCreate"/> off the answer is null.</summary>
    public static EventListener? Get(SceneObject place, bool autoCreate = true) =>
        place.Get<EventListener>() ?? (autoCreate ? place.Add<EventListener>() : null);

    public void OnClick() => onClick?.Invoke(Owner);
    public void OnDoubleClick() => onDoubleClick?.Invoke(Owner);
    public void OnHover(bool over) => onHover?.Invoke(Owner, over);
    public void OnPress(bool down) => onPress?.Invoke(Owner, down);
    public void OnSelect(bool on) => onSelect?.Invoke(Owner, on);
    public void OnScroll(float notches) => onScroll?.Invoke(Owner, notches);
    public void OnDragStart() => onDragStart?.Invoke(Owner);
    public void OnDrag(Vector2 way) => onDrag?.Invoke(Owner, way);
    public void OnDragOver() => onDragOver?.Invoke(Owner);
    public void OnDragOut() => onDragOut?.Invoke(Owner);
    public void OnDragEnd() => onDragEnd?.Invoke(Owner);
    public void OnDrop(SceneObject dragged) => onDrop?.Invoke(Owner, dragged);
    public void OnKey(Key key) => onKey?.Invoke(Owner, key);
    public void OnTooltip(bool on) => onTooltip?.Invoke(Owner, on);
}
