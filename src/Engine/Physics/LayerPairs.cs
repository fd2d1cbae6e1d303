namespace Zvk.Engine.Physics;

/// <summary>
/// Which layers meet: for contacts and for what stops a mover. Rays go by a mask of their own. At first all meet all.
/// </summary>
public static class LayerPairs
{
    private static readonly int[] _meets = new int[32];

    static LayerPairs() => SetAll(true);

    public static void SetAll(bool meet) => Array.Fill(_meets, meet ? -1 : 0);

    /// <summary>Which of the two layers comes first makes no difference.</summary>
    public static void Set(int layer, int other, bool meet)
    {
        Set(ref _meets[layer], other, meet);
        Set(ref _meets[other], layer, meet);
    }

    internal static int MaskOf(int layer) => _meets[layer];

    private static void Set(ref int mask, int bit, bool on) => mask = on ? mask | 1 << bit : mask & ~(1 << bit);
}
