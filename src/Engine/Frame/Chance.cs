namespace Zvk.Engine.Frame;

/// <summary>The game's random numbers. Without a new seed they are the same in every run.</summary>
public static class Chance
{
    private const long Step = unchecked((long)0x9E3779B97F4A7C15);

    /// <summary>The generator's whole state: set it back to an earlier value to get the same numbers again.</summary>
    public static long State { get; set; } = 1;

    /// <summary>From 0 to just below 1.</summary>
    public static float Value => (Next() >> 40) * (1f / (1 << 24));

    /// <summary>A whole number from 0 to just below the limit.</summary>
    public static int Below(int limit) => (int)((Next() >> 32) * (ulong)limit >> 32);

    public static void Seed(int seed) => State = seed;

    /// <summary>SplitMix64: adds a large constant to the state, and mixes the bits of the sum.</summary>
    private static ulong Next()
    {
        var bits = (ulong)(State = unchecked(State + Step));
        bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
        bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
        return bits ^ (bits >> 31);
    }
}
