namespace Zvk.Engine.Frame;

/// <summary>The game's dice. Without a new seed they fall the same in every run.</summary>
public static class Chance
{
    private const long Step = unchecked((long)0x9E3779B97F4A7C15);

    /// <summary>Whoever keeps it and puts it back later sees the same throws again.</summary>
    public static long State { get; set; } = 1;

    /// <summary>From 0 to just below 1.</summary>
    public static float Value => (Next() >> 40) * (1f / (1 << 24));

    /// <summary>A whole number from 0 to just below the limit.</summary>
    public static int Below(int limit) => (int)((Next() >> 32) * (ulong)limit >> 32);

    public static void Seed(int seed) => State = seed;

    /// <summary>Counts on by one large step, and mixes the bits of the sum.</summary>
    private static ulong Next()
    {
        var bits = (ulong)(State = unchecked(State + Step));
        bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
        return bits ^ (bits >> 31);
    }
}
