using System.Numerics;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Keys;

// What can be touched now, and what lies where.
public sealed partial class UIKeyWalk
{
    /// <summary>Things whose middles are as high as that stand in one line.</summary>
    private const float LineHeight = 40;

    /// <summary>A share of the screen's height: whoever is larger is the ground that others stand on.</summary>
    private const float Ground = 0.9f;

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

    private readonly List<Spot> _spots = [];

    /// <summary>Enter means the whole screen: it goes on in a cartoon, for example.</summary>
    private bool _groundAnswers;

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
            else if (Answers(box.Owner) && !IsSteered(box.Owner) && IsOpen(box.Owner, out var middle))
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

    private bool IsSteered(SceneObject place) => _steered is not null && place.GetAbove<UILuaWindow>()?.Owner == _steered;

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
}
