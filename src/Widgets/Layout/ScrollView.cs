using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

public enum ScrollMovement
{
    Horizontal,
    Vertical,
    Both,
}

/// <summary>
/// Lets the player scroll the content of the panel on its object. The panel moves and its clip area moves the opposite way, so that the
/// content keeps its local positions. It runs on real time: a paused game still scrolls.
/// </summary>
public sealed class ScrollView : Component
{
    /// <summary>After the release, the speed is multiplied by e^(-Friction) each second.</summary>
    private const float Friction = 4;

    /// <summary>The friction while the content is beyond its bounds.</summary>
    private const float EdgeFriction = 25;

    private const float SlowestGlide = 15;
    private const float SpringStrength = 13;

    /// <summary>The share of a drag that counts while the content is beyond its bounds.</summary>
    private const float EdgeResistance = 0.5f;

    private const float WheelSpeed = 900;

    public ScrollMovement movement = ScrollMovement.Vertical;

    /// <summary>The edge that <see cref="ResetPosition"/> scrolls to. Content smaller than the view stays there.</summary>
    public Pivot contentPivot = Pivot.TopLeft;

    /// <summary>Content that fits into the view can't be scrolled.</summary>
    public bool staysIfFits = true;

    public ScrollBar? horizontalScrollBar;
    public ScrollBar? verticalScrollBar;

    /// <summary>
    /// Whether the last movement brought later content into view: up for vertical views, to the left for horizontal ones.
    /// </summary>
    public bool mIsForward;

    public Action? onDragStarted;
    public Action? onDragFinished;

    /// <summary>Called when the content has come to rest after a drag.</summary>
    public Action? onStoppedMoving;

    private Panel? _panel;
    private Bounds? _bounds;
    private bool _areBarsOutdated;
    private Vector2 _speed;
    private bool _isHeld;
    private bool _isGliding;
    private Vector3 _dragStart;

    /// <summary>The spring that a press has stopped. Unless the content is moved meanwhile, it goes on after the release.</summary>
    private SpringPanel? _stopped;

    public Panel panel => _panel ??= Owner.GetOrAdd<Panel>();

    public bool isDragging { get; private set; }

    /// <summary>Not scrolled yet: as soon as there is content, it is shown from its edge.</summary>
    internal bool IsNew { get; set; } = true;

    /// <summary>Whether the content is where it is going to stay unless somebody moves it.</summary>
    internal bool IsAtRest => !IsNew && !_isHeld && !_isGliding && !IsHandOn(horizontalScrollBar) && !IsHandOn(verticalScrollBar)
        && Get<SpringPanel>() is not { Enabled: true };

    /// <summary>
    /// The box around all active widgets of the content, in the panel's space. With a <see cref="CenterOnChild"/> it leaves room around the
    /// outermost pages, so that these can be centred too. Measured once, until it is invalidated.
    /// </summary>
    public Bounds bounds => _bounds ??= Measure();

    public bool canMoveHorizontally => movement != ScrollMovement.Vertical;
    public bool canMoveVertically => movement != ScrollMovement.Horizontal;

    /// <summary>Whether there is anything to scroll.</summary>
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

