/*
 * Turns the events that EventCamera sends to this object by method name into runs of callback
 * lists. Events with a flag are split over two lists, one for true and one for false.
 */
namespace Zvk.Widgets.Events;

/// <summary>Calls a list of callbacks for each event of its object. Templates can fill them.</summary>
public sealed class EventTrigger : Component
{
    public CallbackList onClick = new();
    public CallbackList onDoubleClick = new();
    public CallbackList onHoverOver = new();
    public CallbackList onHoverOut = new();
    public CallbackList onPress = new();
    public CallbackList onRelease = new();
    public CallbackList onSelect = new();
    public CallbackList onDeselect = new();
    public CallbackList onDragStart = new();
    public CallbackList onDragOver = new();
    public CallbackList onDragOut = new();
    public CallbackList onDragEnd = new();

    public void OnClick() => onClick.Run();
    /// <summary>
    /// The second click of a pair runs onClick first and then this list.
    /// </summary>
    public void OnDoubleClick() => onDoubleClick.Run();
    public void OnHover(bool over) => (over ? onHoverOver : onHoverOut).Run();
    /// <summary>
    /// A release comes before the click it completes, and also when the pointer has left the
    /// object.
    /// </summary>
    public void OnPress(bool down) => (down ? onPress : onRelease).Run();
    public void OnSelect(bool on) => (on ? onSelect : onDeselect).Run();
    public void OnDragStart() => onDragStart.Run();
    public void OnDragOver() => onDragOver.Run();
    public void OnDragOut() => onDragOut.Run();
    public void OnDragEnd() => onDragEnd.Run();
}
