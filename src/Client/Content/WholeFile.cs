namespace Zvk.Client.Content;

/// <summary>
/// Files that are read and written whole: a write that fails midway leaves the old file as it was.
/// </summary>
public static class WholeFile
{
    private const int MostTries = 10;
    private static readonly TimeSpan _pause = TimeSpan.FromMilliseconds(50);

    /// <summary>
    /// Waits a moment for others that hold the file, such as virus scanners: whoever took it for empty would soon write over it.
    /// Failures reach the caller.
    /// </summary>
    public static byte[] Read(string path)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                return File.ReadAllBytes(path);
            }
            catch (IOException) when (tries < MostTries && File.Exists(path))
            {
                Thread.Sleep(_pause);
            }
        }
    }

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
