using Zvk.Client.Content;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>
/// A bundle to be. <paramref name="Path"/> is how the game asks for it ("UI/Logo"), in its letter case. What needs other
/// bundles names their paths in <see cref="References"/>; the rest is made again only when a source changed.
/// </summary>
public sealed record Item(string Path, AssetKind Kind, string[] Sources, Func<byte[]> Make)
{
    public string[] References { get; init; } = [];

    /// <summary>A change of it counts as one of the sources.</summary>
    public byte[] MadeBy { get; init; } = Recipe.Usual;

    /// <summary>What is wrong with it already; then it isn't made, but keeps its name for whoever wants it.</summary>
    public Mistake[] Mistakes { get; init; } = [];

    public string BundleName => NameOf(Path);

    public static Item Wrong(string path, string[] sources, Mistake mistake) => new(path, AssetKind.Text, sources, () => throw mistake) { Mistakes = [mistake] };

    public static string NameOf(string path) => $"{ResourceManager.FOLDER_AB}/{path}".ToLowerInvariant();
}
