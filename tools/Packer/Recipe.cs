using System.IO.Hashing;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>
/// Hashes of the code that makes bundles out of their sources: when a hash changes, its bundles are made again. For most of them that is the
/// code of packer and engine as a whole. Figures take too long for that, so only the code that draws them counts, which the packer has as text.
/// </summary>
internal static class Recipe
{
    public static readonly byte[] Usual = [.. typeof(Item).Module.ModuleVersionId.ToByteArray(), .. typeof(BundleFile).Module.ModuleVersionId.ToByteArray()];
    public static readonly byte[] Figures = HashFigures();

    private static byte[] HashFigures()
    {
        var assembly = typeof(Recipe).Assembly;
        var hash = new XxHash128();
        foreach (var name in assembly.GetManifestResourceNames().Order(StringComparer.Ordinal))
            hash.Append(assembly.GetManifestResourceStream(name)!);
        foreach (var library in assembly.GetReferencedAssemblies().Where(static library => library.Name!.Contains("Skia", StringComparison.Ordinal)))
            hash.Append(System.Text.Encoding.UTF8.GetBytes(library.FullName));
        return hash.GetCurrentHash();
    }
}
