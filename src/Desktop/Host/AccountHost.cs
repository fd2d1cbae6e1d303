using Zvk.Engine.Platform;

namespace Zvk.Desktop.Host;

/// <summary>
/// Stands in for the account platform. It answers from the settings; its cloud storage is a folder with the last uploads.
/// </summary>
internal sealed class AccountHost(HostSettings settings)
{
    private const int UploadsKept = 200;

    private static readonly Dictionary<string, string> _answers = new()
    {
        ["External_PEMMIXAutoLogin"] = "OnLogin",
        ["External_PEMMIXLogout"] = "OnLogout",
        ["External_GetAAID"] = "OnAAIDReceived",
        ["External_PEMMIXFacebookShare"] = "OnFacebookShare",
        ["External_PEMMIXKakaoShare"] = "OnKakaoShare",
        ["External_PEMMIXFacebookMeRequest"] = "OnFacebookMeRequest",
    };

    public object? Call(string method, object?[] args)
    {
        if (_answers.TryGetValue(method, out var answer))
            DesktopHost.Tell(answer, settings.Answers.GetValueOrDefault(answer, ""));
        else if (method == "External_KetterUpload")
            DesktopHost.Tell("OnUpload", Upload($"{args[0]}", $"{args[1]}", $"{args[2]}"));
        else
            Log.Info($"{method} {string.Join(' ', args)}");
        return null;
    }

    /// <summary>Copies a file to the storage. Returns its path, or an empty text if that failed.</summary>
    private static string Upload(string bucket, string objectPath, string file)
    {
        var buckets = Path.Combine(Folders.Persistent, "Buckets") + Path.DirectorySeparatorChar;
        var target = Path.GetFullPath(Path.Combine(buckets, bucket, objectPath));
        try
        {
            // The path is put together from texts of servers and scripts.
            if (!target.StartsWith(buckets, StringComparison.Ordinal))
                throw new IOException($"{bucket}/{objectPath} lies outside the storage");
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(Folders.Own(file, toRead: true), target, overwrite: true);
            DeleteOldest(buckets);
            return file;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"Nothing was uploaded: {error.Message}");
            return "";
        }
    }

    /// <summary>Deletes the oldest uploads, and folders that get empty, since each start uploads something.</summary>
    private static void DeleteOldest(string buckets)
    {
        foreach (var old in new DirectoryInfo(buckets).GetFiles("*", SearchOption.AllDirectories).OrderByDescending(static file => file.LastWriteTimeUtc).Skip(UploadsKept))
        {
            try
            {
                old.Delete();
                for (var folder = old.Directory!; folder.FullName.Length > buckets.Length && !folder.EnumerateFileSystemInfos().Any(); folder = folder.Parent!)
                    folder.Delete();
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // The file is in use. It will be deleted with the next upload.
            }
        }
    }
}
