using System.Text;
using Zvk.Client.Content;
using Zvk.Engine.Platform;

namespace Zvk.Desktop;

/// <summary>
/// The folder that the game writes everything to. Only one running game can use it: two would unpack patches over each other.
/// </summary>
internal static class DataFolder
{
    private static FileStream? _claim;

    /// <summary>
    /// Claims a folder, or without one the user's own, until the program ends. Throws if it can't be written to or another game uses it.
    /// </summary>
    public static void Take(string? folder)
    {
        if (folder is not null)
            Folders.Use(folder);
        try
        {
            Folders.Create();
            // An existing folder may belong to another user, so that this one can't write to it.
            using (new FileStream(Path.Combine(Folders.Persistent, Path.GetRandomFileName()), FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose)) { }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new IOException($"The game can't write to its folder {Folders.Persistent}: {error.Message} With --data it takes another one.", error);
        }
        var file = Folders.Reserve(Path.Combine(Folders.Persistent, "InUse"));
        try
        {
            // Nothing is ever written, but on a network drive only a file that is open for writing can be locked.
            _claim ??= new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (File.Exists(file))
        {
            throw new IOException($"The game is already running with the folder {Folders.Persistent}. With --data, a second one gets its own.", error);
        }
        // In a folder from somebody else, a link could lead to the player's own files: scripts would write there, and the game would tidy up.
        // A folder that can't be listed could hide such a link. One that can't even be entered, such as "lost+found", does no harm.
        if (new DirectoryInfo(Folders.Persistent).EnumerateFileSystemInfos("*", new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = FileAttributes.None })
            .FirstOrDefault(static entry => entry.LinkTarget is not null || !entry.UnixFileMode.HasFlag(UnixFileMode.UserRead)) is { } link)
            throw new IOException($"{link.FullName} is a link or locked, and could lead to files that aren't the game's. Delete it, or move the game's whole folder and name its new place with --data.");
        // When an administrator has copied the folder, files in it may belong to them. The game would take these for lost, and begin anew.
        if (!OperatingSystem.IsWindows())
        {
            foreach (var own in Directory.EnumerateFiles(Folders.Secure, "*", SearchOption.AllDirectories))
                File.OpenHandle(own).Dispose();
        }
    }

    /// <summary>
    /// Deletes what came from the previous server when the player connects to another one: the new server must not see the key of the old
    /// session, and scripts of the old one must not see what the player types for the new one. All servers on this machine count as one.
    /// </summary>
    public static void SwitchServer(Uri server)
    {
        var file = Folders.Reserve(Path.Combine(Folders.Secure, "Host"));
        var host = server.IsLoopback ? "" : server.Host;
        var before = File.Exists(file) ? File.ReadAllText(file) : null;
        if (before == host)
            return;
        if (before is not null)
        {
            foreach (var entry in new DirectoryInfo(Folders.Secure).GetFileSystemInfos().Append(new DirectoryInfo(Path.Combine(Folders.Persistent, ResourceManager.PATCH_CACHE_PATH))))
            {
                if (entry is DirectoryInfo { Exists: true, Name: not "Server" } folder)
                    folder.Delete(recursive: true);
                else if (entry is FileInfo { Name: not ("Preferences" or "Orders.json" or "Host") })
                    entry.Delete();
            }
        }
        // Written as a whole: half a name, as a full disk leaves it, would be another server at the next start.
        WholeFile.Write(file, Encoding.UTF8.GetBytes(host));
    }
}
