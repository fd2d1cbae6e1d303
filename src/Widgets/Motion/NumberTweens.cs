/*
 * Animates single numbers of components on the same object: alpha, size, camera view, volume and
 * sprite fill. Mix turns a part of the way into a number between from and to, and the value
 * property reads or writes that number on its component. Without that component, reading gives a
 * fixed number and writing does nothing. Constructors set from and to alike, so the number stays
 * constant until one of them is changed.
 */
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Motion;

/// <summary>A tween of a plain number.</summary>
public abstract class NumberTween : Tween<float>
{
    /// <summary>
    /// The part isn't clamped here: from 10 to 20, a part of 1.2 gives 22.
    /// </summary>
    protected override float Mix(float part) => from + (to - from) * part;
}

/// <summary>Fades a widget or a panel, with all below it.</summary>
public sealed class TweenAlpha : NumberTween
{
    private WidgetRectangle? _target;

    public TweenAlpha() => from = to = 1;

    [Momentary]
    public override float value
    {
        get => Target?.alpha ?? 1;
        set
        {
            if (Target is { } target)
                target.alpha = value;
        }
    }

    /// <summary>
    /// Kept once found; while there is none, each access looks again.
    /// </summary>
    private WidgetRectangle? Target => _target ??= Get<WidgetRectangle>();
}

public sealed class TweenWidth : NumberTween
{
    public TweenWidth() => from = to = 100;

    [Momentary]
    public override float value
    {
        get => Get<Widget>()?.width ?? 0;
        // Widths are whole units, and halves round to the even number: 100.5 becomes 100.
        set => Get<Widget>()?.width = (int)MathF.Round(value);
    }
}

public sealed class TweenHeight : NumberTween
{
    public TweenHeight() => from = to = 100;

    [Momentary]
    public override float value
    {
        get => Get<Widget>()?.height ?? 0;
        set => Get<Widget>()?.height = (int)MathF.Round(value);
    }
}

public sealed class TweenFieldOfView : NumberTween
{
    public TweenFieldOfView() => from = to = 45;

    [Momentary]
    public override float value
    {
        get => Get<Camera>()?.FieldOfView ?? 0;
        set => Get<Camera>()?.FieldOfView = value;
    }
}

public sealed class TweenOrthographicSize : NumberTween
{
    public TweenOrthographicSize() => from = to = 1;

    [Momentary]
    public override float value
    {
        get => Get<Camera>()?.OrthographicSize ?? 0;
        set => Get<Camera>()?.OrthographicSize = value;
    }
}

public sealed class TweenVolume : NumberTween
{
    public TweenVolume() => from = to = 1;

    [Momentary]
    public override float value
    {
        get => Get<AudioSource>()?.Volume ?? 0;
        set => Get<AudioSource>()?.Volume = value;
    }
}

/// <summary>Fills a sprite several times over: from 0 to 2.5 twice and then half. At whole numbers it is empty.</summary>
public sealed class TweenFillAmountUnlimited : NumberTween
{
    private BasicSprite?[]? _targets;

    public TweenFillAmountUnlimited() => from = to = 1;

    [Momentary]
    public override float value
    {
        // Reads the fill of the first sprite found, not the number set: 0.5 after 2.5.
        get => Targets.FirstOrDefault(static target => target is not null)?.fillAmount ?? 0;
        set
        {
            foreach (var target in Targets)
                target?.fillAmount = value % 1;
        }
    }

    /// <summary>
    /// Looked up once, missing ones included: a sprite widget added after the first access isn't
    /// filled.
    /// </summary>
    private BasicSprite?[] Targets => _targets ??= [Get<SpriteWidget>(), Get<TextureWidget>()];

    /// <summary>
    /// An overshoot would wrap round in the remainder: from 0 to 2.5, a part of 1.3 would give 3.25
    /// and show a quarter instead of half.
    /// </summary>
    protected override float Mix(float part) => base.Mix(Math.Clamp(part, 0, 1));
}
