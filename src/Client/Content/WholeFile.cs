namespace Zvk.Client.Content;

/// <summary>
/// Files that are written whole: a write that fails midway leaves the old file as it was.
/// </summary>
public static class WholeFile
{
    /// <summary>The folder must exist. Failures reach the caller.</summary>
    /// <param name="path">The file.</param>
    /// <param name="bytes">All that is in it from now on.</param>
    /// <param name="isPrivate">Only the user can read it.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool isPrivate = true)
    {
        var beside = path + ".new";
        try
        {
            using (var file = new FileStream(beside, Options(isPrivate)))
                file.Write(bytes);
            File.Move(beside, path, overwrite: true);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
    }

    private static FileStreamOptions Options(bool isPrivate)
    {
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
        if (isPrivate && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return options;
    }
}
