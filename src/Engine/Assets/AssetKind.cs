using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Films;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;

namespace Zvk.Engine.Assets;

/// <summary>The kind of a bundle's asset. Files contain these numbers, so they must never change.</summary>
public enum AssetKind : ushort
{
    Empty = 0,
    Manifest = 1,
    Text = 2,
    Texture = 3,
    Audio = 4,
    Material = 5,
    Shader = 6,
    Template = 7,
    Font = 8,
    Clip = 9,

    /// <summary>The drawn frames of a figure, packed side by side into textures.</summary>
    Sheet = 10,
    Mesh = 11,

    /// <summary>A figure made of movable parts, with its moves.</summary>
    Puppet = 12,

    /// <summary>A video with its sound.</summary>
    Film = 13,
}

/// <summary>
/// The second half of loading an asset, on the game's thread: uploads to the graphics card, and references to other assets. It is called
/// until it returns the asset; each call must take well under a millisecond.
/// </summary>
public delegate Asset? Finish();

/// <summary>
/// The first half of loading, for each kind of asset. It runs on a worker thread and does all that needs neither the window nor other
/// assets. It returns the second half, or null for damaged data, for which it may also throw.
/// </summary>
internal static class AssetReaders
{
    private static readonly Dictionary<AssetKind, Func<BundleFile, Finish?>> _readers = new()
    {
        [AssetKind.Manifest] = Manifest.Read,
        [AssetKind.Text] = TextAsset.Read,
        [AssetKind.Texture] = TextureFile.Read,
        [AssetKind.Audio] = AudioClip.Read,
        [AssetKind.Material] = MaterialFile.Read,
        [AssetKind.Shader] = ShaderFile.Read,
        [AssetKind.Template] = TemplateFile.Read,
        [AssetKind.Font] = FontFile.Read,
        [AssetKind.Clip] = AnimationClip.Read,
        [AssetKind.Sheet] = SheetFile.Read,
        [AssetKind.Mesh] = MeshFile.Read,
        [AssetKind.Puppet] = PuppetFile.Read,
        [AssetKind.Film] = Film.Read,
    };

    public static Finish? Read(BundleFile file) => _readers.TryGetValue(file.Kind, out var read) ? read(file) : null;
}
