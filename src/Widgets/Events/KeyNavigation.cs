using System.Numerics;
using Zvk.Engine.Input;

namespace Zvk.Widgets.Events;

/// <summary>Leads the selection from object to object with the arrow keys: to the named one, or else the nearest that way.</summary>
public class KeyNavigation : Component
{
    private static readonly List<KeyNavigation> _all = [];

    public SceneObject? onUp;
    public SceneObject? onDown;
    public SceneObject? onLeft;
    public SceneObject? onRight;

    /// <summary>Selected as soon as it shows.</summary>
    public bool startsSelected;

    public void OnKey(Key key)
    {
        switch (key)
        {
            case Key.Up:
                Go(key, onUp, new(0, 1));
                break;
            case Key.Down:
                Go(key, onDown, new(0, -1));
                break;
            case Key.Left:
                Go(key, onLeft, new(-1, 0));
                break;
            case Key.Right:
                Go(key, onRight, new(1, 0));
                break;
            case Key.Enter:
                EventCamera.Use(key);
                EventCamera.Notify(Owner, PointerEvents.Click);
                break;
        }
    }

    /// <summary>Where the selection goes without a named object.</summary>
    private protected virtual SceneObject? FindNext(Vector2 way)
    {
        var here = Transform.Position;
        KeyNavigation? best = null;
        var least = float.MaxValue;
        foreach (var other in _all)
        {
            var away = other.Transform.Position - here;
            var (along, aside) = (away.X * way.X + away.Y * way.Y, MathF.Abs(away.X * way.Y) + MathF.Abs(away.Y * way.X));
            // Half a turn to the side is another direction; so is another depth, where parked windows are.
            if (other == this || along <= 0 || aside > along * 2 || MathF.Abs(away.Z) > 1)
                continue;
            if (along + aside * 2 is var cost && cost < least)
                (best, least) = (other, cost);
        }
        return best?.Owner;
    }

    protected override void BaseEnabled() => _all.Add(this);

    protected override void BaseDisabled() => _all.Remove(this);

    protected override void BaseStart()
    {
        if (startsSelected)
            EventCamera.selectedObject = Owner;
    }

    private void Go(Key key, SceneObject? named, Vector2 way)
    {
        if ((named.Alive() ?? FindNext(way)) is not { ActiveInHierarchy: true } next)
            return;
        EventCamera.Use(key);
        EventCamera.selectedObject = next;
    }
}

/// <summary>Leads the selection to the named objects only, and by a click to another one.</summary>
public sealed class ButtonKeys : KeyNavigation
{
    public SceneObject? selectOnClick;

    public void OnClick()
    {
        if (selectOnClick.IsAlive())
            EventCamera.selectedObject = selectOnClick;
    }

    private protected override SceneObject? FindNext(Vector2 way) => null;
}
