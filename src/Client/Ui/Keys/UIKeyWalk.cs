using System.Numerics;
using Zvk.Client.Ui.Pages;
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
/// Lets players use windows without a mouse: arrow keys and Tab move a mark from widget to widget, Enter and Space click the
/// marked one. The mark disappears as soon as the mouse moves.
/// </summary>
public sealed partial class UIKeyWalk : Component
{
    private const float SearchInterval = 0.1f;

    /// <summary>
    /// After its widget has vanished, the mark waits so many seconds before it moves on: as long as windows take to open and close.
    /// </summary>
    private const float VanishedDelay = 0.4f;

    /// <summary>A vanished widget is replaced by another one only within this distance, unless the player presses a key.</summary>
    private const float Nearby = 120;

    /// <summary>How far to scroll a list to bring its next row into view: the height of the highest rows.</summary>
    private const float RowHeight = 400;

    public SceneObject? m_mark;

    private static readonly Vector2 _up = new(0, 1), _down = new(0, -1);

    /// <summary>The space between a widget and the mark around it. A label needs more, because it has no border of its own.</summary>
    private static readonly Vector2 _margin = new(8, 8), _labelMargin = new(24, 14);

    private static UIKeyWalk? _current;

    /// <summary>The widget that was marked last in each window that another one covers now.</summary>
    private readonly Dictionary<UILuaWindow, SceneObject> _lastMarked = [];

    private SceneObject? _marked;
    private UILuaWindow? _window;
    private SceneObject? _ignoredWindow;
    private Vector2 _markedCenter;
    private Widget? _frame;
    private bool _usesKeys;

    private float _searchedAt;
    private float _seenAt;

    private bool HasVanished => Clock.UnscaledTime - _seenAt > VanishedDelay;

    private static SceneObject? FocusedField => EventCamera.selectedObject is { } chosen && chosen.Get<InputField>() is not null ? chosen : null;

    /// <summary>Moves the mark to a widget, but only for a player who is using the keys.</summary>
    public static void Offer(SceneObject place)
    {
        if (_current is { _usesKeys: true } walk)
            walk.Select(place);
    }

    /// <summary>Never marks anything in this window: its arrow keys control something else.</summary>
    public static void Rest(SceneObject window) => _current?._ignoredWindow = window;

    protected override void OnEnabled()
    {
        _current = this;
        EventCamera.leftOver += HandleKey;
    }

    protected override void OnDisabled()
    {
        _current = null;
        EventCamera.leftOver -= HandleKey;
    }

    protected override void OnLateFrame()
    {
        if (Mouse.WasPressed() || Mouse.Delta != Vector2.Zero || Touches.Current.Count > 0)
            _usesKeys = false;
        if (!_usesKeys)
        {
            m_mark?.Active = false;
            return;
        }
        if (FocusedField is { } field && field != _marked)
            Mark(field);
        if (_marked.IsAlive() && IsReachable(_marked, out var center))
            (_markedCenter, _seenAt) = (center, Clock.UnscaledTime);
        else if (HasVanished && Clock.UnscaledTime - _searchedAt > SearchInterval)
            SearchAgain();
        ShowMark();
    }

    private void HandleKey(Key key)
    {
        // A text field uses these keys itself, and all of them while a character is being composed.
        if (TextInput.IsActive && (TextInput.Composition != "" || key is Key.Left or Key.Right or Key.Space))
            return;
        switch (key)
        {
            case Key.Tab:
                if (Keyboard.Shift)
                    Move(_up, Before);
                else
                    Move(_down, After);
                break;
            case Key.Up:
                Move(_up, Nearest);
                break;
            case Key.Down:
                Move(_down, Nearest);
                break;
            case Key.Left:
                Move(new(-1, 0), Nearest);
                break;
            case Key.Right:
                Move(new(1, 0), Nearest);
                break;
            case Key.PageUp:
                Scroll(2);
                break;
            case Key.PageDown:
                Scroll(-2);
                break;
            case Key.Enter or Key.PadEnter or Key.Space when _usesKeys && _marked.IsAlive() && IsReachable(_marked, out _):
                EventCamera.Use(key);
                Press(_marked);
                break;
        }
    }

    /// <summary>
    /// Scrolls what the player reads: an open web page, or the long text of the window. Neither needs to hold anything that could be marked. If
    /// there is none, this scrolls the list around the mark, or else the first one.
    /// </summary>
    private void Scroll(float notches)
    {
        var views = UIWindowManager.Instance?.WindowStackOnTop()?.Owner.GetAllBelow<ScrollView>() ?? [];
        var text = World.FindComponent<PageSheet>()?.view.Get<ScrollView>()
            ?? views.Find(static view => view.shouldMove && view.Owner.Children.Any(static child => child.Get<Label>() is not null));
        (text ?? _marked.Alive()?.GetAbove<ScrollView>() ?? views.FirstOrDefault())?.OnScroll(notches);
    }

