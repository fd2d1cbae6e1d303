using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Templates;

/// <summary>Reads templates from bundles. The assets that they name by path are references of the bundle, and loaded with it.</summary>
internal static class TemplateFile
{
    public static Finish? Read(BundleFile file)
    {
        var root = TemplateNode.Unpack(file.Payload);
        return () => new Template(root, file.BundleName, Find);

        // Where a sprite is wanted, the path of a picture means all of it, and the path of a sheet with a name behind it one frame.
        EngineObject? Find(string path, Type type) => NamedAssets.Find(path, type) ?? file.Refer(path) switch
        {
            Texture texture when type == typeof(Sprite) => texture.Sprite,
            Sheet sheet when type == typeof(Texture) => sheet.Palette,
            null when type == typeof(Sprite) && path.LastIndexOf('/') is > 0 and var end => (file.Refer(path[..end]) as Sheet)?[path[(end + 1)..]],
            { } asset when !type.IsInstanceOfType(asset) => Refuse($"\"{path}\" is a {asset.GetType().Name}, but a {type.Name} is wanted"),
            var asset => asset,
        };

        EngineObject? Refuse(string reason)
        {
            Log.Error($"{file.BundleName}: {reason}");
            return null;
        }
    }
}
