using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

public enum ScrollMovement
{
    Horizontal,
    Vertical,
    Both,
}

/// <summary>
/// Lets the player move the content of the panel on its object. The panel moves one way and its clip area the other, so
/// the content keeps its places. It runs on real time: a paused game still scrolls.
/// </summary>
public sealed class ScrollView : Component
{
    /// <summary>Share of the speed lost each second once the finger has gone, as an exponent.</summary>
    private const float Friction = 4;

    /// <summary>Friction while the content has left its bounds.</summary>
    private const float EdgeFriction = 25;

    private const float SlowestGlide = 15;
    private const float SpringStrength = 13;

    /// <summary>What remains of a drag that leads beyond the bounds.</summary>
    private const float EdgeResistance = 0.5f;

    private const float WheelSpeed = 900;

    public ScrollMovement movement = ScrollMovement.Vertical;

    /// <summary>The edge that <see cref="ResetPosition"/> goes to, and that short content keeps to.</summary>
    public Pivot contentPivot = Pivot.TopLeft;

    /// <summary>Content that fits as a whole stays where it is.</summary>
    public bool staysIfFits = true;

    public ScrollBar? horizontalScrollBar;
    public ScrollBar? verticalScrollBar;

    /// <summary>The last move brought later content into view: up for vertical views, to the left for horizontal ones.</summary>
    public bool mIsForward;

    public Action? onDragStarted;
    public Action? onDragFinished;

    /// <summary>The content has come to rest after a drag.</summary>
    public Action? onStoppedMoving;

    private Panel? _panel;
    private Bounds? _bounds;
    private bool _barsAreOld;

    /// <summary>Nobody has scrolled it yet: what comes first is shown from its edge.</summary>
    private bool _isNew = true;
    private Vector2 _speed;
    private bool _held;
    private bool _gliding;

    public Panel panel => _panel ??= Owner.GetOrAdd<Panel>();

    public bool isDragging { get; private set; }

    /// <summary>Around all active widgets of the content, in the panel's space. Measured once, until it is invalidated.</summary>
    public Bounds bounds => _bounds ??= WidgetTools.CalculateRelativeWidgetBounds(Owner);

    public bool canMoveHorizontally => movement != ScrollMovement.Vertical;
    public bool canMoveVertically => movement != ScrollMovement.Horizontal;

    /// <summary>There is more content than the view shows.</summary>
    public bool shouldMove
    {
        get
        {
            var (view, content) = (View, bounds);
            return !staysIfFits
                || canMoveHorizontally && content.Size.X > view.Width + 0.5f
                || canMoveVertically && content.Size.Y > view.Height + 0.5f;
        }
    }

    /// <summary>The clip area without its soft edges.</summary>
    private Rect View
    {
        get
        {
            var (box, soft) = (panel.Box, panel.clipSoftness);
            return new(box.X + soft.X, box.Y + soft.Y, box.Width - 2 * soft.X, box.Height - 2 * soft.Y);
        }
    }

    /// <summary>The content has changed: the bounds are measured again when they are needed.</summary>
    public void InvalidateBounds()
    {
        _bounds = null;
        _barsAreOld = true;
    }

    /// <summary>Moves the content by that much.</summary>
    public void Move(Vector3 way)
    {
        _isNew = false;
        Shift(way);
    }

    /// <summary>Shows the content from its edge once it has been laid out, as when it is seen for the first time.</summary>
    public void StartAnew() => _isNew = true;

    /// <summary>Shows the content from the edge that the pivot names.</summary>
    public void ResetPosition()
    {
        Halt();
        InvalidateBounds();
        if (bounds.Size == Vector3.Zero)
            return;
        var part = contentPivot.Part();
        var (view, content) = (View, bounds);
        Shift(new(Allowed(new(
            float.Lerp(view.X - content.Min.X, view.Right - content.Max.X, part.X),
            float.Lerp(view.Y - content.Min.Y, view.Top - content.Max.Y, part.Y))), 0));
        UpdateScrollBars();
    }

    /// <summary>Scrolls to a share of the way: 0 left or top, 1 right or bottom.</summary>
    public void ScrollTo(float x, float y)
    {
        Halt();
        var (view, content) = (View, bounds);
        var right = content.Size.X > view.Width ? float.Lerp(view.X - content.Min.X, view.Right - content.Max.X, x) : 0;
        var up = content.Size.Y > view.Height ? float.Lerp(view.Top - content.Max.Y, view.Y - content.Min.Y, y) : 0;
        Move(new(Allowed(new(right, up)), 0));
    }

    /// <summary>Brings something of the content into view, and as much again before and behind it.</summary>
    public void Reveal(Vector3 middle, Vector2 size)
    {
        InvalidateBounds();
        if (!shouldMove)
            return;
        var (view, place) = (View, Transform.ToLocal(middle));
        Halt();
        Move(new(Allowed(new(Way(place.X, size.X, view.X, view.Right), Way(place.Y, size.Y, view.Y, view.Top))), 0));
        BringBack(instant: true);

        static float Way(float at, float length, float from, float to)
        {
            var reach = MathF.Min(length * 1.5f, (to - from) / 2);
            return Math.Clamp(at, from + reach, to - reach) - at;
        }
    }

