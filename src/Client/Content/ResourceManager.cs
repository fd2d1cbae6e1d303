using System.Numerics;
using Zvk.Client.Core;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Client.Content;

/// <summary>The one entry to assets and local files.</summary>
public sealed class ResourceManager : SingletonBehaviour<ResourceManager>
{
    /// <summary>Finds the templates that come with the program, whatever was downloaded; null when there is none of that name.</summary>
    public static Func<string, Template?> BuiltIn { get; set; } = static _ => null;

    /// <summary>An asset is being loaded in the background.</summary>
    public bool IsBusy => false;

    /// <summary>Makes the objects of a built-in template; null with a warning when there is none of that name.</summary>
    public static SceneObject? CreateFromResource(string fileName, Vector3 position, Quaternion rotation)
    {
        if (BuiltIn(fileName) is { } template)
            return template.Instantiate(position, rotation);
        GameDebug.LogWarning("Resource", $"Built-in resource not found: {fileName}");
        return null;
    }

    /// <summary>The bytes of a text asset; null when there is none. For now only scripts, unpacked.</summary>
    public byte[]? GetBytes(string textName) => ReadBytes(Path.Combine(Folders.BuiltIn, $"{textName}.lua"), 0);

    public byte[]? ReadBytes(string path, uint keyHash) => File.Exists(path) ? File.ReadAllBytes(path) : null;

    public void WriteBytes(string path, byte[] data, uint keyHash) => File.WriteAllBytes(path, data);

    public void ClearRuntimeAnimTable() { }
    public void ResetInstanceCache() { }
    public void ReleaseTemporaryAssetBundle(bool unloadAsset) { }
}
