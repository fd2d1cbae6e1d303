namespace Zvk.Engine.Platform;

/// <summary>
/// The folders that the program reads and writes. Everything it writes lies below one folder, in the user's profile unless another was
/// given at the start.
/// </summary>
public static class Folders
{
    /// <summary>For files that must be kept: downloads, preferences, logs.</summary>
    public static string Persistent { get; private set; } = "";

    /// <summary>For private files: only this user may open it. Lies in the persistent folder, so that files can be moved between them.</summary>
    public static string Secure { get; private set; } = "";

    /// <summary>May be emptied at any time while the program is not running.</summary>
    public static string Temporary { get; private set; } = "";

    /// <summary>The content that came with the program. Read only.</summary>
    public static string BuiltIn { get; set; } = Path.Combine(AppContext.BaseDirectory, "game");

    /// <summary>The game's sources, for developers' editors to change; null for players.</summary>
    public static string? Source { get; set => field = value is null ? null : Path.GetFullPath(value); }

    private static readonly HashSet<string> _reserved = new(StringComparer.OrdinalIgnoreCase);
    private static readonly HashSet<string> _secret = new(StringComparer.OrdinalIgnoreCase);

    static Folders() => Use(Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify) is { Length: > 0 } home
            ? home
            : AppContext.BaseDirectory,
        "Zvk"));

    /// <summary>Sets the folder below which the program writes. <see cref="Create"/> makes it.</summary>
    public static void Use(string data)
    {
        Persistent = Path.GetFullPath(data);
        Secure = Path.Combine(Persistent, "Secure");
        Temporary = Path.Combine(Persistent, "Temporary");
    }

    /// <summary>
    /// Protects a file or folder that the next start depends on from downloaded content, which could otherwise lock players out for good.
    /// Content can still read it, unless it is secret.
    /// </summary>
    /// <returns>The same path.</returns>
    public static string Reserve(string path, bool isSecret = false)
    {
        // Such files are replaced by first writing a ".new" file beside them.
        lock (_reserved)
            (isSecret ? _secret : _reserved).UnionWith([Path.GetFullPath(path), Path.GetFullPath(path) + ".new"]);
        return path;
    }

    /// <summary>The full path of a file that downloaded content names. Relative paths start in the persistent folder.</summary>
    /// <param name="path">The path that content asks for.</param>
    /// <param name="toRead">True when the file is only read: the built-in content and the sources are then allowed too.</param>
    /// <exception cref="UnauthorizedAccessException">The file lies outside the game's folders, or is reserved for the program.</exception>
    public static string Own(string path, bool toRead = false)
    {
        var fullPath = Path.GetFullPath(path, Persistent);
        if (IsReserved(fullPath, toRead))
            throw new UnauthorizedAccessException($"{path} is reserved for the program");
        return IsBelow(Persistent) || (toRead && (IsBelow(BuiltIn) || IsBelow(Source)))
            ? fullPath
            : throw new UnauthorizedAccessException($"{path} lies outside the game's folders");

        bool IsBelow(string? folder) => folder is not null
            && fullPath.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar, StringComparison.Ordinal);
    }

    /// <summary>Whether a file, or a folder above it, is kept from scripts.</summary>
    private static bool IsReserved(string fullPath, bool toRead)
    {
        // Windows also finds a file by a short name: "GAMEVE~1" is GameVersionInfo.
        if (OperatingSystem.IsWindows() && fullPath.StartsWith(Persistent, StringComparison.Ordinal) && fullPath.IndexOf('~', Persistent.Length) > 0)
            return true;
        // There "file::$DATA" is the same file, too.
        var current = OperatingSystem.IsWindows() && fullPath.IndexOf(':', 2) is > 0 and var end ? fullPath[..end] : fullPath;
        lock (_reserved)
        {
            for (; current is not null; current = Path.GetDirectoryName(current))
            {
                if (_secret.Contains(current) || (!toRead && _reserved.Contains(current)))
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
