namespace Zvk.Widgets.Events;

/// <summary>
/// The events of objects. Each is the name of a method: it is called on every component of the object that has a public one.
/// </summary>
public static class PointerEvents
{
    /// <summary>The argument is true when the pointer comes over the object, false when it leaves.</summary>
    public const string Hover = "OnHover";

    /// <summary>
    /// The argument is true when a button or finger goes down on the object, false when it is released, wherever that is.
    /// </summary>
    public const string Press = "OnPress";

    /// <summary>The object was pressed and released without a drag.</summary>
    public const string Click = "OnClick";

    public const string DoubleClick = "OnDoubleClick";

    /// <summary>The argument is true when the object becomes the selected one, false when it is no longer.</summary>
    public const string Select = "OnSelect";

    /// <summary>The argument is the number of notches that the wheel was turned.</summary>
    public const string Scroll = "OnScroll";

    public const string DragStart = "OnDragStart";

    /// <summary>The argument is the movement since the last frame, in units of the interface.</summary>
    public const string Drag = "OnDrag";

    /// <summary>Something that is being dragged has come over the object.</summary>
    public const string DragOver = "OnDragOver";

    /// <summary>Something that is being dragged has left the object.</summary>
    public const string DragOut = "OnDragOut";

    public const string DragEnd = "OnDragEnd";

    /// <summary>The argument is the object that was dropped on this one.</summary>
    public const string Drop = "OnDrop";

    /// <summary>The argument is a key that was pressed while the object is selected.</summary>
    public const string Key = "OnKey";

    /// <summary>
    /// The argument is text that was typed while the object is selected. Keys and text come in the order in which they were typed.
    /// </summary>
    public const string Write = "OnWrite";

    /// <summary>The argument is true when the pointer has rested on the object for a moment, false when it moves on.</summary>
    public const string Tooltip = "OnTooltip";
}
