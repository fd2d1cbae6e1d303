namespace Zvk.Engine.Platform;

/// <summary>
/// Where the program reads and writes. All that it writes lies below one folder of the user's, or below the one
/// given at start.
/// </summary>
public static class Folders
{
    /// <summary>What must last: downloads, preferences, logs.</summary>
    public static string Persistent { get; private set; } = "";

    /// <summary>For the user's eyes only. Part of the persistent folder, so that files can be moved between them.</summary>
    public static string Secure { get; private set; } = "";

    /// <summary>May be emptied at any time while the program is not running.</summary>
    public static string Temporary { get; private set; } = "";

    /// <summary>The content that came with the program. Read only.</summary>
    public static string BuiltIn { get; set; } = Path.Combine(AppContext.BaseDirectory, "game");

    /// <summary>The game's sources, for developers' editors to change; null for players.</summary>
    public static string? Source { get; set; }

    static Folders() => Use(Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify) is { Length: > 0 } home
            ? home
            : AppContext.BaseDirectory,
        "Zvk"));

    /// <summary>Writes below this folder from now on. Folders are made when first used.</summary>
    public static void Use(string data)
    {
        Persistent = Path.GetFullPath(data);
        Secure = Path.Combine(Persistent, "Secure");
        Temporary = Path.Combine(Persistent, "Temporary");
    }

    /// <summary>The whole path of a file that content names. Relative ones begin in the persistent folder.</summary>
    /// <param name="path">As content has it.</param>
    /// <param name="toRead">What came with the program may be read as well.</param>
    /// <exception cref="UnauthorizedAccessException">It lies elsewhere on this machine, which is no affair of downloaded content.</exception>
    public static string Own(string path, bool toRead = false)
    {
        var whole = Path.GetFullPath(path, Persistent);
        return IsBelow(Persistent) || (toRead && IsBelow(BuiltIn)) ? whole : throw new UnauthorizedAccessException($"{path} lies outside the game's folders");

        bool IsBelow(string folder) => whole.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar, StringComparison.Ordinal);
    }

    /// <summary>Makes the folders that are missing. Throws when the place can't be written to.</summary>
    public static void Create()
    {
        Directory.CreateDirectory(Persistent);
        Directory.CreateDirectory(Temporary);
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(Secure);
        else
            Directory.CreateDirectory(Secure, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
    }
}
