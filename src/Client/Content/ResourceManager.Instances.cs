using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Content;

// Release of what was loaded, and scene objects made from templates.
public sealed partial class ResourceManager
{
    private readonly Dictionary<string, Queue<SceneObject>> _parked = [];
    private SceneObject? _parkingPlace;

    /// <summary>Assets already taken live on, or else are destroyed with their bundles.</summary>
    public void ReleaseTemporaryAssetBundle(bool unloadAsset) => _temporary.Unload(unloadAsset);

    public void ReleasePersistentAssetBundle(bool unloadAsset) => _persistent.Unload(unloadAsset);

    /// <summary>T is a kind of asset, or of component: then templates that carry one go.</summary>
    public void ReleaseTemporaryAssetBundleByType<T>(bool unloadAsset) where T : class =>
        _temporary.Unload(typeof(T).IsAssignableTo(typeof(Component))
            ? static asset => asset is Template template && template.Has(typeof(T))
            : static asset => asset is T, unloadAsset);

    /// <summary>A parked object of that name, as it was left: hidden below the pool. Null when there is none.</summary>
    public SceneObject? TryGetCacheObject(string name)
    {
        var path = name.TrimEnd('/');
        return _parked.TryGetValue(path[(path.LastIndexOf('/') + 1)..], out var queue) && queue.TryDequeue(out var parked) ? parked.Alive() : null;
    }

    public void RecycleCacheObject(SceneObject go)
    {
        if (!_parked.TryGetValue(go.Name, out var queue))
            _parked[go.Name] = queue = [];
        queue.Enqueue(go);
        go.SetParent(_parkingPlace);
    }

    /// <summary>Destroys all parked objects.</summary>
    public void ResetInstanceCache()
    {
        _parked.Clear();
        _parkingPlace?.DestroyNow();
        _parkingPlace = new SceneObject("InstanceCache", Owner) { Active = false };
    }

    /// <summary>A parked object as it is, or a new one; null with a warning when there is no such template.</summary>
    public SceneObject? InstantiateTemplate(string name, Vector3 position, Quaternion rotation) =>
        InstantiateTemplateAttached(name, position, rotation, null);

    public SceneObject? InstantiateTemplateAttached(string name, Vector3 position, Quaternion rotation, Transform? parent) =>
        TryGetCacheObject(name) ?? Make(GetResourceByType<Template>(name), position, rotation, parent);

    /// <summary>Always a new object. The callback gets null when there is no such template.</summary>
    public void InstantiateTemplateAsync(string name, Vector3 position, Quaternion rotation, Action<SceneObject?> callback, bool lockInput = false) =>
        GetResourceByTypeAsync<Template>(name, template => callback(Make(template, position, rotation, null)), lockInput);

    public SceneObject? InstantiateTemplateAndResetShader(string name, Vector3 position, Quaternion rotation) =>
        InstantiateTemplate(name, position, rotation);

    // Shaders are right from the start here.
    public void ResetRenderShader(SceneObject? obj) { }
    public void ResetMaterialShader(Material? mat) { }

    public SceneObject? InstantiateWindowTemplate(string windowName) =>
        InstantiateTemplate($"Window/{windowName}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? InstantiateWindowTemplateAttached(string windowName, Transform? parent) =>
        InstantiateTemplateAttached($"Window/{windowName}", Vector3.Zero, Quaternion.Identity, parent);

    public void InstantiateWindowTemplateAsync(string windowName, Action<SceneObject?> callback, bool lockInput = false) =>
        InstantiateTemplateAsync($"Window/{windowName}", Vector3.Zero, Quaternion.Identity, callback, lockInput);

    /// <summary>A template that comes with the program, whatever was downloaded: some are needed before anything can be patched.</summary>
    public static Template? BuiltIn(string name) => ReadBuiltIn<Template>($"Resources/{name}");

    /// <summary>Makes the objects of a built-in template. Their name keeps its suffix.</summary>
    public static SceneObject? CreateFromResource(string fileName, Vector3 position, Quaternion rotation)
    {
        if (BuiltIn(fileName) is { } template)
            return template.Instantiate(position, rotation);
        GameDebug.LogWarning(Tag, $"Built-in resource not found: {fileName}");
        return null;
    }

    // Nobody counts references: an asset lives as long as it is cached or used.
    public T? AcquireAsset<T>(string path, object? reference) where T : Asset => GetResourceByType<T>(path);
    public Asset? AcquireAssetObject(string path, object? reference) => GetResourceByType<Asset>(path);
    public void ReleaseAsset<T>(T? asset, object? reference) where T : Asset { }
    public void ReleaseAssetObject(Asset? asset, object? reference) { }

    private static SceneObject? Make(Template? template, Vector3 position, Quaternion rotation, Transform? parent)
    {
        if (template?.Instantiate(position, rotation, parent?.Owner) is not { } made)
            return null;
        // Its own scripts may have named it already.
        if (made.Name.EndsWith(Template.CopySuffix, StringComparison.Ordinal))
            made.Name = made.Name[..^Template.CopySuffix.Length];
        return made;
    }
}
