namespace Zvk.Client.Content;

/// <summary>Files that are written whole: a write that fails midway leaves the old file as it was.</summary>
public static class WholeFile
{
    /// <summary>The folder must exist. Failures reach the caller.</summary>
    public static void Write(string path, ReadOnlySpan<byte> bytes)
    {
        var beside = path + ".new";
        try
        {
            File.WriteAllBytes(beside, bytes);
            File.Move(beside, path, overwrite: true);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
    }
}
