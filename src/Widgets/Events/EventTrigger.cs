namespace Zvk.Widgets.Events;

/// <summary>Calls lists of callbacks, which templates can fill, when something happens to its object.</summary>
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

    /// <summary>The one whose callbacks run now.</summary>
    public static EventTrigger? current { get; private set; }

    public void OnClick() => Run(onClick);
    public void OnDoubleClick() => Run(onDoubleClick);
    public void OnHover(bool over) => Run(over ? onHoverOver : onHoverOut);
    public void OnPress(bool down) => Run(down ? onPress : onRelease);
    public void OnSelect(bool on) => Run(on ? onSelect : onDeselect);
    public void OnDragStart() => Run(onDragStart);
    public void OnDragOver() => Run(onDragOver);
    public void OnDragOut() => Run(onDragOut);
    public void OnDragEnd() => Run(onDragEnd);

    private void Run(CallbackList callbacks)
    {
        var outer = current;
        current = this;
        callbacks.Run();
        current = outer;
    }
}
