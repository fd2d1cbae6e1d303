using System.Numerics;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Physics;

/// <summary>
/// All active colliders. It finds overlaps, contacts and ray hits, always for the poses at the time of the call. It doesn't move anything.
/// </summary>
public static class Space
{
    private readonly record struct Contact(Collider Collider, int TimesEnabled, Collider Other, int OtherTimesEnabled);

    private static readonly List<Collider> _changed = [];
    private static readonly List<Contact> _contacts = [];
    private static readonly List<Collider> _found = [];
    private static readonly List<RayHit> _hits = [];

    /// <summary>The active colliders that somebody listens to for contacts.</summary>
    internal static List<Collider> Listeners { get; } = [];

    private static readonly LayerShapes[] _layers = [.. Enumerable.Range(0, 32).Select(_ => new LayerShapes())];

    /// <summary>
    /// Finds the nearest collider on the layers of the mask, triggers and movers included. Colliders around the ray's origin don't count.
    /// </summary>
    public static bool Ray(Vector3 origin, Vector3 direction, float length, int layerMask, out RayHit hit)
    {
        hit = default;
        _hits.Clear();
        RayAll(origin, direction, length, layerMask, _hits);
        foreach (var candidate in _hits)
        {
            // Of two at the same distance, the older one counts.
            if (hit.Collider is null || (candidate.Distance, candidate.Collider.InstanceId).CompareTo((hit.Distance, hit.Collider.InstanceId)) < 0)
                hit = candidate;
        }
        return hit.Collider is not null;
    }

    /// <summary>Adds all colliders that the ray hits, in no particular order.</summary>
    public static void RayAll(Vector3 origin, Vector3 direction, float length, int layerMask, List<RayHit> hits)
    {
        Refresh();
        direction = Vector3.Normalize(direction);
        for (var left = layerMask; left != 0; left &= left - 1)
        {
            var shapes = _layers[BitOperations.TrailingZeroCount(left)];
            for (var i = 0; i < shapes.Count; i++)
            {
                if (DistanceTo(shapes[i], shapes.BoxOf(i), origin, direction) is { } distance && distance <= length)
                    hits.Add(new(shapes[i], origin + direction * distance, distance));
            }
        }
    }

    /// <summary>Fills the list with every collider of these layers that overlaps the box, in no particular order.</summary>
    internal static void Find(in MinMaxBox box, int layerMask, List<Collider> found)
    {
        Refresh();
        found.Clear();
        for (var left = layerMask; left != 0; left &= left - 1)
        {
            var shapes = _layers[BitOperations.TrailingZeroCount(left)];
            if (shapes.Count > 0)
                shapes.Find(box, found);
        }
    }

    internal static MinMaxBox BoxOf(Collider collider)
    {
        Refresh();
        return _layers[collider.ShapeLayer].BoxOf(collider.Slot);
    }

    internal static void Add(Collider collider)
    {
        collider.ShapeLayer = collider.Owner.Layer;
        _layers[collider.ShapeLayer].Add(collider);
    }

    internal static void Remove(Collider collider) => _layers[collider.ShapeLayer].Remove(collider);

    internal static void RefreshLater(Collider collider) => _changed.Add(collider);

    private static void Refresh()
    {
        if (_changed.Count == 0)
            return;
        foreach (var collider in _changed)
        {
            collider.Changed = false;
            if (!collider.IsActive)
                continue;
            if (collider.ShapeLayer != collider.Owner.Layer)
            {
                Remove(collider);
                Add(collider);
            }
            var bounds = collider.Measure();
            _layers[collider.ShapeLayer].Set(collider.Slot, new(bounds.Min, bounds.Max));
        }
        _changed.Clear();
    }

    /// <summary>
    /// Finds all contacts first, then reports them, ordered by the age of the listening collider and of the other. A listener may disable
    /// colliders and enable them again: their remaining contacts are then dropped.
    /// </summary>
    internal static void ReportContacts()
    {
        _contacts.Clear();
        foreach (var collider in Listeners)
            FindContacts(collider);
        if (_contacts.Count > 1)
        {
            _contacts.Sort(static (a, b) => a.Collider == b.Collider
                ? a.Other.InstanceId.CompareTo(b.Other.InstanceId)
                : a.Collider.InstanceId.CompareTo(b.Collider.InstanceId));
        }
        foreach (var (collider, timesEnabled, other, otherTimesEnabled) in _contacts)
        {
            if (!collider.IsActive || collider.TimesEnabled != timesEnabled || !other.IsActive || other.TimesEnabled != otherTimesEnabled)
                continue;
            try
            {
                collider.Touch(other);
            }
            catch (Exception error)
            {
                Log.Exception(error, collider);
            }
        }
    }

    private static void FindContacts(Collider collider)
    {
        Find(BoxOf(collider), LayerPairs.MaskOf(collider.Owner.Layer), _found);
        foreach (var other in _found)
        {
            if (other.Owner == collider.Owner)
                continue;
            WarnOfTurn(collider);
            WarnOfTurn(other);
            _contacts.Add(new(collider, collider.TimesEnabled, other, other.TimesEnabled));
        }
    }

    internal static void WarnOfTurn(Collider collider)
    {
        if (collider.WarnedOfTurn || !collider.IsTurned)
            return;
        collider.WarnedOfTurn = true;
        Log.Warning("This box collider is rotated by other than quarter turns, so its axis-aligned bounds count for contacts", collider);
    }

    private static float? DistanceTo(Collider collider, MinMaxBox bounds, Vector3 origin, Vector3 direction)
    {
        var distance = Distance(bounds.Min, bounds.Max, origin, direction);
        if (distance is null || collider is not BoxCollider { IsTurned: true } box)
            return distance;
        if (!Matrix4x4.Invert(box.Transform.World, out var inverse))
            return null;
        // The direction isn't normalised again, so that distances along it stay those of the world.
        var local = box.Local;
        return Distance(local.Min, local.Max, Vector3.Transform(origin, inverse), Vector3.TransformNormal(direction, inverse));
    }

    private static float? Distance(Vector3 min, Vector3 max, Vector3 origin, Vector3 direction)
    {
        var (enter, leave) = (float.NegativeInfinity, float.PositiveInfinity);
        for (var axis = 0; axis < 3; axis++)
        {
            if (direction[axis] == 0)
            {
                if (origin[axis] < min[axis] || origin[axis] > max[axis])
                    return null;
                continue;
            }
            var a = (min[axis] - origin[axis]) / direction[axis];
            var b = (max[axis] - origin[axis]) / direction[axis];
            enter = Math.Max(enter, Math.Min(a, b));
            leave = Math.Min(leave, Math.Max(a, b));
        }
        return enter >= 0 && enter <= leave ? enter : null;
    }
}
