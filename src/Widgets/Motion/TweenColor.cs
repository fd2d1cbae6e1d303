using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Motion;

/// <summary>Changes the colour of a widget, or of a sprite in the scene.</summary>
public sealed class TweenColor : Tween<Color>
{
    /// <summary>Leaves the alpha as it is, since something else may be fading it.</summary>
    public bool keepsAlpha;

    public TweenColor() => from = to = Color.White;

    [Momentary]
    public override Color value
    {
        get => Get<Widget>()?.color ?? Get<SpriteRenderer>()?.Color ?? Color.White;
        set
        {
            if (Get<Widget>() is { } widget)
                widget.color = keepsAlpha ? value with { A = widget.alpha } : value;
            else
                Get<SpriteRenderer>()?.Color = value;
        }
    }

    protected override Color Mix(float part) => Color.Lerp(from, to, part);
}
