namespace Zvk.Widgets;

/// <summary>A container for other widgets. They follow its position and alpha and can be anchored to its sides; it draws nothing.</summary>
public sealed class WidgetContainer : Widget;
