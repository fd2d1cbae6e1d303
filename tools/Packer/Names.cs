namespace Zvk.Packer;

/// <summary>Knows what the sources may refer to: everything in the game by its path, and the pictures of its atlases.</summary>
/// <param name="assets">The names of all bundles in the game.</param>
public sealed class Names(string folder, IReadOnlySet<string> assets)
{
    public const string Atlases = "Dependencies/Atlas/";

    public bool Has(string path) => assets.Contains(Item.NameOf(path));

    /// <summary>
    /// What is wrong with a reference that is a plain text, or null. The picture "bread" of the atlas "Interface" is called
    /// "Dependencies/Atlas/Interface.bread".
    /// </summary>
    public string? Complain(string path)
    {
        if (!path.StartsWith(Atlases, StringComparison.Ordinal))
            return Has(path) ? null : $"there is no \"{path}\" in the game";
        if (path[Atlases.Length..].Split('.', 2) is not [var atlas, var picture])
            return $"\"{path[Atlases.Length..]}\" should read atlas.picture";
        if (!HasAtlas(atlas))
            return $"there is no atlas \"{atlas}\"";
        var file = Path.Combine(folder, Atlases, atlas, picture);
        return File.Exists(file + ".svg") || File.Exists(file + ".png") ? null : $"there is no picture \"{picture}\" in {atlas}";
    }

    public bool HasAtlas(string name) => name != "" && Directory.Exists(Path.Combine(folder, Atlases, name));
}
