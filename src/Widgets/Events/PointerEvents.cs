namespace Zvk.Widgets.Events;

/// <summary>
/// The names under which an object's components hear of what happens to it: any public method of that name is called.
/// </summary>
public static class PointerEvents
{
    /// <summary>With true when the pointer comes over the object, with false when it leaves.</summary>
    public const string Hover = "OnHover";

    /// <summary>With true when a button or finger goes down on it, with false when it is let go, wherever that is.</summary>
    public const string Press = "OnPress";

    /// <summary>Pressed and let go on the same object, without dragging.</summary>
    public const string Click = "OnClick";

    public const string DoubleClick = "OnDoubleClick";

    /// <summary>With true when the object was pressed last, with false when another one is.</summary>
    public const string Select = "OnSelect";

    /// <summary>With the notches of the wheel.</summary>
    public const string Scroll = "OnScroll";

    public const string DragStart = "OnDragStart";

    /// <summary>With the way since the last frame, in units of the interface.</summary>
    public const string Drag = "OnDrag";

    /// <summary>Something that is being dragged has come over the object.</summary>
    public const string DragOver = "OnDragOver";

    /// <summary>Something that is being dragged has left the object.</summary>
    public const string DragOut = "OnDragOut";

    public const string DragEnd = "OnDragEnd";

    /// <summary>With the object that was dragged here.</summary>
    public const string Drop = "OnDrop";

    /// <summary>With a key pressed while the object is selected.</summary>
    public const string Key = "OnKey";

    /// <summary>With text written while the object is selected. Keys and text come in the order of the player's hands.</summary>
    public const string Write = "OnWrite";

    /// <summary>With true when the pointer has rested on the object for a moment, with false when it moves on.</summary>
    public const string Tooltip = "OnTooltip";
}
