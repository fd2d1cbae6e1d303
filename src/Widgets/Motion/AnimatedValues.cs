namespace Zvk.Widgets.Motion;

/// <summary>
/// Lets an animation clip fade the widget or panel on its object: the clip changes the field, which is applied in each frame.
/// </summary>
public sealed class AnimatedAlpha : Component
{
    public float alpha = 1;

    private WidgetRectangle? _target;

    protected override void OnLateFrame()
    {
        if ((_target ??= Get<WidgetRectangle>()) is { } target)
            target.alpha = alpha;
    }
}

/// <summary>Lets an animation clip colour the widget on its object.</summary>
public sealed class AnimatedColor : Component
{
    public Color color = Color.White;

    private Widget? _target;

    protected override void OnLateFrame()
    {
        if ((_target ??= Get<Widget>()) is { } target)
            target.color = color;
    }
}

/// <summary>Lets an animation clip resize the widget on its object.</summary>
public sealed class AnimatedWidget : Component
{
    public float width = 1;
    public float height = 1;

    private Widget? _target;

    protected override void OnLateFrame()
    {
        if ((_target ??= Get<Widget>()) is not { } target)
            return;
        target.width = (int)MathF.Round(width);
        target.height = (int)MathF.Round(height);
    }
}
