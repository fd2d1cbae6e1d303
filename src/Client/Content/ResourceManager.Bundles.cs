using Zvk.Client.Core.Logging;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;

namespace Zvk.Client.Content;

// Bundles with what they need, loaded within the call.
public sealed partial class ResourceManager
{
    /// <summary>Enough that nobody waits; each lies in memory until its turn comes.</summary>
    private const int MostAhead = 16;

    /// <summary>Bundles that somebody is about to ask for, in that order.</summary>
    private readonly Queue<string> _awaited = new();

    /// <summary>Chains of bundles that need each other are followed this far.</summary>
    public const int MaxRecursiveDepth = 15;

    private const string Tag = "Resource";

    private readonly AssetCache _temporary = new();
    private readonly AssetCache _persistent = new();
    private readonly List<string> _persistentPaths = [];
    private readonly Dictionary<string, string[]> _dependencies = [];

    // Only for what has loaded: texts of other players name any path.
    private readonly Dictionary<string, string> _bundleNames = [];
    private Manifest? _manifest;

    /// <summary>The asset at a path; null, with a warning unless silent, when there is none of that kind.</summary>
    public T? GetResourceByType<T>(string? resRefPath, bool silent = false) where T : Asset
    {
        string? name = null;
        var known = resRefPath is not null && _bundleNames.TryGetValue(resRefPath, out name);
        if (!known)
            name = DeduceStaticResorucePath(resRefPath);
        var asset = name is null ? null : GetResource<T>(name);
        if (asset is not null && !known)
            _bundleNames[resRefPath!] = name!;
        if (asset is null && !silent)
            WarnMissing(resRefPath);
        return asset;
    }

    /// <summary>Loads what the bundle needs first; it loads even when some of that fails.</summary>
    public T? GetResource<T>(string resRefPath) where T : Asset
    {
        var real = DeduceResourceRealPath(resRefPath);
        var dependencies = GetDependencies(real);
        if (GetResourceFromCache<Asset>(real) is null)
            OpenSideBySide(dependencies.AsSpan(Math.Min(1, dependencies.Length))); // the first one is opened here, at once
        foreach (var needed in dependencies)
            FetchSingleAsset<Asset>(needed);
        return FetchSingleAsset<T>(real);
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

    /// <summary>Null also for an asset of another kind.</summary>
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

    /// <summary>Kept until the manager goes. Decided anew at every look-up, by the list of that moment.</summary>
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

    /// <summary>In the manifest's order, each in the player's language; null without a manifest.</summary>
    public List<string>? GetDirectDependencies(string resRealPath) =>
        _manifest?.DependenciesOf(resRealPath).Select(DeduceResourceRealPath).ToList();

    /// <summary>All that a bundle needs, each before those that need it.</summary>
    public string[] GetDependencies(string resRealPath)
    {
        if (!IsListed(resRealPath))
            return [];
        if (_dependencies.TryGetValue(resRealPath, out var known))
            return known;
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
            foreach (var needed in GetDirectDependencies(path) ?? [])
            {
                all.Add(needed);
                Walk(needed, depth + 1);
            }
        }
    }

    /// <summary>The asset as the program brought it, whatever was downloaded.</summary>
    private static T? ReadBuiltIn<T>(string path) where T : Asset
    {
        var bundle = Bundle.Open(Path.Combine(Folders.BuiltIn, PATCH_PATH, NameOf(path)));
        var asset = bundle?.Take() as T;
        bundle?.Unload(withAssets: false);
        return asset;
    }

    /// <summary>
    /// For a caller about to ask for all of them in this order: other cores read them and what they need, always a few ahead of the
    /// caller.
    /// </summary>
    public void OpenTogether(IEnumerable<string> resRefPaths)
    {
        _awaited.Clear();
        foreach (var path in resRefPaths)
        {
            if (DeduceStaticResorucePath(path) is not { } name)
                continue;
            var real = DeduceResourceRealPath(name);
            foreach (var needed in GetDependencies(real))
                _awaited.Enqueue(needed);
            _awaited.Enqueue(real);
        }
        ReadAhead();
    }

    private void ReadAhead()
    {
        while (_awaited.Count > 0 && _loading.Count < MostAhead)
            OpenSideBySide([_awaited.Dequeue()]);
    }

    /// <summary>Several cores read and decode what one would have to do in turn.</summary>
    private void OpenSideBySide(ReadOnlySpan<string> bundles)
    {
        foreach (var name in bundles)
        {
            if (!_loading.ContainsKey(name) && GetResourceFromCache<Asset>(name) is null && DeduceResourcePhysicalPath(name) is { } file)
                _loading[name] = new() { Opening = Bundle.OpenInBackground(file) };
        }
    }

    /// <summary>The paths of all that begins so, in small letters behind the beginning.</summary>
    public string[] FindAll(string beginning)
    {
        var name = $"{FOLDER_AB}/{beginning}".ToLowerInvariant();
        return [.. (_manifest?.Names ?? []).Where(known => known.StartsWith(name, StringComparison.Ordinal)).Select(known => beginning + known[name.Length..])];
    }

    private void InitManifest()
    {
        _manifest = FetchSingleAsset<Manifest>(PATCH_PATH) ?? (LeavePatch() ? FetchSingleAsset<Manifest>(PATCH_PATH) : null);
        if (_manifest is null)
            GameDebug.LogError(Tag, $"There is no manifest: {Path.Combine(_internalPatchPath, PATCH_PATH)}");
    }

    /// <summary>Caches the asset whatever kind was asked for; a bundle that brings nothing must not stay open.</summary>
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
