using System.Numerics;

namespace Zvk.Widgets.Screens;

/// <summary>Keeps its object at a side or corner of the screen, whatever the screen's shape.</summary>
public sealed class Anchor : Component
{
    public Pivot side = Pivot.Center;

    /// <summary>The offset from there, as shares of the screen's width and height.</summary>
    public Vector2 relativeOffset;

    public Vector2 pixelOffset;

    protected override void OnEnabled() => Follow();

    protected override void OnLateFrame() => Follow();

    /// <summary>Moves the object to its side or corner.</summary>
    public void Follow()
    {
        if (Owner.Parent?.GetAbove<WidgetRoot>() is not { } root)
            return;
        var target = (side.Part() - new Vector2(0.5f) + relativeOffset) * WidgetRoot.ScreenSize + pixelOffset;
        var depth = root.Transform.ToLocal(Transform.Position).Z;
        var goal = Transform.Parent!.ToLocal(root.Transform.ToWorld(new(target, depth)));
        if (Vector3.DistanceSquared(goal, Transform.LocalPosition) > 1e-4f)
            Transform.LocalPosition = goal;
    }
}

public enum StretchStyle
{
    None,
    Horizontal,
    Vertical,
    Both,

    /// <summary>Covers the whole screen and keeps the ratio of width to height.</summary>
    FillKeepingRatio,

    /// <summary>Fits into the screen and keeps the ratio of width to height.</summary>
    FitKeepingRatio,
}

/// <summary>Resizes the widget on its object with the screen.</summary>
public sealed class Stretch : Component
{
    public StretchStyle style = StretchStyle.Both;
    public Vector2 relativeSize = Vector2.One;

    /// <summary>Units left free at each side.</summary>
    public Vector2 borderPadding;

    private Vector2? _firstSize;

    protected override void OnEnabled() => Follow();

    protected override void OnLateFrame() => Follow();

    /// <summary>Updates the size of the widget.</summary>
    public void Follow()
    {
        if (Get<Widget>() is not { } widget || style == StretchStyle.None)
            return;
        var first = _firstSize ??= new(widget.width, widget.height);
        var size = WidgetRoot.ScreenSize * relativeSize - 2 * borderPadding;
        var (x, y) = (size.X / first.X, size.Y / first.Y);
        size = style switch
        {
            StretchStyle.Horizontal => size with { Y = widget.height },
            StretchStyle.Vertical => size with { X = widget.width },
            StretchStyle.FillKeepingRatio => first * MathF.Max(x, y),
            StretchStyle.FitKeepingRatio => first * MathF.Min(x, y),
            _ => size,
        };
        // Rounded up, so that no gap remains at the edges, but not for a rounding error.
        widget.width = (int)MathF.Ceiling(size.X - 0.01f);
        widget.height = (int)MathF.Ceiling(size.Y - 0.01f);
    }
}
