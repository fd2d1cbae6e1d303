using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui;

/// <summary>
/// Leads whoever has no mouse to all that can be touched: arrows and Tab go on, Enter and Space press. A mark shows where one is,
/// until the mouse moves.
/// </summary>
public sealed class UIKeyWalk : Component
{
    private const float LookAgainAfter = 0.1f;

    /// <summary>Seconds that windows take to come and go; meanwhile the mark waits.</summary>
    private const float Patience = 0.4f;

    /// <summary>What takes the place of something that went lies no farther away.</summary>
    private const float Nearby = 120;

    /// <summary>The highest rows of a list are as high as that.</summary>
    private const float Row = 400;

    /// <summary>Things whose middles are as high as that stand in one line.</summary>
    private const float LineHeight = 40;

    /// <summary>A share of the screen's height: whoever is larger is the ground that others stand on.</summary>
    private const float Ground = 0.9f;

    private const int Margin = 8;

    /// <summary>Something that can be touched now, and the area it takes.</summary>
    private readonly record struct Spot(SceneObject Place, Vector2 Middle, Vector2 Half)
    {
        public float AwayFrom(Vector2 point) => Vector2.Max(Vector2.Abs(point - Middle) - Half, Vector2.Zero).Length();

        /// <summary>Infinitely far for what lies in another direction.</summary>
        public float WayTo(Spot other, Vector2 way)
        {
            var away = other.Middle - Middle;
            var gap = Vector2.Max(Vector2.Abs(away) - Half - other.Half, Vector2.Zero);
            var (along, aside) = way.X == 0 ? (gap.Y, gap.X) : (gap.X, gap.Y);
            return Vector2.Dot(away, way) <= 1 || aside > along ? float.PositiveInfinity : along + 2 * aside + away.Length() / 4;
        }
    }

    public SceneObject? m_mark;

    private static readonly Vector2 _up = new(0, 1), _down = new(0, -1);

    private static UIKeyWalk? _current;

    private readonly List<Spot> _spots = [];

    /// <summary>Where the player was in windows that others cover now.</summary>
    private readonly Dictionary<UILuaWindow, SceneObject> _left = [];

    private SceneObject? _here;
    private UILuaWindow? _window;
    private Vector2 _middle;
    private Widget? _frame;
    private bool _isOn;

    /// <summary>Enter means the whole screen: it goes on in a cartoon, for example.</summary>
    private bool _groundAnswers;

    private float _lookedAt;
    private float _seenAt;

    private bool HasGone => Clock.UnscaledTime - _seenAt > Patience;

    private static SceneObject? Field => EventCamera.selectedObject is { } chosen && chosen.Get<InputField>() is not null ? chosen : null;

    /// <summary>Leads whoever uses the keys to what matters now; others see nothing of it.</summary>
    public static void Offer(SceneObject place)
    {
        if (_current is { _isOn: true } walk)
            walk.Select(place);
    }

    /// <summary>No mark until an arrow or Tab is pressed again: the keys steer something else now.</summary>
    public static void Rest() => _current?._isOn = false;

    protected override void OnEnabled()
    {
        _current = this;
        EventCamera.leftOver += Hear;
    }

    protected override void OnDisabled()
    {
        _current = null;
        EventCamera.leftOver -= Hear;
    }

    protected override void OnLateFrame()
    {
        if (Mouse.WasPressed() || Mouse.Delta != Vector2.Zero || Touches.Current.Count > 0)
            _isOn = false;
        if (!_isOn)
        {
            m_mark?.Active = false;
            return;
        }
        if (Field is { } field && field != _here)
            Stand(field);
        if (_here.IsAlive() && IsOpen(_here, out var middle))
            (_middle, _seenAt) = (middle, Clock.UnscaledTime);
        else if (HasGone && Clock.UnscaledTime - _lookedAt > LookAgainAfter)
            LookElsewhere();
        ShowMark();
    }

