using System.Numerics;
using Zvk.Client.Core;
using Zvk.Engine.Objects;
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

    public void ClearRuntimeAnimTable() { }
    public void ResetInstanceCache() { }
    public void ReleaseTemporaryAssetBundle(bool unloadAsset) { }
}
