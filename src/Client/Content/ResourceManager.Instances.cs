using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Content;

// Releases what was loaded, and creates scene objects from templates.
public sealed partial class ResourceManager
{
    private readonly Dictionary<string, Queue<SceneObject>> _pooled = [];
    private SceneObject? _poolRoot;

    /// <summary>Unloads the bundles. Their assets are destroyed as well, or else stay with those who use them.</summary>
    public void ReleaseTemporaryAssetBundle(bool unloadAsset) => _temporary.Unload(unloadAsset);

    public void ReleasePersistentAssetBundle(bool unloadAsset) => _persistent.Unload(unloadAsset);

    /// <summary>T is a type of asset. If it is a type of component, all templates that contain one are released.</summary>
    public void ReleaseTemporaryAssetBundleByType<T>(bool unloadAsset) where T : class =>
        _temporary.Unload(typeof(T).IsAssignableTo(typeof(Component))
            ? static asset => asset is Template template && template.Has(typeof(T))
            : static asset => asset is T, unloadAsset);

    /// <summary>
    /// Takes an object of that name from the pool, as it was left: still inactive, below the pool. Null when there is none.
    /// </summary>
    public SceneObject? TryGetCacheObject(string name)
    {
        var path = name.TrimEnd('/');
        return _pooled.TryGetValue(path[(path.LastIndexOf('/') + 1)..], out var queue) && queue.TryDequeue(out var pooled) ? pooled.Alive() : null;
    }

    public void RecycleCacheObject(SceneObject go)
    {
        if (!_pooled.TryGetValue(go.Name, out var queue))
            _pooled[go.Name] = queue = [];
        queue.Enqueue(go);
        go.SetParent(_poolRoot);
    }

    /// <summary>Destroys all objects in the pool.</summary>
    public void ResetInstanceCache()
    {
        _pooled.Clear();
        _poolRoot?.DestroyNow();
        _poolRoot = new SceneObject("InstanceCache", Owner) { Active = false };
    }

    /// <summary>An object from the pool, as it is, or else a new one. Without such a template, logs a warning and returns null.</summary>
    public SceneObject? InstantiateTemplate(string name, Vector3 position, Quaternion rotation) =>
        InstantiateTemplateAttached(name, position, rotation, null);

    public SceneObject? InstantiateTemplateAttached(string name, Vector3 position, Quaternion rotation, Transform? parent) =>
        TryGetCacheObject(name) ?? Make(GetResourceByType<Template>(name), position, rotation, parent);

    /// <summary>Creates a new object, never one from the pool. The callback gets null when there is no such template.</summary>
    public void InstantiateTemplateAsync(string name, Vector3 position, Quaternion rotation, Action<SceneObject?> callback, bool lockInput = false) =>
        GetResourceByTypeAsync<Template>(name, template => callback(Make(template, position, rotation, null)), lockInput);

    public SceneObject? InstantiateTemplateAndResetShader(string name, Vector3 position, Quaternion rotation) =>
        InstantiateTemplate(name, position, rotation);

    // These do nothing: shaders are right from the start.
    public void ResetRenderShader(SceneObject? obj) { }
    public void ResetMaterialShader(Material? mat) { }

    public SceneObject? InstantiateWindowTemplate(string windowName) =>
        InstantiateTemplate($"Window/{windowName}", Vector3.Zero, Quaternion.Identity);

    public SceneObject? InstantiateWindowTemplateAttached(string windowName, Transform? parent) =>
        InstantiateTemplateAttached($"Window/{windowName}", Vector3.Zero, Quaternion.Identity, parent);

    public void InstantiateWindowTemplateAsync(string windowName, Action<SceneObject?> callback, bool lockInput = false) =>
        InstantiateTemplateAsync($"Window/{windowName}", Vector3.Zero, Quaternion.Identity, callback, lockInput);

    /// <summary>
    /// Reads a template that came with the program, whatever was downloaded: some are needed before anything can be patched.
    /// </summary>
    public static Template? BuiltIn(string name) => ReadBuiltIn<Template>($"Resources/{name}");

    /// <summary>Creates the objects of a built-in template. Their name keeps the suffix "(Clone)".</summary>
    public static SceneObject? CreateFromResource(string fileName, Vector3 position, Quaternion rotation)
    {
        if (BuiltIn(fileName) is { } template)
            return template.Instantiate(position, rotation);
        GameDebug.LogWarning(Tag, $"Built-in resource not found: {fileName}");
        return null;
    }

    // References aren't counted: an asset lives as long as it is cached or used.
    public T? AcquireAsset<T>(string path, object? reference) where T : Asset => GetResourceByType<T>(path);
    public Asset? AcquireAssetObject(string path, object? reference) => GetResourceByType<Asset>(path);
    public void ReleaseAsset<T>(T? asset, object? reference) where T : Asset { }
    public void ReleaseAssetObject(Asset? asset, object? reference) { }

    private static SceneObject? Make(Template? template, Vector3 position, Quaternion rotation, Transform? parent)
    {
        if (template?.Instantiate(position, rotation, parent?.Owner) is not { } instance)
            return null;
        // Scripts of the template may have renamed the object already.
        if (instance.Name.EndsWith(Template.CopySuffix, StringComparison.Ordinal))
            instance.Name = instance.Name[..^Template.CopySuffix.Length];
        return instance;
    }
}
