using System.Numerics;
using Zvk.Client.Ui.RichText;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Keys;

// Finds the widgets that can be clicked now, and the neighbours of the marked one.
public sealed partial class UIKeyWalk
{
    /// <summary>Widgets whose centres differ less than this in height stand in one line.</summary>
    private const float LineHeight = 40;

    /// <summary>Boxes that are higher than this share of the screen are background: the mark never goes to them.</summary>
    private const float BackgroundHeight = 0.9f;

    /// <summary>
    /// A widget that can be clicked now, with the centre and half the size of its box, both in the space of <see cref="UIKeyWalk"/>.
    /// </summary>
    private readonly record struct Spot(SceneObject Place, Vector2 Center, Vector2 HalfSize)
    {
        public float DistanceTo(Vector2 point) => Vector2.Max(Vector2.Abs(point - Center) - HalfSize, Vector2.Zero).Length();

        /// <summary>
        /// How far another widget is for somebody who presses an arrow key: what lies aside counts more. Infinite if
        /// it doesn't lie in that direction.
        /// </summary>
        public float CostTo(Spot other, Vector2 direction)
        {
            var away = other.Center - Center;
            var gap = Vector2.Max(Vector2.Abs(away) - HalfSize - other.HalfSize, Vector2.Zero);
            var (along, aside) = direction.X == 0 ? (gap.Y, gap.X) : (gap.X, gap.Y);
            return Vector2.Dot(away, direction) <= 1 || aside > along ? float.PositiveInfinity : along + 2 * aside + away.Length() / 4;
        }
    }

    private readonly List<Spot> _spots = [];

    /// <summary>A background box reacts to Enter, for example to go on in a cartoon.</summary>
    private bool _backgroundTakesEnter;

    private bool IsSpot(SceneObject? place) => _spots.Exists(spot => spot.Place == place);

    /// <summary>
    /// Where the mark begins in a window: at the selected widget, else at the one that reacts to Enter, else at the first in a
    /// list, else at the one nearest to the centre.
    /// </summary>
    private SceneObject? First() =>
        _spots.Find(static spot => spot.Place == EventCamera.selectedObject).Place
        ?? _spots.Find(static spot => TakesEnter(spot.Place)).Place
        ?? _spots.Find(static spot => spot.Place.GetAbove<ScrollView>() is not null).Place
        ?? _spots.MinBy(static spot => spot.Center.Length()).Place;

    private static bool TakesEnter(SceneObject place) =>
        place.Get<KeyBinding>() is { keyCode: Key.Enter } || place.Get<UIKeyResponser>() is { m_keyCode: Key.Enter };

    private SceneObject? After(Vector2 direction) => SpotAt(_spots.FindIndex(spot => spot.Place == _marked) + 1);

    private SceneObject? Before(Vector2 direction) => SpotAt(_spots.FindIndex(spot => spot.Place == _marked) - 1);

    /// <summary>The first widget follows the last one, unless Enter also does something without a mark.</summary>
    private SceneObject? SpotAt(int index) =>
        _backgroundTakesEnter && (index < 0 || index == _spots.Count) ? null : _spots[(index + _spots.Count) % _spots.Count].Place;

    private SceneObject? Nearest(Vector2 direction)
    {
        var here = _spots.Find(spot => spot.Place == _marked);
        var best = _spots.MinBy(spot => here.CostTo(spot, direction));
        return float.IsFinite(here.CostTo(best, direction)) ? best.Place : null;
    }

    /// <summary>Collects all widgets that can be clicked now, in reading order.</summary>
    private void FindSpots()
    {
        _spots.Clear();
        _backgroundTakesEnter = false;
        foreach (var box in BoxCollider2D.All)
        {
            if (IsBackground(box))
                _backgroundTakesEnter |= TakesEnter(box.Owner);
            else if (IsClickable(box.Owner) && !IsInIgnoredWindow(box.Owner) && IsReachable(box.Owner, out var center))
                _spots.Add(new(box.Owner, center, SizeOf(box) / 2));
        }
        _spots.Sort(static (one, other) => other.Center.Y.CompareTo(one.Center.Y));
        for (int from = 0, to; from < _spots.Count; from = to)
        {
            for (to = from + 1; to < _spots.Count && _spots[from].Center.Y - _spots[to].Center.Y < LineHeight;)
                to++;
            _spots.Sort(from, to - from, Comparer<Spot>.Create(static (one, other) => one.Center.X.CompareTo(other.Center.X)));
        }
    }

    private Vector2 SizeOf(BoxCollider2D box)
    {
        var scale = box.Transform.Scale / Transform.Scale;
        return box.size * new Vector2(scale.X, scale.Y);
    }

    private static bool IsBackground(BoxCollider2D box) => box.size.Y > UIBaseProcess.DesignHeight * BackgroundHeight;

    private bool IsInIgnoredWindow(SceneObject place) => _ignoredWindow is not null && place.GetAbove<UILuaWindow>()?.Owner == _ignoredWindow;

    private bool IsClickable(SceneObject place)
    {
        foreach (var component in place.Components)
        {
            if (component is EventListener { onClick: not null } or Button or Toggle or PopupList or InputField || component is Slider and not ScrollBar)
                return true;
        }
        return place.Get<UIHtmlLink>() is { } link && IsFirstPart(link);
    }

    /// <summary>
    /// Whether the mark goes to this part of a link: only to the first one, though each line and picture of the link is an object of
    /// its own. In a row that can be clicked as a whole, it skips the links.
    /// </summary>
    private bool IsFirstPart(UIHtmlLink link)
    {
        var text = link.Owner.GetAbove<UIHtmlLabel>();
        return text?.Owner.GetAbove<EventListener>() is not { onClick: not null }
            && !_spots.Exists(spot => spot.Place.Get<UIHtmlLink>()?.href == link.href && spot.Place.GetAbove<UIHtmlLabel>() == text);
    }

    /// <summary>Whether a tap would reach the widget, at its centre or near its left edge. Also returns that centre.</summary>
    private bool IsReachable(SceneObject place, out Vector2 center)
    {
        center = default;
        if (!place.ActiveInHierarchy || place.Get<BoxCollider2D>() is not { IsActive: true } box || EventCamera.current is not { camera: { } camera } events)
            return false;
        if (IsBackground(box) || !EventCamera.IsReady(place))
            return false;
        var inside = Transform.ToLocal(place.Transform.ToWorld(new(box.offset, 0)));
        center = new(inside.X, inside.Y);
        var screen = new Vector2(UIBaseProcess.AdaptedAspect, 1) * UIBaseProcess.DesignHeight / 2;
        return MathF.Abs(center.X) < screen.X && MathF.Abs(center.Y) < screen.Y && (IsOnTop(0) || IsOnTop(-0.4f));

        bool IsOnTop(float aside)
        {
            var point = camera.WorldToScreen(place.Transform.ToWorld(new(box.offset.X + aside * box.size.X, box.offset.Y, 0)));
            return events.Find(new(point.X, point.Y)) == place;
        }
    }
}
