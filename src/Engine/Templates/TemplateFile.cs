using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Templates as they lie in bundles. The assets they name by path are the bundle's references, and load with it.</summary>
internal static class TemplateFile
{
    public static Finish? Read(BundleFile file)
    {
        var root = TemplateNode.Unpack(file.Payload);
        return () => new Template(root, file.BundleName, Find);

        EngineObject? Find(string path, Type type)
        {
            // References have the folder of all bundles in front.
            var reference = Array.Find(file.References, name => name.AsSpan(name.IndexOf('/') + 1).Equals(path, StringComparison.OrdinalIgnoreCase));
            return reference is not null && Bundle.Resolve(reference) is { } asset && type.IsInstanceOfType(asset) ? asset : null;
        }
    }
}
