/*
 * Maps bundle names to the names they depend on, and converts that map to and from bytes. There a
 * dependency is an index into the list of names, which Write sorts to make it searchable. Read
 * collects all entries before it turns indexes into names, since an entry may refer to a later
 * one.
 */
namespace Zvk.Engine.Assets;

/// <summary>The names of all bundles of the content, each with its direct dependencies in a fixed order.</summary>
public sealed class Manifest(IReadOnlyDictionary<string, string[]> dependencies) : Asset
{
    public IEnumerable<string> Names => dependencies.Keys;

    public bool Contains(string name) => dependencies.ContainsKey(name);

    /// <summary>Empty for a name that is not listed.</summary>
    public IReadOnlyList<string> DependenciesOf(string name) => dependencies.GetValueOrDefault(name, []);

    /// <summary>Every dependency must itself be a bundle of the manifest.</summary>
    public byte[] Write()
    {
        var names = dependencies.Keys.Order(StringComparer.Ordinal).ToArray();
        var writer = new ByteWriter();
        writer.Int32(names.Length);
        foreach (var name in names)
        {
            writer.String(name);
            writer.UInt16(dependencies[name].Length);
            // With the names a, b, c, the dependencies [c, a] become 2, 0. The search must use the
            // comparer of the sorting above. A missing name gives a negative number, which Read
            // rejects as too large an index.
            foreach (var needed in dependencies[name])
                writer.Int32(Array.BinarySearch(names, needed, StringComparer.Ordinal));
        }
        return writer.ToArray();
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        // An entry takes at least four bytes: two for its name's length, two for its number of
        // dependencies.
        var names = new string[reader.Count(reader.UInt32(), sizeof(ushort) * 2)];
        var needed = new uint[names.Length][];
        for (var i = 0; i < names.Length; i++)
        {
            names[i] = reader.String();
            needed[i] = new uint[reader.Count(reader.UInt16(), sizeof(uint))];
            for (var j = 0; j < needed[i].Length; j++)
                needed[i][j] = reader.UInt32();
        }
        if (reader.Failed || needed.Any(list => list.Any(index => index >= names.Length)))
            return null;

        var dependencies = new Dictionary<string, string[]>(names.Length, StringComparer.Ordinal);
        for (var i = 0; i < names.Length; i++)
        {
            // A name listed twice makes the whole manifest invalid.
            if (!dependencies.TryAdd(names[i], Array.ConvertAll(needed[i], index => names[index])))
                return null;
        }
        var manifest = new Manifest(dependencies);
        return () => manifest;
    }
}
