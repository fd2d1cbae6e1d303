using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Room;

// What stands on a desk, and who sits where.
public sealed partial class IsometricBox
{
    /// <summary>This is a desk, and the place lies on its top where it carries others.</summary>
    public bool CanPlacedOn(Vector3 posInRoot)
    {
        var place = posInRoot - isoPosition;
        if (term != BoxTerm.Desk || place.Z != m_bound.Z)
            return false;
        if (m_flip)
            place = IsometricTools.FlipBoxPoint(m_bound, place);
        return Array.IndexOf(placeAreaData, new(place.X, place.Y)) >= 0;
    }

    public bool CanPlacedOn(Vector3[] posInRootArr) => Array.TrueForAll(posInRootArr, CanPlacedOn);

    /// <summary>With its whole floor, at the height where it is.</summary>
    public bool CanPlacedOn(IsometricBox box) => Array.TrueForAll(box.GetOcclusion(true), cell => CanPlacedOn(new Vector3(cell, box.isoPosition.Z)));

    /// <summary>The first place where none of its children sits; (0, 0, 0) when there is none.</summary>
    public Vector3 GetInteractiveSeat()
    {
        foreach (var seat in interactiveSeats)
        {
            if (!boxChildren.Exists(child => child.isoPosition == isoPosition + seat))
                return isoPosition + seat;
        }
        return Vector3.Zero;
    }

    /// <summary>Which seat of its parent it sits on, or −1.</summary>
    public int GetInteractiveSeatIndex() =>
        boxParent is { } parent ? Array.FindIndex(parent.interactiveSeats, seat => parent.isoPosition + seat == isoPosition) : -1;

    public void AddChild(IsometricBox child)
    {
        child.boxParent = this;
        boxChildren.Add(child);
    }

    public void RemoveChild(IsometricBox child)
    {
        child.boxParent = null;
        boxChildren.Remove(child);
    }

    public void SetParent(IsometricBox? parent)
    {
        boxParent.Alive()?.RemoveChild(this);
        if (parent is null)
            boxParent = null;
        else
            parent.AddChild(this);
    }
}
