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
        Folders.Create();
        // A folder that is there already may be a game's that only others can write to.
        using (new FileStream(Path.Combine(Folders.Persistent, Path.GetRandomFileName()), FileMode.CreateNew, FileAccess.Write, FileShare.None, 1, FileOptions.DeleteOnClose)) { }
        var file = Path.Combine(Folders.Persistent, "InUse");
        try
        {
            _claim ??= new FileStream(file, FileMode.OpenOrCreate, FileAccess.Read, FileShare.None);
        }
        catch (IOException error) when (File.Exists(file))
        {
            throw new IOException($"The game runs already, with the folder {Folders.Persistent}. With --data, a second one gets its own.", error);
        }
    }
}
