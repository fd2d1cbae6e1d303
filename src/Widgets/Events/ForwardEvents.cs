/*
 * Repeats events that reach this object on the target, under the same method name and with the
 * same argument. Each handler hands its switch to Pass, which decides whether EventCamera.Notify
 * sends the event on.
 */
using System.Numerics;
using Zvk.Engine.Input;

namespace Zvk.Widgets.Events;

/// <summary>Passes the chosen events of this object on to another one.</summary>
public sealed class ForwardEvents : Component
{
    public SceneObject? target;
    public bool onHover;
    public bool onPress;
    public bool onClick;
    public bool onDoubleClick;
    public bool onSelect;
    /// <summary>
    /// Covers the start, the movement and the end of a drag, so the target gets all three or none.
    /// </summary>
    public bool onDrag;
    public bool onDrop;
    public bool onKey;
    public bool onScroll;

    public void OnHover(bool over) => Pass(onHover, PointerEvents.Hover, over);
    public void OnPress(bool down) => Pass(onPress, PointerEvents.Press, down);
    public void OnClick() => Pass(onClick, PointerEvents.Click);
    public void OnDoubleClick() => Pass(onDoubleClick, PointerEvents.DoubleClick);
    public void OnSelect(bool on) => Pass(onSelect, PointerEvents.Select, on);
    public void OnDragStart() => Pass(onDrag, PointerEvents.DragStart);
    public void OnDrag(Vector2 delta) => Pass(onDrag, PointerEvents.Drag, delta);
    public void OnDragEnd() => Pass(onDrag, PointerEvents.DragEnd);
    public void OnDrop(SceneObject dragged) => Pass(onDrop, PointerEvents.Drop, dragged);
    public void OnKey(Key key) => Pass(onKey, PointerEvents.Key, key);
    public void OnScroll(float notches) => Pass(onScroll, PointerEvents.Scroll, notches);

    private void Pass(bool wanted, string method, object? argument = null)
    {
        // Passing an event to its own object would call the same handler again without end. A
        // null, destroyed or inactive target is skipped by Notify.
        if (wanted && IsActive && target != Owner)
            EventCamera.Notify(target, method, argument);
    }
}