    /// <summary>
    /// Moves the mark. The first key only shows it, unless the player can see the position already: in a text field, or in a list
    /// that was opened with the mouse.
    /// </summary>
    private void Move(Vector2 direction, Func<Vector2, SceneObject?> next)
    {
        FindSpots();
        var seen = FocusedField ?? EventCamera.selectedObject?.Get<PopupList>()?.chosenRow;
        if (seen is not null)
            Remember(seen);
        if (IsSpot(_marked))
        {
            var found = _usesKeys || seen is not null ? Next(direction, next) : _marked;
            if (found is null && _backgroundTakesEnter)
                Unmark();
            Select(found);
        }
        else if (!_usesKeys || HasVanished)
            FindAnother(byKey: true);
    }

    /// <summary>Finds the next widget. If it belongs to the same list, the list may have to scroll first.</summary>
    private SceneObject? Next(Vector2 direction, Func<Vector2, SceneObject?> next)
    {
        var found = next(direction);
        if (_marked!.GetAbove<ScrollView>() is not { } view || found?.GetAbove<ScrollView>() == view)
            return found;
        view.Reveal(Transform.ToWorld(new(_markedCenter + direction * RowHeight, 0)), Vector2.Zero);
        FindSpots();
        return _spots.Count == 0 ? null : next(direction);
    }

    private void Press(SceneObject place)
    {
        if (place.Get<InputField>() is { } field)
        {
            field.isSelected = true;
            return;
        }
        // The rows of an open list disappear with the click, so its own widget is marked.
        if (place.GetAbove<PopupList>() is { } list && list.Owner != place)
            Remember(list.Owner);
        EventCamera.Notify(place, PointerEvents.Click);
        // If the click has opened a list, its chosen row is marked.
        Select(place.Get<PopupList>()?.chosenRow);
    }

    private void Select(SceneObject? place)
    {
        if (place is null)
            return;
        Mark(place);
        EventCamera.selectedObject = place;
        place.Get<InputField>()?.SelectLine();
        ScrollView.BringIntoView(place);
    }

    /// <summary>Hides the mark until the next key, so that Enter reaches the background again.</summary>
    private void Unmark()
    {
        _usesKeys = false;
        _marked = EventCamera.selectedObject = null;
    }

    private void Mark(SceneObject place)
    {
        _usesKeys = true;
        Remember(place);
    }

    private void Remember(SceneObject place)
    {
        _marked = place;
        _seenAt = Clock.UnscaledTime;
        _window = place.GetAbove<UILuaWindow>();
    }

    private void SearchAgain()
    {
        _searchedAt = Clock.UnscaledTime;
        FindSpots();
        FindAnother(byKey: false);
    }

    /// <summary>
    /// Marks another widget after a window has opened or closed, or the marked widget has vanished. Unless the player has pressed
    /// a key, it marks none that would come as a surprise.
    /// </summary>
    private void FindAnother(bool byKey)
    {
        if (_spots.Count == 0)
            return;
        if (_marked is not null && _spots.Exists(spot => spot.Place.GetAbove<UILuaWindow>() == _window))
        {
            var near = _spots.MinBy(spot => spot.DistanceTo(_markedCenter));
            if (byKey || (!_backgroundTakesEnter && near.DistanceTo(_markedCenter) < Nearby))
                Select(near.Place);
            return;
        }
        foreach (var covered in _lastMarked.Keys)
        {
            if (covered.IsDestroyed)
                _lastMarked.Remove(covered);
        }
        if (_window is { IsDestroyed: false, IsSettled: true } && _marked.IsAlive())
            _lastMarked[_window] = _marked;
        var window = _spots[0].Place.GetAbove<UILuaWindow>();
        if (window is not null && _lastMarked.Remove(window, out var before) && before is { ActiveInHierarchy: true })
            Select(before);
        else if (byKey || !_backgroundTakesEnter)
            Select(First());
    }

    private void ShowMark()
    {
        var isVisible = _seenAt == Clock.UnscaledTime && FocusedField is null;
        m_mark!.Active = isVisible;
        if (!isVisible || _marked!.Get<BoxCollider2D>() is not { } box)
            return;
        _frame ??= m_mark.GetBelow<Widget>(includeInactive: true)!;
        var (mark, target) = (m_mark.Transform, _marked.Transform);
        mark.Position = target.ToWorld(new(box.offset, 0));
        mark.Rotation = target.Rotation;
        var size = SizeOf(box) + 2 * (_marked.Get<Label>() is null ? _margin : _labelMargin);
        (_frame.width, _frame.height) = ((int)size.X, (int)size.Y);
    }
}
