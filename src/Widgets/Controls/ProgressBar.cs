using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Controls;

public enum BarDirection
{
    LeftToRight,
    RightToLeft,
    BottomToTop,
    TopToBottom,
}

/// <summary>Shows a value between 0 and 1 as a bar.</summary>
public class ProgressBar : Component
{
    /// <summary>Grows with the value. Filled sprites change their fill amount, other widgets their size.</summary>
    public Widget? foreground;

    /// <summary>Gives the length of the track if there is no foreground but only a thumb.</summary>
    public Widget? background;

    /// <summary>Moves with the end of the bar.</summary>
    public SceneObject? thumb;

    public BarDirection fillDirection;

    /// <summary>The number of values that the bar can have, from 0 to 1 at equal distances; 0 or 1 for any value.</summary>
    public int steps;

    public CallbackList onChange = new();

    /// <summary>
    /// The foreground's rectangle when it is full, in its parent's space: x, y, width, height. Unless it is set, the one at first use.
    /// </summary>
    public Vector4 track;

    private float _value;

    public float value
    {
        get => steps > 1 ? MathF.Round(_value * (steps - 1)) / (steps - 1) : _value;
        set => Set(value, notify: true);
    }

    private protected bool IsVertical => fillDirection >= BarDirection.BottomToTop;
    private bool IsInverted => fillDirection is BarDirection.RightToLeft or BarDirection.TopToBottom;

    private Rect Track
    {
        get
        {
            if (track == default)
            {
                var (box, position) = foreground is { } bar ? (bar.Box, bar.Transform.LocalPosition) : (background?.Box ?? default, default);
                track = new(box.X + position.X, box.Y + position.Y, box.Width, box.Height);
            }
            return new(track.X, track.Y, track.Z, track.W);
        }
    }

    public void Set(float share, bool notify)
    {
        var before = value;
        _value = Math.Clamp(share, 0, 1);
        if (!IsActive)
            return;
        Show();
        if (before != value && notify)
            onChange.Run();
    }

    /// <summary>Updates the widgets to the value.</summary>
    public virtual void Show() => ShowPart(0, value);

    protected override void BaseEnabled() => Show();

    private protected void ShowPart(float from, float to)
    {
        var full = Track;
        if (IsInverted)
            (from, to) = (1 - to, 1 - from);
        var part = IsVertical
            ? full with { Y = full.Y + from * full.Height, Height = (to - from) * full.Height }
            : full with { X = full.X + from * full.Width, Width = (to - from) * full.Width };
        if (foreground.IsAlive())
        {
            foreground.Enabled = to > from;
            if (foreground is BasicSprite { type: SpriteType.Filled } picture)
                (picture.fillDirection, picture.fillInverted, picture.fillAmount) = (IsVertical ? FillDirection.Vertical : FillDirection.Horizontal, IsInverted, to - from);
            else
                foreground.SetRectangle(part.X, part.Y, part.Width, part.Height);
        }
        if (!thumb.IsAlive())
            return;
        var end = IsVertical
            ? new Vector3(full.Centre.X, IsInverted ? part.Y : part.Top, 0)
            : new Vector3(IsInverted ? part.X : part.Right, full.Centre.Y, 0);
        var space = foreground?.Transform.Parent ?? Transform;
        thumb.Transform.Position = space.ToWorld(end);
    }

    /// <summary>The pointer's position along the track: 0 at its start, 1 at its end.</summary>
    private protected float PointerShare()
    {
        var full = Track;
        var pointer = (foreground?.Transform.Parent ?? Transform).ToLocal(EventCamera.pointerPosition);
        var share = IsVertical ? (pointer.Y - full.Y) / MathF.Max(1, full.Height) : (pointer.X - full.X) / MathF.Max(1, full.Width);
        return IsInverted ? 1 - share : share;
    }
}

/// <summary>A bar that the player sets by pressing and dragging.</summary>
public class Slider : ProgressBar
{
    /// <summary>Called after each press, drag or key that has set the value, and if the window closes while the slider is held.</summary>
    public CallbackList onDragFinished = new();

    private bool _isPressed;

    public virtual void OnPress(bool down)
    {
        _isPressed = down;
        if (down)
            value = PointerShare();
        else
            onDragFinished.Run();
    }

    public virtual void OnDrag(Vector2 delta) => value = PointerShare();

    public void OnKey(Key key)
    {
        var step = steps > 1 ? 1f / (steps - 1) : 0.125f;
        var change = key switch
        {
            Key.Left when !IsVertical => -step,
            Key.Down when IsVertical => -step,
            Key.Right when !IsVertical => step,
            Key.Up when IsVertical => step,
            _ => 0,
        };
        if (change == 0)
            return;
        EventCamera.Use(key);
        value += change;
        onDragFinished.Run();
    }

    protected override void BaseDisabled()
    {
        if (_isPressed)
            OnPress(false);
    }
}

/// <summary>Shows which part of a scroll view is in view, and scrolls it when it is dragged.</summary>
public sealed class ScrollBar : Slider
{
    private const float ShortestBar = 0.08f;

    private float _grip;

    /// <summary>The share of the content that is in view.</summary>
    [Momentary]
    public float barSize { get; set { field = Math.Clamp(value, ShortestBar, 1); Show(); } } = 1;

    /// <summary>Hides the bar while all of the content is in view.</summary>
    public bool hideWhenNotNeeded = true;

    public override void Show()
    {
        if (!IsActive)
            return;
        var start = value * (1 - barSize);
        ShowPart(start, start + barSize);
    }

    public override void OnPress(bool down)
    {
        if (!down)
        {
            onDragFinished.Run();
            return;
        }
        var (share, start) = (PointerShare(), value * (1 - barSize));
        // Pressed on the bar, it keeps its place under the pointer; pressed beside it, the bar's middle comes there.
        _grip = share >= start && share <= start + barSize ? share - start : barSize / 2;
        OnDrag(default);
    }

    public override void OnDrag(Vector2 delta)
    {
        if (barSize < 1)
            value = (PointerShare() - _grip) / (1 - barSize);
    }

    /// <summary>Shows which part of a length is in view, without calling <see cref="ProgressBar.onChange"/>.</summary>
    internal void Follow(float start, float shown, float length)
    {
        barSize = length > 0 ? shown / length : 1;
        Set(length > shown ? start / (length - shown) : 0, notify: false);
        if (!hideWhenNotNeeded)
            return;
        foreach (var component in Owner.Components)
        {
            if (component is WidgetRectangle rectangle)
                rectangle.alpha = length > shown + 0.5f ? 1 : 0;
        }
    }
}
