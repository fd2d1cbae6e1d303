using System.Numerics;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Keys;

/// <summary>
/// Leads whoever has no mouse to all that can be touched: arrows and Tab go on, Enter and Space press. A mark shows where one is,
/// until the mouse moves.
/// </summary>
public sealed partial class UIKeyWalk : Component
{
    private const float LookAgainAfter = 0.1f;

    /// <summary>Seconds that windows take to come and go; meanwhile the mark waits.</summary>
    private const float Patience = 0.4f;

    /// <summary>What takes the place of something that went lies no farther away.</summary>
    private const float Nearby = 120;

    /// <summary>The highest rows of a list are as high as that.</summary>
    private const float Row = 400;

    public SceneObject? m_mark;

    private static readonly Vector2 _up = new(0, 1), _down = new(0, -1);

    /// <summary>Bare words have no border of their own that keeps the mark off them.</summary>
    private static readonly Vector2 _margin = new(8, 8), _marginOfWords = new(24, 14);

    private static UIKeyWalk? _current;

    /// <summary>Where the player was in windows that others cover now.</summary>
    private readonly Dictionary<UILuaWindow, SceneObject> _left = [];

    private SceneObject? _here;
    private UILuaWindow? _window;
    private SceneObject? _steered;
    private Vector2 _middle;
    private Widget? _frame;
    private bool _isOn;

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

    /// <summary>Leads to nothing in a window whose keys steer something else.</summary>
    public static void Rest(SceneObject window) => _current?._steered = window;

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

    /// <summary>The first key only shows where one is, unless that is seen already: in a field, or in a list that the mouse has opened.</summary>
    private void Go(Vector2 way, Func<Vector2, SceneObject?> next)
    {
        Look();
        var seen = Field ?? EventCamera.selectedObject?.Get<PopupList>()?.chosenRow;
        if (seen is not null)
            Remember(seen);
        if (IsSpot(_here))
            Select(_isOn || seen is not null ? Next(way, next) : _here);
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
        // The next key leads from what is chosen to its neighbours.
        Select(place.Get<PopupList>()?.chosenRow);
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
        var size = SizeOf(box) + 2 * (_here.Get<Label>() is null ? _margin : _marginOfWords);
        (_frame.width, _frame.height) = ((int)size.X, (int)size.Y);
    }
}
