using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

/// <summary>
/// A shape that others can touch. Which layers touch which stands in <see cref="LayerPairs"/>.
/// </summary>
public abstract class Collider : Component
{
    /// <summary>Counts the times it was switched on: pools hand out the same collider again while old contacts still wait.</summary>
    internal int Uses { get; private set; }

    /// <summary>Where <see cref="Space"/> keeps its bounds.</summary>
    internal int ShapeLayer;
    internal int Slot;

    internal bool Changed;
    internal bool WarnedOfTurn;

    private Action<Collider>? _touching;

    /// <summary>
    /// Raised after every fixed step for each other collider that overlaps this one, from the first step to the last.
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

    /// <summary>The upright box around it in the world, as it stands now.</summary>
    public abstract Bounds Bounds { get; }

    internal virtual bool IsSolid => true;

    /// <summary>Stood askew when last looked at, so that its bounds are more than the shape itself.</summary>
    internal bool IsTurned { get; private protected set; }

    /// <summary>Its bounds after a change.</summary>
    internal virtual Bounds Measure() => Bounds;

    internal void Touch(Collider other) => _touching?.Invoke(other);

    protected sealed override void BaseEnabled()
    {
        Uses++;
        Transform.TellMoves(this);
        Space.Add(this);
        if (_touching is not null)
            Space.Listeners.Add(this);
        MarkChanged();
    }

    protected sealed override void BaseDisabled()
    {
        Transform.ForgetMoves(this);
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
