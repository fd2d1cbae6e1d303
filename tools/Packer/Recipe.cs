using System.IO.Hashing;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>
/// What makes a bundle out of its sources, as a number: when it changes, the bundle is made again. Mostly that is the packer and the
/// engine as a whole. Figures take too long for that, so only the code that draws them counts, which lies in the packer as text.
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