    /// <summary>Brings a child of its object to the middle whenever the content comes to rest; null for most views.</summary>
    internal CenterOnChild? Pages
    {
        get;
        set
        {
            field = value;
            InvalidateBounds();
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

    /// <summary>To be called when the content has changed: the bounds are measured again when they are needed.</summary>
    public void InvalidateBounds()
    {
        _bounds = null;
        _areBarsOutdated = true;
    }

    /// <summary>Scrolls the content by a distance in units.</summary>
    public void Move(Vector3 delta)
    {
        IsNew = false;
        Shift(delta);
    }

    /// <summary>Shows the content from its edge again once it has been laid out, as at the first time.</summary>
    public void StartAnew() => IsNew = true;

    /// <summary>Scrolls to the edge that <see cref="contentPivot"/> names.</summary>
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

    /// <summary>Scrolls to a share of the content: 0 is left or top, 1 is right or bottom.</summary>
    public void ScrollTo(float x, float y)
    {
        Halt();
        var (view, content) = (View, bounds);
        var right = content.Size.X > view.Width ? float.Lerp(view.X - content.Min.X, view.Right - content.Max.X, x) : 0;
        var up = content.Size.Y > view.Height ? float.Lerp(view.Top - content.Max.Y, view.Y - content.Min.Y, y) : 0;
        Move(new(Allowed(new(right, up)), 0));
    }

    /// <summary>Scrolls an object into view if it lies in a scroll view: for players who reach it with the keys.</summary>
    public static void BringIntoView(SceneObject place)
    {
        if (place.GetAbove<ScrollView>() is not { } view || place.Get<BoxCollider2D>() is not { } box)
            return;
        if (!view.Pages.IsAlive() || place.GetAbove<CenterOnChild>() is not { } pages)
            view.Reveal(place.Transform.ToWorld(new(box.offset, 0)), box.size);
        else if (pages.PageOf(place) is var page && page != pages.centeredObject)
            pages.CenterOn(page);
    }

    /// <summary>Scrolls an item into view, with as much content again before and behind it. Its middle is given in the world.</summary>
    public void Reveal(Vector3 middle, Vector2 size)
    {
        InvalidateBounds();
        if (!shouldMove)
            return;
        var (view, centre) = (View, Transform.ToLocal(middle));
        Halt();
        Move(new(Allowed(new(Distance(centre.X, size.X, view.X, view.Right), Distance(centre.Y, size.Y, view.Y, view.Top))), 0));
        BringBack(instant: true);

        static float Distance(float at, float length, float from, float to)
        {
            var reach = MathF.Min(length * 1.5f, (to - from) / 2);
            return Math.Clamp(at, from + reach, to - reach) - at;
        }
    }

    /// <summary>Moves content that has left its bounds back; false if it is within them.</summary>
    public bool BringBack(bool instant)
    {
        var shift = Overshoot();
        if (shift.Length() < 0.5f)
            return false;
        if (instant)
            Shift(new(shift, 0));
        else
            SpringPanel.Begin(Owner, Transform.LocalPosition + new Vector3(shift, 0), SpringStrength);
        _speed = Vector2.Zero;
        return true;
    }

    /// <summary>Stops gliding and springing.</summary>
    public void Halt()
    {
        _speed = Vector2.Zero;
        _isGliding = false;
        SpringPanel.Stop(Owner);
    }

    /// <summary>The content was pressed or released.</summary>
    public void OnPress(bool down)
    {
        if (down)
        {
            InvalidateBounds();
            _isHeld = shouldMove;
            _stopped = Get<SpringPanel>() is { Enabled: true } spring ? spring : null;
            Halt();
            return;
        }
        _isHeld = false;
        if (isDragging)
        {
            isDragging = false;
            Pages.Alive()?.EndDrag(this, Transform.LocalPosition - _dragStart);
            onDragFinished?.Invoke();
            _isGliding = true;
        }
        if (!BringBack(instant: false))
            _stopped.Alive()?.Enabled = true;
    }

    /// <summary>The pointer that pressed the content has moved.</summary>
    public void OnDrag(Vector2 delta)
    {
        if (!_isHeld || !IsActive)
            return;
        if (!isDragging)
        {
            isDragging = true;
            _dragStart = Transform.LocalPosition;
            onDragStarted?.Invoke();
        }
        var moved = Allowed(delta);
        var overshoot = Overshoot();
        if (overshoot.X != 0)
            moved.X *= EdgeResistance;
        if (overshoot.Y != 0)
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
        // In a long list, a row that leaves the view is filled with another record. A PopupList that is open in it would then change that one.
        EventCamera.selectedObject.Alive()?.GetAbove<PopupList>()?.Close();
        SpringPanel.Stop(Owner);
        _isGliding = true;
        _speed += (movement == ScrollMovement.Horizontal ? new Vector2(notches, 0) : new Vector2(0, -notches)) * WheelSpeed;
    }

    /// <summary>Updates the scroll bars to the part of the content that is in view.</summary>
    public void UpdateScrollBars()
    {
        _areBarsOutdated = false;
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

    protected override void OnDisabled()
    {
        // A view that is hidden during a drag gets no release. Once it is shown again, it brings its content back into the bounds.
        _isGliding |= isDragging;
        _isHeld = isDragging = false;
        _speed = Vector2.Zero;
    }

    protected override void OnFrame()
    {
        // Grids and tables have laid out their first content by now.
        if (IsNew && bounds.Size != Vector3.Zero)
            Begin();
        if (_areBarsOutdated)
            UpdateScrollBars();
        if (isDragging)
        {
            // The speed falls while the finger rests, so that releasing it then throws nothing.
            _speed *= MathF.Exp(-EdgeFriction * RealTime.deltaTime);
            return;
        }
        if (!_isGliding)
            return;
        var seconds = RealTime.deltaTime;
        Move(new(_speed * seconds, 0));
        _speed *= MathF.Exp(-(Overshoot() == Vector2.Zero ? Friction : EdgeFriction) * seconds);
        if (_speed.Length() > SlowestGlide)
            return;
        _isGliding = false;
        _speed = Vector2.Zero;
        if (!BringBack(instant: false))
            onStoppedMoving?.Invoke();
        else
            Get<SpringPanel>()!.onFinished.Add(() => onStoppedMoving?.Invoke(), oneShot: true);
    }

    private void Begin()
    {
        // A list that reuses its objects begins with its first items. An endless one then also gets some before them.
        var list = Owner.GetBelow<WrapContent>();
        list?.ResetPositions();
        IsNew = false;
        ResetPosition();
        list?.Wrap();
        // The page in the middle may show another record than before.
        Pages.Alive()?.Recenter();
    }

    private Bounds Measure()
    {
        var content = WidgetTools.CalculateRelativeWidgetBounds(Owner);
        if (!Pages.IsAlive() || content.Size == Vector3.Zero)
            return content;
        var (low, high) = (content.Min, content.Max);
        var room = new Vector3(View.Width, View.Height, 0) / 2;
        foreach (var page in Pages.Owner.Children)
        {
            if (!page.Active)
                continue;
            var centre = Transform.ToLocal(page.Transform.Position);
            (low, high) = (Vector3.Min(low, centre - room), Vector3.Max(high, centre + room));
        }
        return Bounds.Between(low, high);
    }

    private void Shift(Vector3 delta)
    {
        if (delta == Vector3.Zero)
            return;
        _stopped = null;
        mIsForward = movement == ScrollMovement.Horizontal ? delta.X < 0 : delta.Y > 0;
        Transform.LocalPosition += delta;
        panel.clipOffset -= new Vector2(delta.X, delta.Y);
        UpdateScrollBars();
    }

    private static bool IsHandOn(ScrollBar? bar) => bar.IsAlive() && EventCamera.IsHandOn(bar.Owner);

    private void FollowScrollBars() =>
        ScrollTo(horizontalScrollBar.Alive()?.value ?? 0, verticalScrollBar.Alive()?.value ?? 0);

    private Vector2 Allowed(Vector2 delta) => new(canMoveHorizontally ? delta.X : 0, canMoveVertically ? delta.Y : 0);

    /// <summary>
    /// How far the content must move to be within its bounds again. Content smaller than the view moves to the edge of its pivot.
    /// </summary>
    private Vector2 Overshoot()
    {
        var (view, content) = (View, bounds);
        if (content.Size == Vector3.Zero)
            return Vector2.Zero;
        var part = contentPivot.Part();
        return Allowed(new(
            ShiftInto(content.Min.X, content.Max.X, view.X, view.Right, part.X),
            ShiftInto(content.Min.Y, content.Max.Y, view.Y, view.Top, part.Y)));
    }

    private static float ShiftInto(float min, float max, float from, float to, float part)
    {
        if (max - min <= to - from + 0.5f)
            return float.Lerp(from - min, to - max, part);
        return min > from ? from - min : max < to ? to - max : 0;
    }
}
