/*
 * Opens bundles of the game by lower-case path and hands out their assets. Load goes through Take,
 * which keeps results in a shared dictionary, while LoadAtlas reads its file anew and builds a
 * separate object at each call.
 */
using Zvk.Engine.Assets;
using Zvk.Engine.Templates;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

/// <summary>Loads packed files of the sample game, which lie beside the tests.</summary>
internal static class GameFiles
{
    private static readonly Dictionary<string, Asset?> _known = [];

    /// <summary>
    /// Templates refer to component types, so the types must be registered before the first
    /// template is built; a static constructor ensures that.
    /// </summary>
    static GameFiles() => ComponentTypes.Add(typeof(Atlas).Assembly);

    public static T Load<T>(string path) where T : Asset => (T)Take("assetbundle/" + path.ToLowerInvariant())!;

    /// <summary>The atlas component, on an object of its own.</summary>
    public static Atlas LoadAtlas(string name)
    {
        var file = BundleFile.Read(File.ReadAllBytes(PathOf($"assetbundle/dependencies/atlas/{name.ToLowerInvariant()}")))!;
        var template = new Template(TemplateNode.Unpack(file.Payload), file.BundleName, static (path, _) => Load<Asset>(path));
        return template.Instantiate().Get<Atlas>()!;
    }

    private static Asset? Take(string name)
    {
        if (!_known.TryGetValue(name, out var asset))
        {
            // Set before opening, so that a bundle that needs another one gets it through the same
            // cache. A null result is remembered too.
            Bundle.Resolve = Take;
            _known[name] = asset = Bundle.Open(PathOf(name))?.Take();
        }
        return asset;
    }

    private static string PathOf(string name) => Path.Combine(AppContext.BaseDirectory, "game", "Patch", name);
}
