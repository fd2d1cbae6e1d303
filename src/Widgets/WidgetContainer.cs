namespace Zvk.Widgets;

/// <summary>A rectangle that holds others: its sides, place and alpha count for them, and it draws nothing.</summary>
public sealed class WidgetContainer : Widget;
