using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Room;

// What stands on a desk, and which seats are taken.
public sealed partial class IsometricBox
{
    /// <summary>Whether this is a desk, and the position lies on a cell of its top on which others can stand.</summary>
    public bool CanPlacedOn(Vector3 posInRoot)
    {
        var point = posInRoot - isoPosition;
        if (term != BoxTerm.Desk || point.Z != m_bound.Z)
            return false;
        if (m_flip)
            point = IsometricTools.FlipBoxPoint(m_bound, point);
        return Array.IndexOf(placeAreaData, new(point.X, point.Y)) >= 0;
    }

    public bool CanPlacedOn(Vector3[] posInRootArr) => Array.TrueForAll(posInRootArr, CanPlacedOn);

    /// <summary>Whether the whole base of the other box fits there, at its present height.</summary>
    public bool CanPlacedOn(IsometricBox box) => Array.TrueForAll(box.GetOcclusion(true), cell => CanPlacedOn(new Vector3(cell, box.isoPosition.Z)));

    /// <summary>The position of the first free seat, or (0, 0, 0) if there is none.</summary>
    public Vector3 GetInteractiveSeat()
    {
        foreach (var seat in interactiveSeats)
        {
            if (!boxChildren.Exists(child => child.isoPosition == isoPosition + seat))
                return isoPosition + seat;
        }
        return Vector3.Zero;
    }

    /// <summary>The index of the parent's seat on which this box sits, or −1.</summary>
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
