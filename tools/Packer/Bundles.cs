using System.Collections.Concurrent;
using System.IO.Hashing;
using System.Text;
using System.Text.RegularExpressions;
using Zvk.Client.Content;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>Writes the bundles of a game and their manifest. Bundles whose sources have not changed are left alone.</summary>
public sealed partial class Bundles(string folder)
{
    public const string ManifestName = ResourceManager.PATCH_PATH;

    private const int DeepestChain = 16;

    /// <summary>A little earlier, because the times of files lag behind the clock by some milliseconds.</summary>
    private readonly DateTime _begun = DateTime.UtcNow.AddMilliseconds(-20);

    /// <summary>The names of the bundles that are new or have changed.</summary>
    public ConcurrentBag<string> Changed { get; } = [];

    // Holds for each bundle a fingerprint of its sources and of the packer that made it.
    private string RecordPath => Path.Combine(folder, "sources.txt");

    /// <summary>The file of a bundle in a packed game; for an empty name the folder of all bundles.</summary>
    public static string PathOf(string packed, string name) => Path.Combine(packed, ResourceManager.PATCH_PATH, name);

    /// <summary>Returns all mistakes in the game's sources, those in <paramref name="found"/> included.</summary>
    /// <param name="found">Mistakes that were found before.</param>
    public IReadOnlyList<Mistake> Write(IReadOnlyList<Item> items, params IReadOnlyList<Mistake> found)
    {
        Directory.CreateDirectory(PathOf(""));
        var nested = FindNested(items).ToDictionary(static pair => pair.Item, static pair => pair.Mistake);
        var mistakes = new ConcurrentBag<Mistake>([
            .. found, .. items.SelectMany(static item => item.Mistakes), .. nested.Values, .. FindDuplicates(items), .. FindBadNames(items), .. FindBadReferences(items)]);
        var wanted = items.Where(item => item.Mistakes.Length == 0 && !nested.ContainsKey(item) && !BadName().IsMatch(item.BundleName)).DistinctBy(static item => item.BundleName).ToArray();
        // This comes before writing, since an old folder may have the name of a new file.
        DeleteOthers(wanted.Select(static item => item.BundleName));
        var oldFingerprints = ReadRecord();
        var fingerprints = new ConcurrentDictionary<string, string>();
        Parallel.ForEach(wanted, new ParallelOptions { MaxDegreeOfParallelism = Environment.ProcessorCount }, item =>
        {
            try
            {
                fingerprints[item.BundleName] = Write(item, oldFingerprints.GetValueOrDefault(item.BundleName));
            }
            catch (Mistake mistake)
            {
                mistakes.Add(mistake);
            }
        });
        var record = fingerprints.OrderBy(pair => pair.Key, StringComparer.Ordinal).Select(pair => $"{pair.Value} {pair.Key}").ToArray();
        if (mistakes.IsEmpty)
        {
            var manifest = new Manifest(items.ToDictionary(item => item.BundleName, item => Array.ConvertAll(item.References, Item.NameOf)));
            // The checksum at the end is no part of the manifest. With it, the manifest changes whenever any bundle does: by that the game
            // knows a new build.
            byte[] content = [.. manifest.Write(), .. XxHash128.Hash(Encoding.UTF8.GetBytes(string.Concat(record)))];
            WriteIfChanged(ManifestName, new BundleFile(AssetKind.Manifest, ManifestName, "Manifest", [], content).Write());
        }
        else
        {
            // Without its manifest, nobody takes a half-packed game for a whole one.
            File.Delete(PathOf(ManifestName));
        }
        File.WriteAllLines(RecordPath, record);
        return [.. mistakes.DistinctBy(mistake => mistake.ToString()).OrderBy(mistake => mistake.File, StringComparer.Ordinal).ThenBy(mistake => mistake.Line)];
    }

    private string Write(Item item, string? oldFingerprint)
    {
        var fingerprint = Fingerprint(item);
        if (fingerprint == oldFingerprint && File.Exists(PathOf(item.BundleName)))
            return fingerprint;
        var references = Array.ConvertAll(item.References, Item.NameOf);
        var bytes = new BundleFile(item.Kind, item.BundleName, Path.GetFileName(item.Path), references, Mistake.In(item.Sources[0], item.Make)).Write();
        // Opened as the game does it: a bundle that can't be read is found here, not by a player.
        var bundle = Bundle.Open(bytes) ?? throw new Mistake(item.Sources[0], 1, $"this can't be read as {item.Kind.ToString().ToLowerInvariant()}");
        bundle.Unload(withAssets: true);
        WriteIfChanged(item.BundleName, bytes);
        // A source that was saved meanwhile may have been read before. With another fingerprint, the next build makes this bundle again.
        return item.Sources.Any(source => File.GetLastWriteTimeUtc(source) > _begun) ? fingerprint + "?" : fingerprint;
    }

