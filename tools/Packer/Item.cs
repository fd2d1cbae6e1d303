using Zvk.Client.Content;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>
/// A bundle that is to be made. The game loads it by its <paramref name="Path"/> ("UI/Logo"), in this letter case. <paramref name="Make"/>
/// runs only when something has changed: a source, a reference, a name or <see cref="MadeBy"/>.
/// </summary>
public sealed record Item(string Path, AssetKind Kind, string[] Sources, Func<byte[]> Make)
{
    /// <summary>The paths of other bundles that this one needs.</summary>
    public string[] References { get; init; } = [];

    /// <summary>Names of sources that go into the bundle, which is made again when one of them is renamed.</summary>
    public string[] Names { get; init; } = [];

    /// <summary>A hash of the code that makes the bundle.</summary>
    public byte[] MadeBy { get; init; } = Recipe.Usual;

    /// <summary>
    /// Mistakes found while planning. An item with any isn't made, but its name counts as there: what refers to it is no further mistake.
    /// </summary>
    public Mistake[] Mistakes { get; init; } = [];

    public string BundleName => NameOf(Path);

    public static Item Wrong(string path, string[] sources, Mistake mistake) => new(path, AssetKind.Text, sources, () => throw mistake) { Mistakes = [mistake] };

    public static string NameOf(string path) => $"{ResourceManager.FOLDER_AB}/{path}".ToLowerInvariant();
}
