/*
 * Formats byte counts in steps of 1024, with a point as decimal separator in every culture.
 */
using System.Globalization;

namespace Zvk.Client.Core;

public static class GameUtility
{
    private static readonly string[] _units = ["KB", "MB", "GB", "TB", "PB", "EB"];

    /// <summary>"1023 B", "1.50 KB".</summary>
    public static string ToHumanreadable(long count)
    {
        // The cast comes first because Math.Abs throws for long.MinValue.
        if (Math.Abs((double)count) < 1024)
            return string.Create(CultureInfo.InvariantCulture, $"{count} B");

        var size = count / 1024.0;
        // 1536 gives 1.5 and stays at index 0, "KB".
        var unit = 0;
        for (; Math.Abs(size) >= 1024; size /= 1024)
            unit++;
        return string.Create(CultureInfo.InvariantCulture, $"{size:0.00} {_units[unit]}");
    }
}
