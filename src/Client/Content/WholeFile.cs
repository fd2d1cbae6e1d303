namespace Zvk.Client.Content;

/// <summary>Reads and writes whole files. If a write fails midway, the old file stays as it was.</summary>
public static class WholeFile
{
    private const int MaxTries = 10;
    private static readonly TimeSpan _pause = TimeSpan.FromMilliseconds(50);

    /// <summary>
    /// Reads a file. If another program has locked it, such as a virus scanner, waits up to half a second: a caller that took the file
    /// for empty would soon overwrite it. Then the exception reaches the caller.
    /// </summary>
    public static byte[] Read(string path)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                return File.ReadAllBytes(path);
            }
            catch (IOException) when (tries < MaxTries && File.Exists(path))
            {
                Thread.Sleep(_pause);
            }
        }
    }

    /// <summary>The folder must exist. Throws when the disk refuses.</summary>
    /// <param name="path">The file.</param>
    /// <param name="bytes">The new content.</param>
    /// <param name="isPrivate">Only the user can read it.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool isPrivate = true)
    {
        var temporary = path + ".new";
        try
        {
            using (var file = new FileStream(temporary, Options(isPrivate)))
                file.Write(bytes);
            Move(temporary, path);
        }
        catch
        {
            File.Delete(temporary);
            throw;
        }
    }

    /// <summary>Moves a file over another one. On Windows this fails while a program reads one of them: it waits as <see cref="Read"/> does.</summary>
    internal static void Move(string from, string to)
    {
        for (var tries = 1; ; tries++)
        {
            try
            {
                File.Move(from, to, overwrite: true);
                return;
            }
            catch (Exception error) when (OperatingSystem.IsWindows() && error is IOException or UnauthorizedAccessException && tries < MaxTries && File.Exists(from))
            {
                Thread.Sleep(_pause);
            }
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
