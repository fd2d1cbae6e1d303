namespace Zvk.Engine.Physics;

/// <summary>
/// Which layers touch each other, both for contacts and for what stops a mover; at first all do. Rays have their own mask.
/// </summary>
public static class LayerPairs
{
    private static readonly int[] _masks = new int[32];

    static LayerPairs() => SetAll(true);

    public static void SetAll(bool meet) => Array.Fill(_masks, meet ? -1 : 0);

    /// <summary>The order of the two layers doesn't matter.</summary>
    public static void Set(int layer, int other, bool meet)
    {
        Set(ref _masks[layer], other, meet);
        Set(ref _masks[other], layer, meet);
    }

    internal static int MaskOf(int layer) => _masks[layer];

    private static void Set(ref int mask, int bit, bool on) => mask = on ? mask | 1 << bit : mask & ~(1 << bit);
}
