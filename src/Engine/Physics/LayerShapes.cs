using System.Numerics;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;

namespace Zvk.Engine.Physics;

/// <summary>
/// The active colliders of one layer. The hundreds of clickable widgets on theirs cost a fight nothing.
/// A search compares eight bounds at once: one by one it takes four times as long, object by object much longer.
/// </summary>
internal sealed class LayerShapes
{
    private const int Lanes = 8;

    /// <summary>Lower x, y and z, then upper x, y and z, of eight colliders each.</summary>
    private const int Rows = 6;

    private static readonly Ends _nowhere = new(new(float.NaN), new(float.NaN));

    private float[] _ends = [];
    private Collider[] _colliders = [];

    public int Count { get; private set; }

    public Collider this[int slot] => _colliders[slot];

    public Ends EndsOf(int slot)
    {
        var lane = _ends.AsSpan(FirstOf(slot), (Rows - 1) * Lanes + 1);
        return new(new(lane[0], lane[Lanes], lane[2 * Lanes]), new(lane[3 * Lanes], lane[4 * Lanes], lane[5 * Lanes]));
    }

    public void Set(int slot, in Ends ends)
    {
        var lane = _ends.AsSpan(FirstOf(slot), (Rows - 1) * Lanes + 1);
        lane[5 * Lanes] = ends.Max.Z;
        lane[4 * Lanes] = ends.Max.Y;
        lane[3 * Lanes] = ends.Max.X;
        lane[2 * Lanes] = ends.Min.Z;
        lane[Lanes] = ends.Min.Y;
        lane[0] = ends.Min.X;
    }

    public void Add(Collider collider)
    {
        if (Count == _colliders.Length)
        {
            Array.Resize(ref _colliders, Math.Max(Lanes, Count * 2));
            Array.Resize(ref _ends, _colliders.Length * Rows);
            _ends.AsSpan(Count * Rows).Fill(float.NaN);
        }
        collider.Slot = Count;
        _colliders[Count++] = collider;
    }

    public void Remove(Collider collider)
    {
        // The last one takes the free place.
        var last = --Count;
        Set(collider.Slot, EndsOf(last));
        Set(last, _nowhere);
        _colliders[collider.Slot] = _colliders[last];
        _colliders[collider.Slot].Slot = collider.Slot;
        _colliders[last] = null!;
    }

    /// <summary>Adds every collider that overlaps the box.</summary>
    public void Find(in Ends box, List<Collider> found)
    {
        var (minX, minY, minZ) = (Vector256.Create(box.Min.X), Vector256.Create(box.Min.Y), Vector256.Create(box.Min.Z));
        var (maxX, maxY, maxZ) = (Vector256.Create(box.Max.X), Vector256.Create(box.Max.Y), Vector256.Create(box.Max.Z));
        var rows = MemoryMarshal.Cast<float, Vector256<float>>(_ends.AsSpan(0, (Count + Lanes - 1) / Lanes * Lanes * Rows));
        for (var block = 0; rows.Length >= Rows; block++, rows = rows[Rows..])
        {
            var overlaps = Vector256.LessThan(rows[0], maxX) & Vector256.LessThan(rows[1], maxY) & Vector256.LessThan(rows[2], maxZ)
                & Vector256.GreaterThan(rows[3], minX) & Vector256.GreaterThan(rows[4], minY) & Vector256.GreaterThan(rows[5], minZ);
            for (var left = overlaps.ExtractMostSignificantBits(); left != 0; left &= left - 1)
                found.Add(_colliders[block * Lanes + BitOperations.TrailingZeroCount(left)]);
        }
    }

    private static int FirstOf(int slot) => slot / Lanes * Lanes * Rows + slot % Lanes;
}
