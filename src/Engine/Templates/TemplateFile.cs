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

        // A sprite by the path of a picture is the whole of it.
        EngineObject? Find(string path, Type type) => NamedAssets.Find(path, type) ?? file.Refer(path) switch
        {
            Texture texture when type == typeof(Sprite) => texture.Sprite,
            var asset => type.IsInstanceOfType(asset) ? asset : null,
        };
    }
}
