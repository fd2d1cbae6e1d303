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

    private static readonly HashSet<string> _reserved = new(StringComparer.OrdinalIgnoreCase);
    private static readonly HashSet<string> _secret = new(StringComparer.OrdinalIgnoreCase);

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

    /// <summary>
    /// Keeps a file or folder that the next start depends on from content, which could else lock players out for good. It may read
    /// what is no secret.
    /// </summary>
    /// <returns>The same path.</returns>
    public static string Reserve(string path, bool isSecret = false)
    {
        // Whole files are written beside their place first.
        lock (_reserved)
            (isSecret ? _secret : _reserved).UnionWith([Path.GetFullPath(path), Path.GetFullPath(path) + ".new"]);
        return path;
    }

    /// <summary>The whole path of a file that content names. Relative ones begin in the persistent folder.</summary>
    /// <param name="path">As content has it.</param>
    /// <param name="toRead">What came with the program may be read as well, and the sources.</param>
    /// <exception cref="UnauthorizedAccessException">It lies elsewhere on this machine, or is the program's own: no affair of downloaded content.</exception>
    public static string Own(string path, bool toRead = false)
    {
        var whole = Path.GetFullPath(path, Persistent);
        if (IsReserved(whole, toRead))
            throw new UnauthorizedAccessException($"{path} is the program's own");
        return IsBelow(Persistent) || (toRead && (IsBelow(BuiltIn) || IsBelow(Source))) ? whole : throw new UnauthorizedAccessException($"{path} lies outside the game's folders");

        bool IsBelow(string? folder) => folder is not null && whole.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar, StringComparison.Ordinal);
    }

    /// <summary>Whether a file, or a folder above it, is kept from scripts.</summary>
    private static bool IsReserved(string whole, bool toRead)
    {
        // There "file::$DATA" is the file, too.
        var place = OperatingSystem.IsWindows() && whole.IndexOf(':', 2) is > 0 and var end ? whole[..end] : whole;
        lock (_reserved)
        {
            for (; place is not null; place = Path.GetDirectoryName(place))
            {
                if (_secret.Contains(place) || (!toRead && _reserved.Contains(place)))
                    return true;
            }
        }
        return false;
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
