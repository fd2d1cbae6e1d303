using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Objects;

/// <summary>
/// Small operations that fights, stages, effects and windows share. Main thread only, except for those that work on numbers and texts.
/// </summary>
public static partial class GameUtility
{
    private const string Tag = "Utility";

    private static readonly string[] _units = ["KB", "MB", "GB", "TB", "PB", "EB"];

    public static string Platform => "ANDROID";

    /// <summary>The file URL of the folder with the content that came with the program. It ends with a slash.</summary>
    public static string GetStreamWWWPath() => new Uri(Path.TrimEndingDirectorySeparator(Folders.BuiltIn) + "/").AbsoluteUri;

    /// <summary>Seeds the game's random numbers from the clock. In a stepped game they are the same each time.</summary>
    public static void InitRandom()
    {
        if (!GameLoop.Stepped)
            Chance.Seed(Chance.Value > 0.5f ? (int)DateTime.Now.ToBinary() : Environment.TickCount);
    }

    /// <summary>A random number up to 1, never 0.</summary>
    public static float GetRandomVal() => Chance.Value is > 0 and var value ? value : 0.01f;

    /// <summary>Whether a text has only digits and the signs : + - /, as in dates and times. True for an empty text.</summary>
    public static bool IsStringOnlyNum(string origin) => origin.All(static character => char.IsAsciiDigit(character) || character is ':' or '+' or '-' or '/');

    public static bool IsStringNumOrChar(string origin) => origin.All(char.IsAsciiLetterOrDigit);

    public static Color Color256(float r, float g, float b, float a) => new(r / 255, g / 255, b / 255, a / 255);

    public static int GetRemainSecond(DateTime endTime, DateTime startTime) => (int)(endTime - startTime).TotalSeconds;

    /// <summary>A number of bytes as text: "1023 B", "1.50 KB".</summary>
    public static string ToHumanreadable(long count)
    {
        var unit = BitOperations.Log2(count < 0 ? 0 - (ulong)count : (ulong)count) / 10;
        return unit == 0 ? $"{count} B" : $"{(count >> 10 * (unit - 1)) / 1024.0:0.00} {_units[unit - 1]}";
    }
}
