using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Films;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;

namespace Zvk.Engine.Assets;

/// <summary>What lies in a bundle. The numbers stand in files: they never change their meaning.</summary>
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

    /// <summary>Frames of figures, side by side on pages.</summary>
    Sheet = 10,
    Mesh = 11,

    /// <summary>A figure in parts, with the moves that pose them.</summary>
    Puppet = 12,

    /// <summary>Moving pictures with their sound.</summary>
    Film = 13,
}

/// <summary>
/// The part of a load that needs the game's thread: uploads, and other assets. It is called again and again until it
/// gives the asset, and each call does well under a millisecond of work.
/// </summary>
public delegate Asset? Finish();

/// <summary>
/// How each kind of asset comes out of its bundle. The first half runs on a worker and does all that needs neither the
/// window nor other assets; it gives the second half, or null for damaged data. It may throw too.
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
