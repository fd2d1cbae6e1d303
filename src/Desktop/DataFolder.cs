using System.Text;
using Zvk.Client.Content;
using Zvk.Engine.Platform;

namespace Zvk.Desktop;

/// <summary>The one folder that everything is written to. It belongs to one program at a time: two would unpack patches over each other.</summary>
internal static class DataFolder
{
    private static FileStream? _claim;

    /// <summary>Takes the folder, or else the user's own, until the program ends. Throws when it can't be written to or is taken.</summary>
    public static void Take(string? folder)
    {
        if (folder is not null)
            Folders.Use(folder);
        try
        {
            Folders.Create();
            // A folder that is there already may be a game's that only others can write to.
            using (new FileStream(Path.Combine(Folders.Persistent, Path.GetRandomFileName()), FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose)) { }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new IOException($"The game can't write to its folder {Folders.Persistent}: {error.Message} With --data it takes another one.", error);
        }
        var file = Folders.Reserve(Path.Combine(Folders.Persistent, "InUse"));
        try
        {
            _claim ??= new FileStream(file, FileMode.OpenOrCreate, FileAccess.Read, FileShare.None);
        }
        catch (IOException error) when (File.Exists(file))
        {
            throw new IOException($"The game runs already, with the folder {Folders.Persistent}. With --data, a second one gets its own.", error);
        }
    }

    /// <summary>
    /// What one server gave goes when the player turns to another: the key of a session is not for that one to see, and scripts of the
    /// first would see what is typed for the second. All servers of this machine are one.
    /// </summary>
    public static void KeepFor(Uri server)
    {
        var file = Folders.Reserve(Path.Combine(Folders.Secure, "Host"));
        var host = server.IsLoopback ? "" : server.Host;
        var before = File.Exists(file) ? File.ReadAllText(file) : null;
        if (before == host)
            return;
        if (before is not null)
        {
            foreach (var kept in new DirectoryInfo(Folders.Secure).GetFileSystemInfos().Append(new DirectoryInfo(Path.Combine(Folders.Persistent, ResourceManager.PATCH_CACHE_PATH))))
            {
                if (kept is DirectoryInfo { Exists: true, Name: not "Server" } folder)
                    folder.Delete(recursive: true);
                else if (kept is FileInfo { Name: not ("Preferences" or "Orders.json" or "Host") })
                    kept.Delete();
            }
        }
        // Half a name, as a full disk leaves it, would be another server at the next start.
        WholeFile.Write(file, Encoding.UTF8.GetBytes(host));
    }
}
