namespace Zvk.Packer;

/// <summary>Knows what the sources may refer to: everything in the game by its path, and the pictures of its atlases.</summary>
/// <param name="assets">The names of all bundles in the game.</param>
/// <param name="atlases">The pictures of each atlas. The disk isn't asked: Windows would find "Bun" where the game only finds "bun".</param>
public sealed class Names(IReadOnlySet<string> assets, IReadOnlyDictionary<string, HashSet<string>> atlases)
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
        if (!atlases.TryGetValue(Atlases + atlas, out var pictures))
            return $"there is no atlas \"{atlas}\"";
        return pictures.Contains(picture) ? null : $"there is no picture \"{picture}\" in {atlas}";
    }

    public bool HasAtlas(string name) => atlases.ContainsKey(Atlases + name);
}
