using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Templates as they lie in bundles. The assets they name by path are the bundle's references, and load with it.</summary>
internal static class TemplateFile
{
    public static Finish? Read(BundleFile file)
    {
        var root = TemplateNode.Unpack(file.Payload);
        return () => new Template(root, file.BundleName, Find);

        // A sprite by the path of a picture is the whole of it; one below the path of a sheet is a frame.
        EngineObject? Find(string path, Type type) => NamedAssets.Find(path, type) ?? file.Refer(path) switch
        {
            Texture texture when type == typeof(Sprite) => texture.Sprite,
            Sheet sheet when type == typeof(Texture) => sheet.Palette,
            null when type == typeof(Sprite) && path.LastIndexOf('/') is > 0 and var end => (file.Refer(path[..end]) as Sheet)?[path[(end + 1)..]],
            var asset => type.IsInstanceOfType(asset) ? asset : null,
        };
    }
}
