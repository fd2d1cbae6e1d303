namespace Zvk.Client.Content;

/// <summary>
/// Files that are written whole: a write that fails midway leaves the old file as it was. Only the user can read them.
/// </summary>
public static class WholeFile
{
    /// <summary>The folder must exist. Failures reach the caller.</summary>
    public static void Write(string path, ReadOnlySpan<byte> bytes)
    {
        var beside = path + ".new";
        try
        {
            using (var file = new FileStream(beside, Options))
                file.Write(bytes);
            File.Move(beside, path, overwrite: true);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
    }

    private static FileStreamOptions Options
    {
        get
        {
            var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows())
                options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            return options;
        }
    }
}
