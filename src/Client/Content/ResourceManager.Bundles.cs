using Zvk.Client.Core.Logging;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;

namespace Zvk.Client.Content;

// Loads bundles with their dependencies, before the call returns.
public sealed partial class ResourceManager
{
    /// <summary>The most bundles that are read ahead: enough that nobody waits. Each takes up memory until it is requested.</summary>
    private const int MaxAhead = 16;

    /// <summary>Bundles that somebody is about to request, in that order.</summary>
    private readonly Queue<string> _upcoming = new();

    /// <summary>Dependencies of dependencies are followed to this depth.</summary>
    public const int MaxRecursiveDepth = 15;

    private const string Tag = "Resource";

    private readonly AssetCache _temporary = new();
    private readonly AssetCache _persistent = new();
    private readonly List<string> _persistentPaths = [];
    private readonly Dictionary<string, string[]> _dependencies = [];

    // Only holds paths that were loaded: texts of other players can contain any path, without end.
    private readonly Dictionary<string, string> _bundleNames = [];
    private Manifest? _manifest;

    /// <summary>The asset at a path; null, with a warning unless silent, when there is none of that type.</summary>
    public T? GetResourceByType<T>(string? resRefPath, bool silent = false) where T : Asset
    {
        string? name = null;
        var isCached = resRefPath is not null && _bundleNames.TryGetValue(resRefPath, out name);
        if (!isCached)
            name = DeduceStaticResorucePath(resRefPath);
        var asset = name is null ? null : GetResource<T>(name);
        if (asset is not null && !isCached)
            _bundleNames[resRefPath!] = name!;
        if (asset is null && !silent)
            WarnMissing(resRefPath);
        return asset;
    }

    /// <summary>Loads a bundle after its dependencies, even when some of those fail.</summary>
    public T? GetResource<T>(string resRefPath) where T : Asset
    {
        var realPath = DeduceResourceRealPath(resRefPath);
        var dependencies = GetDependencies(realPath);
        if (GetResourceFromCache<Asset>(realPath) is null)
            OpenInParallel(dependencies.AsSpan(Math.Min(1, dependencies.Length))); // the first one is opened by this thread, at once
        foreach (var dependency in dependencies)
            FetchSingleAsset<Asset>(dependency);
        return FetchSingleAsset<T>(realPath);
    }

    public T? FetchSingleAsset<T>(string resRealPath) where T : Asset =>
        GetResourceFromCache<T>(resRealPath) ?? LoadAssetBundle<T>(resRealPath);

    public T? LoadAssetBundle<T>(string resRealPath) where T : Asset
    {
        if (FinishRunningLoad(resRealPath))
        {
            ReadAhead();
            return GetResourceFromCache<T>(resRealPath);
        }
        if (DeduceResourcePhysicalPath(resRealPath) is not { } file)
            return null;
        return Keep(resRealPath, Bundle.Open(file)) as T;
    }

    /// <summary>Null also when the asset is of another type.</summary>
    public T? GetResourceFromCache<T>(string? resRealPath) where T : Asset =>
        resRealPath is null ? null : CacheOf(resRealPath).Find(resRealPath)?.asset as T;

    public void CacheResource(string resRefPath, Bundle? bundle, Asset? asset)
    {
        if (asset is null)
            return;
        CacheOf(resRefPath).Put(resRefPath, new(bundle, asset));
        if (bundle is not null)
            GameDebug.LogInfo(Tag, $"New cached resource: [{bundle.Name}]");
    }

    /// <summary>
    /// Whether the resource is kept until the manager is destroyed. This follows the list of persistent paths as it is at the moment.
    /// </summary>
    public bool IsPersistentResource(string resRefPath)
    {
        foreach (var part in _persistentPaths)
        {
            if (resRefPath.Contains(part, StringComparison.Ordinal))
                return true;
        }
        return false;
    }

    public void AddPersistentResource(string path)
    {
        _persistentPaths.Add(path);
        _temporary.Move(IsPersistentResource, _persistent);
    }

    public void RemovePersistentResource(string path)
    {
        _persistentPaths.Remove(path);
        _persistent.Move(path => !IsPersistentResource(path), _temporary);
    }

