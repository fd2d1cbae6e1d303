using System.Text.RegularExpressions;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Content;

/// <summary>
/// Gives access to all assets, texts and small local files. Each asset lies in a bundle of its own, in the patch folder or else in the
/// content that came with the program. Callers name a path ("Window/Main/Main"); the bundle of the player's language wins. Main thread
/// only.
/// </summary>
public sealed partial class ResourceManager : SingletonBehaviour<ResourceManager>
{
    /// <summary>First folder of every bundle name.</summary>
    public const string FOLDER_AB = "AssetBundle";

    /// <summary>Name of both patch folders and of the manifest's bundle.</summary>
    public const string PATCH_PATH = "Patch";

    public const string PATCH_CACHE_PATH = "PatchCache";

    private const string LockName = "Patch.lock";
    private const string StartsName = "Patch.starts";

    // Only holds paths that the manifest lists: texts of other players can contain any path, without end.
    private readonly Dictionary<string, string> _realPaths = [];
    private string _lockPath = "";
    private string _startsPath = "";
    private string _externalPatchPath = "";
    private string _patchCachePath = "";
    private string _internalPatchPath = "";

    /// <summary>The folder of downloaded bundles. Each is used instead of the built-in one of the same name.</summary>
    public string ExternalPatchPath => _externalPatchPath;

    public string PatchCachePath => _patchCachePath;

    /// <summary>The folder in which archives are unpacked, on the same disk as the patch folder.</summary>
    internal string PatchWorkshopPath { get; private set; } = "";

    /// <summary>
    /// True from the start of an update until it has succeeded. Meanwhile nothing is read from the patch folder. A file on the disk keeps
    /// this across starts.
    /// </summary>
    public bool PatchLocked
    {
        get => File.Exists(_lockPath);
        set
        {
            if (value)
                File.WriteAllBytes(_lockPath, []);
            else
                File.Delete(_lockPath);
        }
    }

    /// <summary>Whether the game uses downloaded content.</summary>
    private bool HasPatch => !PatchLocked && Directory.Exists(_externalPatchPath) && Directory.EnumerateFileSystemEntries(_externalPatchPath).Any();

    public string SharePath => Folders.Persistent;

    public static string GetInternalPatchPrefix() => Folders.BuiltIn;

    public bool IsDevelopResMode() => false;

    /// <summary>Null when the host names no folder.</summary>
    public string? GetWritablePath(string path) =>
        NativeInterface.External_SecureDataPath() is { } folder ? Path.Combine(folder, path) : null;

    public string GetTempWritablePath(string path) => Path.Combine(Folders.Temporary, path);

    /// <summary>The bundle name of a path as callers write it; null for an empty one. Names have "/" on every machine.</summary>
    public string? DeduceStaticResorucePath(string? resRefPath) => string.IsNullOrEmpty(resRefPath) ? null : NameOf(resRefPath);

    /// <summary>
    /// The bundle in the player's language if the manifest lists it, else the neutral one. For names that the manifest lists, the first
    /// answer applies as long as the manager lives, even after a change of language.
    /// </summary>
    public string DeduceResourceRealPath(string resRefPath)
    {
        if (_realPaths.TryGetValue(resRefPath, out var cached))
            return cached;
        var neutral = resRefPath.Contains("i18n", StringComparison.Ordinal) ? LanguageFolder().Replace(resRefPath, "/") : resRefPath;
        var translated = LocaleManager.Instance?.GetSubstitutePath(neutral);
        var realPath = translated is not null && IsListed(translated) ? translated : neutral;
        if (IsListed(resRefPath))
            _realPaths[resRefPath] = realPath;
        return realPath;
    }

    /// <summary>The file to load a bundle from; null when there is none, or the name would leave its folder.</summary>
    public string? DeduceResourcePhysicalPath(string resRealName)
    {
        if (!StaysInside(resRealName))
            return null;
        if (!PatchLocked && Path.Combine(_externalPatchPath, resRealName) is var downloaded && File.Exists(downloaded))
            return downloaded;
        var builtIn = Path.Combine(_internalPatchPath, resRealName);
        return NativeInterface.External_DoesAssetExist(builtIn) ? builtIn : null;
    }

    /// <summary>
    /// The path of a plain file of the content; null when there is none. Downloaded files come before built-in ones, and translated
    /// before neutral ones.
    /// </summary>
    public string? ResolveStreamingAssetPath(string asset)
    {
        if (!StaysInside(asset))
            return null;
        string[] names = [LocaleManager.Instance?.GetSubstitutePath(asset) ?? asset, asset];
        foreach (var folder in (ReadOnlySpan<string>)[Path.Combine(_externalPatchPath, "StreamingAssets"), Folders.BuiltIn])
        {
            if (names.Select(name => Path.Combine(folder, name)).FirstOrDefault(NativeInterface.External_DoesAssetExist) is { } path)
                return path;
        }
        return null;
    }

    private bool IsListed(string name) => _manifest?.Contains(name) == true;

    private static string NameOf(string path) => $"{FOLDER_AB}/{path}".ToLowerInvariant();

    protected override void InitSingleton()
    {
        _lockPath = Folders.Reserve(Path.Combine(Folders.Persistent, LockName));
        _startsPath = Folders.Reserve(Path.Combine(Folders.Persistent, StartsName));
        var folder = GetWritablePath("") ?? throw new InvalidOperationException("The host names no folder for the game's own files");
        _versionPath = Folders.Reserve(Path.Combine(folder, VersionInfoName));
        _externalPatchPath = Folders.Reserve(Path.GetFullPath(Path.Combine(folder, PATCH_PATH)));
        _patchCachePath = Folders.Reserve(Path.GetFullPath(Path.Combine(Folders.Persistent, PATCH_CACHE_PATH)));
        PatchWorkshopPath = Folders.Reserve(Path.Combine(folder, "PatchWorkshop"));
        _internalPatchPath = Path.Combine(Folders.BuiltIn, PATCH_PATH);
        TryChange(() =>
        {
            Directory.CreateDirectory(_externalPatchPath);
            Directory.CreateDirectory(_patchCachePath);
        });
        Bundle.Resolve = static name => Instance?.GetResource<Asset>(name);
        Atlas.Source = static name => Instance?.GetUIAtlas(name);
        WidgetFont.Source = static name => Instance?.GetUIFont(name);

        LoadPreferences();
        if ((NativeInterface.External_GetAppVersion() ?? "") is var installed && VersionInfo.AppVersion != installed)
            ChangeAppVersion(installed);
        InitManifest();
        PreloadShaders();
        ResetInstanceCache();
    }

    protected override void DestroySingleton()
    {
        QuitStart();
        AbandonLoads();
        _manifest?.Destroy();
        _manifest = null;
        ReleaseTemporaryAssetBundle(unloadAsset: true);
        ReleasePersistentAssetBundle(unloadAsset: true);
    }

    /// <summary>Whether the path stays below its folder. It may come from the text of another player.</summary>
    private static bool StaysInside(string path) =>
        path != "" && !Path.IsPathRooted(path) && !path.Contains('\\') && !path.Contains('\0') && !path.Split('/').Contains("..");

    [GeneratedRegex("/i18n/[^/]+/")]
    private static partial Regex LanguageFolder();
}
