namespace Zvk.Engine.Frame;

/// <summary>The game's dice. Without a new seed they fall the same in every run.</summary>
public static class Chance
{
    private static Random _random = new(1);

    /// <summary>From 0 to just below 1.</summary>
    public static float Value => _random.NextSingle();

    /// <summary>A whole number from 0 to just below the limit.</summary>
    public static int Below(int limit) => _random.Next(limit);

    public static void Seed(int seed) => _random = new(seed);
}