    /// <summary>
    /// The bundles that a bundle needs itself, in the manifest's order and the player's language; null without a manifest.
    /// </summary>
    public List<string>? GetDirectDependencies(string resRealPath) =>
        _manifest?.DependenciesOf(resRealPath).Select(DeduceResourceRealPath).ToList();

    /// <summary>All dependencies of a bundle, direct or not, each before those that need it.</summary>
    public string[] GetDependencies(string resRealPath)
    {
        if (!IsListed(resRealPath))
            return [];
        if (_dependencies.TryGetValue(resRealPath, out var cached))
            return cached;
        var all = new List<string>();
        Walk(resRealPath, 0);
        all.Reverse();
        return _dependencies[resRealPath] = [.. all];

        void Walk(string path, int depth)
        {
            if (depth > MaxRecursiveDepth)
            {
                LogTooDeep(path);
                return;
            }
            foreach (var dependency in GetDirectDependencies(path) ?? [])
            {
                all.Add(dependency);
                Walk(dependency, depth + 1);
            }
        }
    }

    /// <summary>Reads an asset from the content that came with the program, whatever was downloaded.</summary>
    private static T? ReadBuiltIn<T>(string path) where T : Asset
    {
        var bundle = Bundle.Open(Path.Combine(Folders.BuiltIn, PATCH_PATH, NameOf(path)));
        var asset = bundle?.Take() as T;
        bundle?.Unload(withAssets: false);
        return asset;
    }

    /// <summary>
    /// For a caller that is about to request all these assets in this order: other threads read them and their dependencies, always a few
    /// ahead of the caller.
    /// </summary>
    public void OpenTogether(IEnumerable<string> resRefPaths)
    {
        _upcoming.Clear();
        foreach (var path in resRefPaths)
        {
            if (DeduceStaticResorucePath(path) is not { } name)
                continue;
            var realPath = DeduceResourceRealPath(name);
            foreach (var dependency in GetDependencies(realPath))
                _upcoming.Enqueue(dependency);
            _upcoming.Enqueue(realPath);
        }
        ReadAhead();
    }

    private void ReadAhead()
    {
        while (_upcoming.Count > 0 && _loading.Count < MaxAhead)
            OpenInParallel([_upcoming.Dequeue()]);
    }

    /// <summary>Lets several threads read and decode bundles at the same time.</summary>
    private void OpenInParallel(ReadOnlySpan<string> bundles)
    {
        foreach (var name in bundles)
        {
            if (!_loading.ContainsKey(name) && GetResourceFromCache<Asset>(name) is null && DeduceResourcePhysicalPath(name) is { } file)
                _loading[name] = new() { Opening = Bundle.OpenInBackground(file) };
        }
    }

    /// <summary>The paths of all assets that begin with this text. What follows it is in lower case.</summary>
    public string[] FindAll(string beginning)
    {
        var name = $"{FOLDER_AB}/{beginning}".ToLowerInvariant();
        return [.. (_manifest?.Names ?? []).Where(bundle => bundle.StartsWith(name, StringComparison.Ordinal)).Select(bundle => beginning + bundle[name.Length..])];
    }

    private void InitManifest()
    {
        _manifest = FetchSingleAsset<Manifest>(PATCH_PATH) ?? (LeavePatch() ? FetchSingleAsset<Manifest>(PATCH_PATH) : null);
        if (_manifest is null)
            GameDebug.LogError(Tag, $"There is no manifest: {Path.Combine(_internalPatchPath, PATCH_PATH)}");
    }

    /// <summary>Caches the asset of a bundle, whatever type was requested. A bundle without an asset must not stay open.</summary>
    private Asset? Keep(string path, Bundle? bundle)
    {
        if (bundle is null)
        {
            GameDebug.LogWarning(Tag, $"Bundle load failed: [{path}]");
            return null;
        }
        var asset = bundle.Take();
        if (asset is null)
            bundle.Unload(withAssets: false);
        CacheResource(path, bundle, asset);
        return asset;
    }

    private AssetCache CacheOf(string path) => IsPersistentResource(path) ? _persistent : _temporary;

    private static void LogTooDeep(string path) =>
        GameDebug.LogError(Tag, $"GetDependenciesRecursive is too deep! resRealPath=[{path}] was not loaded fully.");

    private static void WarnMissing(string? path) => GameDebug.LogWarning(Tag, $"策划们,缺少资源: {path}");
}
