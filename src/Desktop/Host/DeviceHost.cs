using System.Globalization;
using System.IO.Hashing;
using Zvk.Client.Content;
using Zvk.Engine.Platform;

namespace Zvk.Desktop.Host;

internal sealed class DeviceHost(Settings settings)
{
    private string? _version;

    public object? Call(string method, object?[] args)
    {
        switch (method)
        {
            case "External_SecureDataPath":
                return Folders.Secure;
            case "External_DoesAssetExist":
                return File.Exists(Folders.Own(Path.Combine(Folders.BuiltIn, $"{args[0]}"), toRead: true));
            case "External_GetAppVersion":
                return _version ??= $"{settings.AppVersion}-{DescribeContent()}";
            case "External_GetPerformanceScore":
                return settings.Host.PerformanceScore;
            case "External_GetDeviceMemory":
                return (long)Device.MemoryMegabytes << 20;
            case "External_GetModel":
                return "Desktop";
            case "External_GetLocaleCountryCode":
                return Device.Country;
            case "External_ReportWorldId":
                DesktopHost.Welcome(settings.Host);
                return null;
            case "External_GetNotch":
                return -1;
            case "External_SaveToAlbum":
                DesktopHost.Tell("BroadcastEvent", SaveToAlbum($"{args[0]}") ? $"{args[1]}" : $"{args[2]}");
                return null;
            default:
                Log.Info($"{method} {string.Join(' ', args)}");
                return null;
        }
    }

    /// <summary>
    /// The checksum of the built content, as a part of the version. Developers rebuild the game all day, and patches made for an earlier
    /// build must not be applied to a later one. It reads the manifest, which the packer changes whenever a bundle has changed, and the
    /// patches of the own server.
    /// </summary>
    private static string DescribeContent()
    {
        var checksum = new Crc32();
        foreach (var folder in new[] { ResourceManager.PATCH_PATH, "Patches" }.Select(static name => new DirectoryInfo(Path.Combine(Folders.BuiltIn, name))).Where(static folder => folder.Exists))
        {
            foreach (var file in folder.GetFiles().OrderBy(static file => file.Name, StringComparer.Ordinal))
                checksum.Append(File.ReadAllBytes(file.FullName));
        }
        return checksum.GetCurrentHashAsUInt32().ToString(CultureInfo.InvariantCulture);
    }

    private static bool SaveToAlbum(string picture)
    {
        try
        {
            var source = Uri.TryCreate(picture, UriKind.Absolute, out var address) && address.IsFile ? address.LocalPath : picture;
            // This is the only place outside the game's folders. Nothing may get there that a click would start as a program.
            if (Path.GetExtension(source).ToLowerInvariant() is not (".png" or ".jpg" or ".jpeg" or ".webp" or ".gif"))
                throw new ArgumentException($"{source} is no picture");
            var album = Environment.GetFolderPath(Environment.SpecialFolder.MyPictures) is { Length: > 0 } pictures ? pictures : Folders.Persistent;
            var target = Path.Combine(album, "Zvk", $"{DateTime.Now:yyyy-MM-dd HH-mm-ss-fff}{Path.GetExtension(source)}");
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(Folders.Own(source, toRead: true), target);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException)
        {
            Log.Warning($"The picture was not saved: {error.Message}");
            return false;
        }
    }
}
