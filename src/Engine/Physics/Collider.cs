using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>
/// A shape that can touch others. <see cref="LayerPairs"/> says which layers touch each other.
/// </summary>
public abstract class Collider : Component
{
    /// <summary>
    /// How often it was enabled. Shows whether a contact is out of date, since a pool may hand out the same collider again meanwhile.
    /// </summary>
    internal int TimesEnabled { get; private set; }

    /// <summary>The layer and the place in it where <see cref="Space"/> keeps the collider's bounds.</summary>
    internal int ShapeLayer;
    internal int Slot;

    internal bool Changed;
    internal bool WarnedOfTurn;

    private Action<Collider>? _touching;

    /// <summary>
    /// Raised after every fixed step, once for each other collider that overlaps this one.
    /// Only colliders with a listener look for contacts.
    /// </summary>
    public event Action<Collider>? Touching
    {
        add
        {
            if (_touching is null && IsActive)
                Space.Listeners.Add(this);
            _touching += value;
        }
        remove
        {
            _touching -= value;
            if (_touching is null)
                Space.Listeners.Remove(this);
        }
    }

    /// <summary>The axis-aligned box around it in the world, for its current pose.</summary>
    public abstract Bounds Bounds { get; }

    internal virtual bool IsSolid => true;

    /// <summary>Whether it was rotated by other than quarter turns when last measured, so that its bounds are larger than itself.</summary>
    internal bool IsTurned { get; private protected set; }

    /// <summary>Calculates the bounds after a change.</summary>
    internal virtual Bounds Measure() => Bounds;

    internal void Touch(Collider other) => _touching?.Invoke(other);

    protected sealed override void BaseEnabled()
    {
        TimesEnabled++;
        Transform.AddMoveListener(this);
        Space.Add(this);
        if (_touching is not null)
            Space.Listeners.Add(this);
        MarkChanged();
    }

    protected sealed override void BaseDisabled()
    {
        Transform.RemoveMoveListener(this);
        Space.Remove(this);
        Space.Listeners.Remove(this);
    }

    internal override void TellMoved() => MarkChanged();

    protected void MarkChanged()
    {
        if (Changed || !IsActive)
            return;
        Changed = true;
        Space.RefreshLater(this);
    }
}