    private void Hear(Key key)
    {
        // These are the field's own, or mean something to whoever composes a character.
        if (TextInput.IsActive && (TextInput.Composition != "" || key is Key.Left or Key.Right or Key.Space))
            return;
        switch (key)
        {
            case Key.Tab:
                if (Keyboard.Shift)
                    Go(_up, Before);
                else
                    Go(_down, After);
                break;
            case Key.Up:
                Go(_up, Nearest);
                break;
            case Key.Down:
                Go(_down, Nearest);
                break;
            case Key.Left:
                Go(new(-1, 0), Nearest);
                break;
            case Key.Right:
                Go(new(1, 0), Nearest);
                break;
            case Key.PageUp:
                Scroll(2);
                break;
            case Key.PageDown:
                Scroll(-2);
                break;
            case Key.Enter or Key.PadEnter or Key.Space when _isOn && _here.IsAlive() && IsOpen(_here, out _):
                EventCamera.Use(key);
                Press(_here);
                break;
        }
    }

    /// <summary>Lists and letters may hold more to read than to touch.</summary>
    private void Scroll(float notches)
    {
        var view = _here.Alive()?.GetAbove<ScrollView>() ?? UIWindowManager.Instance?.WindowStackOnTop()?.Owner.GetBelow<ScrollView>();
        view?.OnScroll(notches);
    }

    /// <summary>The first key only shows where one is.</summary>
    private void Go(Vector2 way, Func<Vector2, SceneObject?> next)
    {
        Look();
        if (Field is { } field)
            Remember(field);
        if (IsSpot(_here))
            Select(_isOn || Field is not null ? Next(way, next) : _here);
        else if (!_isOn || HasGone)
            FindAnother(isAsked: true);
    }

    /// <summary>What follows in a list may not be in view yet.</summary>
    private SceneObject? Next(Vector2 way, Func<Vector2, SceneObject?> next)
    {
        var found = next(way);
        if (_here!.GetAbove<ScrollView>() is not { } view || found?.GetAbove<ScrollView>() == view)
            return found;
        view.Reveal(Transform.ToWorld(new(_middle + way * Row, 0)), Vector2.Zero);
        Look();
        return _spots.Count == 0 ? null : next(way);
    }

    private void Press(SceneObject place)
    {
        if (place.Get<InputField>() is { } field)
        {
            field.isSelected = true;
            return;
        }
        // A row of an open list goes with the choice.
        if (place.GetAbove<PopupList>() is { } list && list.Owner != place)
            Remember(list.Owner);
        EventCamera.Notify(place, PointerEvents.Click);
    }

    private void Select(SceneObject? place)
    {
        if (place is null)
            return;
        Stand(place);
        EventCamera.selectedObject = place;
        place.Get<InputField>()?.SelectAll();
        if (place.GetAbove<ScrollView>() is { } view && place.Get<BoxCollider2D>() is { } box)
            view.Reveal(place.Transform.ToWorld(new(box.offset, 0)), box.size);
    }

    private void Stand(SceneObject place)
    {
        _isOn = true;
        Remember(place);
    }

    private void Remember(SceneObject place)
    {
        _here = place;
        _seenAt = Clock.UnscaledTime;
        _window = place.GetAbove<UILuaWindow>();
    }

    private void LookElsewhere()
    {
        _lookedAt = Clock.UnscaledTime;
        Look();
        FindAnother(isAsked: false);
    }

    /// <summary>
    /// A window has opened or closed, or what was marked has gone. Unless the player asks, nothing is marked where it would surprise.
    /// </summary>
    private void FindAnother(bool isAsked)
    {
        if (_spots.Count == 0)
            return;
        if (_here is not null && _spots.Exists(spot => spot.Place.GetAbove<UILuaWindow>() == _window))
        {
            var near = _spots.MinBy(spot => spot.AwayFrom(_middle));
            if (isAsked || near.AwayFrom(_middle) < Nearby)
                Select(near.Place);
            return;
        }
        foreach (var gone in _left.Keys)
        {
            if (gone.IsDestroyed)
                _left.Remove(gone);
        }
        if (_window is { IsDestroyed: false, IsSettled: true } && _here.IsAlive())
            _left[_window] = _here;
        var window = _spots[0].Place.GetAbove<UILuaWindow>();
        if (window is not null && _left.Remove(window, out var before) && before is { ActiveInHierarchy: true })
            Select(before);
        else if (isAsked || !_groundAnswers)
            Select(First());
    }

    private bool IsSpot(SceneObject? place) => _spots.Exists(spot => spot.Place == place);

    /// <summary>What the window has chosen itself or Enter would press, else the first of a list, else what lies in the middle.</summary>
    private SceneObject? First() =>
        _spots.Find(static spot => spot.Place == EventCamera.selectedObject).Place
        ?? _spots.Find(static spot => HearsEnter(spot.Place)).Place
        ?? _spots.Find(static spot => spot.Place.GetAbove<ScrollView>() is not null).Place
        ?? _spots.MinBy(static spot => spot.Middle.Length()).Place;