    /// <summary>Brings content that has left its bounds back; false when all is in place.</summary>
    public bool BringBack(bool instant)
    {
        var way = Overshoot();
        if (way.Length() < 0.5f)
            return false;
        if (instant)
            Shift(new(way, 0));
        else
            SpringPanel.Begin(Owner, Transform.LocalPosition + new Vector3(way, 0), SpringStrength);
        _speed = Vector2.Zero;
        return true;
    }

    /// <summary>Stops gliding and springing.</summary>
    public void Halt()
    {
        _speed = Vector2.Zero;
        _gliding = false;
        SpringPanel.Stop(Owner);
    }

    /// <summary>A finger has taken hold of the content, or let it go.</summary>
    public void OnPress(bool down)
    {
        if (down)
        {
            InvalidateBounds();
            _held = shouldMove;
            Halt();
            return;
        }
        _held = false;
        if (isDragging)
        {
            isDragging = false;
            onDragFinished?.Invoke();
            _gliding = true;
        }
        BringBack(instant: false);
    }

    /// <summary>The finger that holds the content has moved.</summary>
    public void OnDrag(Vector2 way)
    {
        if (!_held || !IsActive)
            return;
        if (!isDragging)
        {
            isDragging = true;
            onDragStarted?.Invoke();
        }
        var moved = Allowed(way);
        var beyond = Overshoot();
        if (beyond.X != 0)
            moved.X *= EdgeResistance;
        if (beyond.Y != 0)
            moved.Y *= EdgeResistance;
        _speed = Vector2.Lerp(_speed, moved / MathF.Max(RealTime.deltaTime, 0.001f), 0.6f);
        Move(new(moved, 0));
    }

    /// <summary>The wheel was turned by that many notches.</summary>
    public void OnScroll(float notches)
    {
        InvalidateBounds();
        if (!shouldMove)
            return;
        SpringPanel.Stop(Owner);
        _gliding = true;
        _speed += (movement == ScrollMovement.Horizontal ? new Vector2(notches, 0) : new Vector2(0, -notches)) * WheelSpeed;
    }

    /// <summary>Brings the scroll bars in line with what shows.</summary>
    public void UpdateScrollBars()
    {
        _barsAreOld = false;
        if (horizontalScrollBar is null && verticalScrollBar is null)
            return;
        var (view, content) = (View, bounds);
        horizontalScrollBar.Alive()?.Follow(view.X - content.Min.X, view.Width, content.Size.X);
        verticalScrollBar.Alive()?.Follow(content.Max.Y - view.Top, view.Height, content.Size.Y);
    }

    protected override void OnCreated()
    {
        horizontalScrollBar?.onChange.Add(FollowScrollBars);
        verticalScrollBar?.onChange.Add(FollowScrollBars);
    }

    protected override void OnStart() => InvalidateBounds();

    protected override void OnFrame()
    {
        // Grids and tables have laid out their first content by now.
        if (_isNew && bounds.Size != Vector3.Zero)
        {
            _isNew = false;
            ResetPosition();
        }
        if (_barsAreOld)
            UpdateScrollBars();
        if (isDragging)
        {
            // A finger that rests before it lets go throws nothing.
            _speed *= MathF.Exp(-EdgeFriction * RealTime.deltaTime);
            return;
        }
        if (!_gliding)
            return;
        var passed = RealTime.deltaTime;
        Move(new(_speed * passed, 0));
        _speed *= MathF.Exp(-(Overshoot() == Vector2.Zero ? Friction : EdgeFriction) * passed);
        if (_speed.Length() > SlowestGlide)
            return;
        _gliding = false;
        _speed = Vector2.Zero;
        if (!BringBack(instant: false))
            onStoppedMoving?.Invoke();
        else
            Get<SpringPanel>()!.onFinished.Add(() => onStoppedMoving?.Invoke(), oneShot: true);
    }

    private void Shift(Vector3 way)
    {
        if (way == Vector3.Zero)
            return;
        mIsForward = movement == ScrollMovement.Horizontal ? way.X < 0 : way.Y > 0;
        Transform.LocalPosition += way;
        panel.clipOffset -= new Vector2(way.X, way.Y);
        UpdateScrollBars();
    }

    private void FollowScrollBars() =>
        ScrollTo(horizontalScrollBar.Alive()?.value ?? 0, verticalScrollBar.Alive()?.value ?? 0);

    private Vector2 Allowed(Vector2 way) => new(canMoveHorizontally ? way.X : 0, canMoveVertically ? way.Y : 0);

    /// <summary>How far the content has to go to fill the view again. Short content keeps to the edge of its pivot.</summary>
    private Vector2 Overshoot()
    {
        var (view, content) = (View, bounds);
        if (content.Size == Vector3.Zero)
            return Vector2.Zero;
        var part = contentPivot.Part();
        return Allowed(new(
            Back(content.Min.X, content.Max.X, view.X, view.Right, part.X),
            Back(content.Min.Y, content.Max.Y, view.Y, view.Top, part.Y)));
    }

    private static float Back(float low, float high, float from, float to, float part)
    {
        if (high - low <= to - from + 0.5f)
            return float.Lerp(from - low, to - high, part);
        return low > from ? from - low : high < to ? to - high : 0;
    }
}
