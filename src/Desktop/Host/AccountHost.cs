using Zvk.Engine.Platform;

namespace Zvk.Desktop.Host;

/// <summary>The account platform answers from the settings; its cloud storage is a folder with the last uploads.</summary>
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

    /// <summary>The path of what was uploaded; nothing when it failed.</summary>
    private static string Upload(string bucket, string objectPath, string file)
    {
        var buckets = Path.Combine(Folders.Persistent, "Buckets") + Path.DirectorySeparatorChar;
        var target = Path.GetFullPath(Path.Combine(buckets, bucket, objectPath));
        try
        {
            // The path is made of what servers and scripts say.
            if (!target.StartsWith(buckets, StringComparison.Ordinal))
                throw new IOException($"{bucket}/{objectPath} lies outside the storage");
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(Folders.Own(file, toRead: true), target, overwrite: true);
            Forget(buckets);
            return file;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"Nothing was uploaded: {error.Message}");
            return "";
        }
    }

    /// <summary>Each start uploads something: the oldest go, with the folders that this empties.</summary>
    private static void Forget(string buckets)
    {
        foreach (var old in new DirectoryInfo(buckets).GetFiles("*", SearchOption.AllDirectories).OrderByDescending(static file => file.LastWriteTimeUtc).Skip(UploadsKept))
        {
            try
            {
                old.Delete();
                for (var place = old.Directory!; place.FullName.Length > buckets.Length && !place.EnumerateFileSystemInfos().Any(); place = place.Parent!)
                    place.Delete();
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // Somebody reads it. It goes with the next upload.
            }
        }
    }
}