    private static string Fingerprint(Item item)
    {
        var hash = new XxHash128();
        hash.Append(item.MadeBy);
        hash.Append(Encoding.UTF8.GetBytes(string.Join('\n', [item.Path, .. item.References, .. item.Names])));
        foreach (var source in item.Sources)
            hash.Append(File.ReadAllBytes(source));
        return Convert.ToHexString(hash.GetCurrentHash());
    }

    /// <summary>
    /// Writes a new file and moves it over the old one, since running programs may have that open, or share it as a hard link.
    /// </summary>
    private void WriteIfChanged(string name, byte[] bytes)
    {
        var path = PathOf(name);
        if (File.Exists(path) && File.ReadAllBytes(path).AsSpan().SequenceEqual(bytes))
            return;
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path + "~", bytes);
        File.Move(path + "~", path, overwrite: true);
        Changed.Add(name);
    }

    private void DeleteOthers(IEnumerable<string> names)
    {
        var root = PathOf("");
        var wanted = names.Append(ManifestName).ToHashSet();
        foreach (var file in Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories).Where(file => !wanted.Contains(Path.GetRelativePath(root, file).Replace('\\', '/'))))
            File.Delete(file);
        // Deepest first: a folder's path is longer than its parent's.
        foreach (var empty in Directory.GetDirectories(root, "*", SearchOption.AllDirectories).OrderByDescending(path => path.Length))
        {
            if (!Directory.EnumerateFileSystemEntries(empty).Any())
                Directory.Delete(empty);
        }
    }

    /// <summary>Finds names that Windows can't store. Players there could neither install the game nor update it.</summary>
    private static IEnumerable<Mistake> FindBadNames(IReadOnlyList<Item> items) =>
        items.Where(static item => BadName().IsMatch(item.BundleName))
            .Select(static item => new Mistake(item.Sources[0], 1, "Windows can't store a file or folder with this name: rename it"));

    private static IEnumerable<Mistake> FindDuplicates(IReadOnlyList<Item> items) =>
        items.GroupBy(item => item.BundleName).Where(group => group.Count() > 1)
            .Select(group => new Mistake(group.Last().Sources[0], 1, $"{group.First().Sources[0]} has this name in the game already"));

    /// <summary>
    /// Finds items whose path leads through another item. Bundles are files, so "UI/Logo" leaves no place for "UI/Logo/Small".
    /// </summary>
    private static IEnumerable<(Item Item, Mistake Mistake)> FindNested(IReadOnlyList<Item> items)
    {
        var byName = items.ToLookup(static item => item.BundleName);
        foreach (var item in items)
        {
            var above = item.BundleName;
            while (above.LastIndexOf('/') is > 0 and var end)
            {
                above = above[..end];
                if (byName[above].FirstOrDefault() is not { } other)
                    continue;
                yield return (item, new(item.Sources[0], 1, $"the folder \"{other.Path}\" has the name of {Path.GetFileName(other.Sources[0])}: rename one"));
                break;
            }
        }
    }

    private static IEnumerable<Mistake> FindBadReferences(IReadOnlyList<Item> items)
    {
        var byName = items.DistinctBy(item => item.BundleName).ToDictionary(item => item.BundleName);
        var depths = new Dictionary<string, int>();
        foreach (var item in items)
        {
            foreach (var missing in item.References.Where(path => !byName.ContainsKey(Item.NameOf(path))))
                yield return new(item.Sources[0], LineOf(item.Sources[0], missing), $"there is no \"{missing}\" in the game");
            if (DepthOf(item.BundleName) > DeepestChain)
                yield return new(item.Sources[0], 1, $"its references form a circle, or a chain of more than {DeepestChain}");
        }

        int DepthOf(string name)
        {
            if (depths.TryGetValue(name, out var depth))
                return depth;
            depths[name] = DeepestChain + 1; // stays for a name that is found again further down: then the references form a circle
            return depths[name] = byName.TryGetValue(name, out var item) && item.References.Length > 0
                ? item.References.Max(reference => DepthOf(Item.NameOf(reference))) + 1
                : 0;
        }
    }

    /// <summary>The line that names a path, or 1. Only the last part of the path is looked for: sources may leave out the rest.</summary>
    private static int LineOf(string source, string path) =>
        Math.Max(0, Array.FindIndex(File.ReadAllLines(source), line => line.Contains(Path.GetFileName(path), StringComparison.Ordinal))) + 1;

    private Dictionary<string, string> ReadRecord() => File.Exists(RecordPath)
        ? File.ReadLines(RecordPath).Select(line => line.Split(' ', 2)).ToDictionary(parts => parts[1], parts => parts[0])
        : [];

    private string PathOf(string name) => PathOf(folder, name);

    /// <summary>The first group holds the names of devices.</summary>
    [GeneratedRegex("""(?<=/)(con|prn|aux|nul|com\d|lpt\d)(?![^./])|[<>:"\\|?*\x00-\x1F]|[. ](/|$)""")]
    private static partial Regex BadName();
}
