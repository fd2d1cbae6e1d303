using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// An item in the draw order. Items are sorted by key, then by distance key. Equal ones stay in the order in which they were added, which is
/// that of their creation.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
internal readonly struct SortEntry(ulong key, uint distanceKey, int item)
{
    public readonly ulong Key = key;
    public readonly uint DistanceKey = distanceKey;
    public readonly int Item = item;

    /// <summary>For an opaque mesh: drawn before all else, near ones first, since they hide what is behind them.</summary>
    public static SortEntry Solid(int queue, float distance, int item) => new((ulong)Math.Clamp(queue, 0, 0xFFFF), Ascending(distance), item);

    /// <summary>For everything else: far ones first among those with the same key.</summary>
    public static SortEntry Blended(ulong key, float distance, int item) => new(key, ~Ascending(distance), item);

    public static ulong BlendedKey(Renderer renderer, int queue) =>
        1UL << 63
        | (ulong)SortingLayers.Rank(renderer.SortingLayer) << 56
        | (ulong)((uint)renderer.SortingOrder ^ 0x8000_0000) << 24
        | (ulong)Math.Clamp(queue, 0, 0xFFFF) << 8
        | (renderer.ComesFirst ? 0UL : 1);

    /// <summary>
    /// A radix sort, byte by byte from the least significant one up. Bytes that are equal in all entries, as most are, are skipped.
    /// </summary>
    public static void Sort(ref SortEntry[] entries, ref SortEntry[] spare, int count)
    {
        if (IsSorted(entries.AsSpan(0, count), out var keys, out var distanceKeys))
            return;
        Span<int> starts = stackalloc int[256];
        for (var digit = 0; digit < 12; digit++)
        {
            if ((digit < 4 ? distanceKeys >> digit * 8 & 0xFF : keys >> (digit - 4) * 8 & 0xFF) == 0)
                continue;
            starts.Clear();
            var from = entries.AsSpan(0, count);
            var to = spare.AsSpan(0, count);
            foreach (ref readonly var entry in from)
                starts[entry.Digit(digit)]++;
            var sum = 0;
            foreach (ref var start in starts)
                (start, sum) = (sum, sum + start);
            foreach (ref readonly var entry in from)
                to[starts[entry.Digit(digit)]++] = entry;
            (entries, spare) = (spare, entries);
        }
    }

    /// <summary>Whether the entries are in order, and in which bits they differ.</summary>
    private static bool IsSorted(ReadOnlySpan<SortEntry> entries, out ulong keys, out uint distanceKeys)
    {
        (keys, distanceKeys) = (0, 0);
        var sorted = true;
        for (var i = 1; i < entries.Length; i++)
        {
            ref readonly var last = ref entries[i - 1];
            ref readonly var entry = ref entries[i];
            if (last.Key == entry.Key && last.DistanceKey == entry.DistanceKey)
                continue;
            keys |= last.Key ^ entry.Key;
            distanceKeys |= last.DistanceKey ^ entry.DistanceKey;
            sorted &= last.Key < entry.Key || last.Key == entry.Key && last.DistanceKey <= entry.DistanceKey;
        }
        return sorted;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private int Digit(int digit) => (int)(digit < 4 ? DistanceKey >> digit * 8 & 0xFF : Key >> (digit - 4) * 8 & 0xFF);

    /// <summary>Converts a float into an integer that sorts in the same way.</summary>
    private static uint Ascending(float value)
    {
        var bits = BitConverter.SingleToUInt32Bits(value);
        return (bits & 0x8000_0000) != 0 ? ~bits : bits | 0x8000_0000;
    }
}
