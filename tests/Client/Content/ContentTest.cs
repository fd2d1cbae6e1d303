using System.Text;
using Google.Protobuf;
using Zvk.Client.Core.Data;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Schema;

namespace Zvk.Tests.Client.Content;

/// <summary>
/// The base of tests with content of their own in place of the sample game: the settings and empty tables that every start reads, and what
/// the test adds.
/// </summary>
public abstract class ContentTest : GameTest
{
    private static readonly string[] _tables =
    [
        "ActorCombo", "ActorConfig", "ActorLink", "ActorSkill", "BuffData", "BulletConfig", "CartoonActorName", "CartoonConfig", "CompatNotch",
        "DungeonMonster", "MonsterInfo", "RefreshPrice", "SceneConfig", "SkillCamera", "Sort", "UIWindowConfig", "UniqueWeaponInfo", "UniqueWeaponSkill",
    ];

    private readonly Dictionary<string, string[]> _names = [];

    protected ContentTest()
    {
        Folders.BuiltIn = Path.Combine(Folders.Persistent, "program");
        Release = Path.Combine(Folders.BuiltIn, "Patch");
        Add("Data/ConfigProto/GameConstConfig", new GameConstConfig().ToByteArray());
        foreach (var table in _tables)
            Add($"Data/Xlsx/{table}", []);
    }

    /// <summary>Whether new bundles are written to the downloaded content, or to the content that comes with the program.</summary>
    protected bool Patching { set => Release = Path.Combine(value ? Folders.Secure : Folders.BuiltIn, "Patch"); }

    /// <summary>The folder for new bundles.</summary>
    protected string Release { get; set; }

    protected void Add(string path, string text, params string[] references) => Add(path, Encoding.UTF8.GetBytes(text), references);

    protected void Add(string path, byte[] bytes, params string[] references) => Add(path, AssetKind.Text, bytes, references);

    /// <summary>Writes the bundle, and the manifest with it.</summary>
    protected void Add(string path, AssetKind kind, byte[] payload, params string[] references)
    {
        AddLater(path, kind, payload, references);
        Write("Patch", new(AssetKind.Manifest, "Patch", "Manifest", [], new Manifest(_names).Write()));
    }

    /// <summary>Writes a bundle. The manifest has it only once another one is added.</summary>
    protected void AddLater(string path, AssetKind kind, byte[] payload, params string[] references)
    {
        var name = NameOf(path);
        var needed = Array.ConvertAll(references, NameOf);
        Write(name, new(kind, name, Path.GetFileName(path), needed, payload));
        _names[name] = needed;
    }

    /// <summary>A text in the form of the localisation files. With a wrong length it is damaged.</summary>
    protected static byte[] Translation(string key, string text, int? length = null)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        return [.. BitConverter.GetBytes(StringHash.CalculateHash(key)), .. BitConverter.GetBytes(length ?? bytes.Length), .. bytes];
    }

    protected string FileOf(string path) => Path.Combine(Release, NameOf(path));

    private static string NameOf(string path) => "assetbundle/" + path.ToLowerInvariant();

    private void Write(string name, BundleFile file)
    {
        var path = Path.Combine(Release, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, file.Write());
    }
}
