using System.Text;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Text;

/// <summary>
/// Reads fonts from bundles. A bundle contains either a font file, or a text with a line for each font of a chain, which are the bundle's
/// references. A line that ends in "bold" draws its font bolder, to match the others.
/// </summary>
internal static class FontFile
{
    private const string Heavier = " bold";

    public static Finish? Read(BundleFile file)
    {
        if (file.References.Length == 0)
        {
            var font = new Font(file.AssetName, FontFace.Read(file.Payload.Span));
            return () => font;
        }
        var lines = Encoding.UTF8.GetString(file.Payload.Span).Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
        return () => new Font(file.AssetName, [.. lines.Zip(file.References, Faces).SelectMany(static faces => faces)]);
    }

    private static IEnumerable<FontFace> Faces(string line, string name)
    {
        if (Bundle.Resolve(name) is not Font font)
            throw new InvalidDataException($"there is no font {name}");
        return line.EndsWith(Heavier, StringComparison.Ordinal) ? font.Faces.Select(static face => face.Heavier) : font.Faces;
    }
}
