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

/// <summary>Shows a share between 0 and 1 as a bar.</summary>
public class ProgressBar : Component
{
    /// <summary>Grows with the value; filled pictures are uncovered, others get longer.</summary>
    public Widget? foreground;

    /// <summary>The whole way; the foreground's first size, when none is set.</summary>
    public Widget? background;

    /// <summary>Sits at the end of the bar.</summary>
    public SceneObject? thumb;

    public BarDirection fillDirection;

    /// <summary>The value keeps to that many steps; 0 or 1 for any value.</summary>
    public int steps;

    public CallbackList onChange = new();

    /// <summary>The foreground's rectangle when it is full, in its parent's space: x, y, width, height. Its first one unless it is set.</summary>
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
                var (box, place) = foreground is { } bar ? (bar.Box, bar.Transform.LocalPosition) : (background?.Box ?? default, default);
                track = new(box.X + place.X, box.Y + place.Y, box.Width, box.Height);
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

    /// <summary>Draws the bar as it stands.</summary>
    public virtual void Show() => ShowPart(0, value);

    protected override void BaseEnabled() => Show();

    private protected void ShowPart(float from, float to)
    {
        var way = Track;
        if (IsInverted)
            (from, to) = (1 - to, 1 - from);
        var part = IsVertical
            ? way with { Y = way.Y + from * way.Height, Height = (to - from) * way.Height }
            : way with { X = way.X + from * way.Width, Width = (to - from) * way.Width };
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
            ? new Vector3(way.Centre.X, IsInverted ? part.Y : part.Top, 0)
            : new Vector3(IsInverted ? part.X : part.Right, way.Centre.Y, 0);
        var space = foreground?.Transform.Parent ?? Transform;
        thumb.Transform.Position = space.ToWorld(end);
    }

    /// <summary>The share of the way at which the pointer stands.</summary>
    private protected float PointerShare()
    {
        var way = Track;
        var place = (foreground?.Transform.Parent ?? Transform).ToLocal(EventCamera.pointerPosition);
        var share = IsVertical ? (place.Y - way.Y) / MathF.Max(1, way.Height) : (place.X - way.X) / MathF.Max(1, way.Width);
        return IsInverted ? 1 - share : share;
    }
}

/// <summary>A bar that the player sets by pressing and dragging.</summary>
public class Slider : ProgressBar
{
    public CallbackList onDragFinished = new();

    public virtual void OnPress(bool down)
    {
        if (down)
            value = PointerShare();
        else
            onDragFinished.Run();
    }

    public virtual void OnDrag(Vector2 way) => value = PointerShare();

    public void OnKey(Key key)
    {
        var step = steps > 1 ? 1f / (steps - 1) : 0.125f;
        var way = key switch
        {
            Key.Left when !IsVertical => -step,
            Key.Down when IsVertical => -step,
            Key.Right when !IsVertical => step,
            Key.Up when IsVertical => step,
            _ => 0,
        };
        if (way == 0)
            return;
        EventCamera.Use(key);
        value += way;
    }
}

/// <summary>Shows which part of something long is in view, and leads to the others.</summary>
public sealed class ScrollBar : Slider
{
    private const float ShortestBar = 0.08f;

    private float _grip;

    /// <summary>The share that is in view.</summary>
    [Momentary]
    public float barSize { get; set { field = Math.Clamp(value, ShortestBar, 1); Show(); } } = 1;

    /// <summary>Stays away while all is in view.</summary>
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
        // Taken by the bar itself, it stays under the finger; beside it, it comes there.
        _grip = share >= start && share <= start + barSize ? share - start : barSize / 2;
        OnDrag(default);
    }

    public override void OnDrag(Vector2 way)
    {
        if (barSize < 1)
            value = (PointerShare() - _grip) / (1 - barSize);
    }

    /// <summary>Shows a part of a length without telling anyone.</summary>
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
