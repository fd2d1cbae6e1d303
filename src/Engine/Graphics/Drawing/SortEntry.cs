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
        var first = entries[0];
        var (keys, distanceKeys) = (0UL, 0U);
        foreach (ref readonly var entry in entries.AsSpan(0, count))
        {
            keys |= entry.Key ^ first.Key;
            distanceKeys |= entry.DistanceKey ^ first.DistanceKey;
        }
        var differences = new SortEntry(keys, distanceKeys, 0);
        Span<int> starts = stackalloc int[256];
        for (var digit = 0; digit < 12; digit++)
        {
            if (differences.Digit(digit) == 0)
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

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private int Digit(int digit) => (int)(digit < 4 ? DistanceKey >> digit * 8 & 0xFF : Key >> (digit - 4) * 8 & 0xFF);

    /// <summary>Converts a float into an integer that sorts in the same way.</summary>
    private static uint Ascending(float value)
    {
        var bits = BitConverter.SingleToUInt32Bits(value);
        return (bits & 0x8000_0000) != 0 ? ~bits : bits | 0x8000_0000;
    }
}