    private static bool HearsEnter(SceneObject place) =>
        place.Get<KeyBinding>() is { keyCode: Key.Enter } || place.Get<UIKeyResponser>() is { m_keyCode: Key.Enter };

    private SceneObject? After(Vector2 way) => _spots[(_spots.FindIndex(spot => spot.Place == _here) + 1) % _spots.Count].Place;

    private SceneObject? Before(Vector2 way) => _spots[(_spots.FindIndex(spot => spot.Place == _here) + _spots.Count - 1) % _spots.Count].Place;

    private SceneObject? Nearest(Vector2 way)
    {
        var here = _spots.Find(spot => spot.Place == _here);
        var best = _spots.MinBy(spot => here.WayTo(spot, way));
        return float.IsFinite(here.WayTo(best, way)) ? best.Place : null;
    }

    /// <summary>All that can be touched now, in the order in which one reads.</summary>
    private void Look()
    {
        _spots.Clear();
        _groundAnswers = false;
        foreach (var box in BoxCollider2D.All)
        {
            if (IsGround(box))
                _groundAnswers |= HearsEnter(box.Owner);
            else if (Answers(box.Owner) && IsOpen(box.Owner, out var middle))
                _spots.Add(new(box.Owner, middle, SizeOf(box) / 2));
        }
        _spots.Sort(static (one, other) => other.Middle.Y.CompareTo(one.Middle.Y));
        for (int from = 0, to; from < _spots.Count; from = to)
        {
            for (to = from + 1; to < _spots.Count && _spots[from].Middle.Y - _spots[to].Middle.Y < LineHeight;)
                to++;
            _spots.Sort(from, to - from, Comparer<Spot>.Create(static (one, other) => one.Middle.X.CompareTo(other.Middle.X)));
        }
    }

    private Vector2 SizeOf(BoxCollider2D box)
    {
        var scale = box.Transform.Scale / Transform.Scale;
        return box.size * new Vector2(scale.X, scale.Y);
    }

    private static bool IsGround(BoxCollider2D box) => box.size.Y > UIBaseProcess.DesignHeight * Ground;

    private static bool Answers(SceneObject place)
    {
        foreach (var component in place.Components)
        {
            if (component is EventListener { onClick: not null } or Button or Toggle or PopupList or InputField || component is Slider and not ScrollBar)
                return true;
        }
        return false;
    }

    /// <summary>A finger could touch it: in its middle, or near its left edge.</summary>
    private bool IsOpen(SceneObject place, out Vector2 middle)
    {
        middle = default;
        if (!place.ActiveInHierarchy || place.Get<BoxCollider2D>() is not { IsActive: true } box || EventCamera.current is not { camera: { } eye } events)
            return false;
        if (IsGround(box) || !EventCamera.IsReady(place))
            return false;
        var inside = Transform.ToLocal(place.Transform.ToWorld(new(box.offset, 0)));
        middle = new(inside.X, inside.Y);
        var screen = new Vector2(UIBaseProcess.AdaptedAspect, 1) * UIBaseProcess.DesignHeight / 2;
        return MathF.Abs(middle.X) < screen.X && MathF.Abs(middle.Y) < screen.Y && (IsOnTop(0) || IsOnTop(-0.4f));

        bool IsOnTop(float aside)
        {
            var point = eye.WorldToScreen(place.Transform.ToWorld(new(box.offset.X + aside * box.size.X, box.offset.Y, 0)));
            return events.Find(new(point.X, point.Y)) == place;
        }
    }

    private void ShowMark()
    {
        var isSeen = _seenAt == Clock.UnscaledTime && Field is null;
        m_mark!.Active = isSeen;
        if (!isSeen || _here!.Get<BoxCollider2D>() is not { } box)
            return;
        _frame ??= m_mark.GetBelow<Widget>(includeInactive: true)!;
        var (way, shape) = (m_mark.Transform, _here.Transform);
        way.Position = shape.ToWorld(new(box.offset, 0));
        way.Rotation = shape.Rotation;
        var size = SizeOf(box);
        (_frame.width, _frame.height) = ((int)size.X + 2 * Margin, (int)size.Y + 2 * Margin);
    }
}
