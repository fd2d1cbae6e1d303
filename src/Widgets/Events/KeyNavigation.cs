using System.Numerics;
using Zvk.Engine.Input;

namespace Zvk.Widgets.Events;

/// <summary>Moves the selection with the arrow keys: to the object set for that direction, or else to the nearest one there.</summary>
public class KeyNavigation : Component
{
    private static readonly List<KeyNavigation> _all = [];

    public SceneObject? onUp;
    public SceneObject? onDown;
    public SceneObject? onLeft;
    public SceneObject? onRight;

    /// <summary>Selects the object when it first appears.</summary>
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

    /// <summary>The next object in a direction for which none is set.</summary>
    private protected virtual SceneObject? FindNext(Vector2 direction)
    {
        var position = Transform.Position;
        KeyNavigation? best = null;
        var lowestCost = float.MaxValue;
        foreach (var other in _all)
        {
            var distance = other.Transform.Position - position;
            var (along, aside) = (distance.X * direction.X + distance.Y * direction.Y, MathF.Abs(distance.X * direction.Y) + MathF.Abs(distance.Y * direction.X));
            // An object more than twice as far to the side as ahead lies in another direction. Unused windows are parked at another depth.
            if (other == this || along <= 0 || aside > along * 2 || MathF.Abs(distance.Z) > 1)
                continue;
            if (along + aside * 2 is var cost && cost < lowestCost)
                (best, lowestCost) = (other, cost);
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

    private void Go(Key key, SceneObject? named, Vector2 direction)
    {
        if ((named.Alive() ?? FindNext(direction)) is not { ActiveInHierarchy: true } next)
            return;
        EventCamera.Use(key);
        EventCamera.selectedObject = next;
    }
}

/// <summary>Moves the selection only to the objects that are set. A click can select another one.</summary>
public sealed class ButtonKeys : KeyNavigation
{
    public SceneObject? selectOnClick;

    public void OnClick()
    {
        if (selectOnClick.IsAlive())
            EventCamera.selectedObject = selectOnClick;
    }

    private protected override SceneObject? FindNext(Vector2 direction) => null;
}
