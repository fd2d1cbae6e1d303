namespace Zvk.Client.Core.Data;

/// <summary>
/// The 32-bit number that stands for a text: keys of localised texts and of encoded files. The packer uses it too, so
/// changing anything here makes packed content unreadable.
/// </summary>
public static class StringHash
{
    private const uint Start = 2166136261;
    private const uint Multiplier = 16777619;

    /// <summary>For scripts, which can't pass spans.</summary>
    public static uint CalculateHash(string str) => CalculateHash(str.AsSpan());

    /// <summary>The hash of a text. It only depends on the low byte of each UTF-16 unit.</summary>
    public static uint CalculateHash(ReadOnlySpan<char> str)
    {
        var hash = Start;
        foreach (var unit in str)
            hash = (hash ^ (byte)unit) * Multiplier;
        return hash * Multiplier;
    }
}
