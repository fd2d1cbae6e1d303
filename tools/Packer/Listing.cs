using System.Diagnostics;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Assets;

namespace Zvk.Packer;

/// <summary>Prints what a packed game consists of.</summary>
public static class Listing
{
    /// <summary>A line for each bundle: kind, size on disk, name, and what it needs. False when one is missing or damaged.</summary>
    public static bool Print(string folder, TextWriter output)
    {
        var (count, bytes, isWhole) = (0, 0L, true);
        var start = Stopwatch.GetTimestamp();
        foreach (var (name, file) in Read(folder))
        {
            if (file is null)
            {
                output.WriteLine($"{"damaged",-9} {"",10}  {name}");
                isWhole = false;
                continue;
            }
            file.Release();
            var size = new FileInfo(Bundles.PathOf(folder, name)).Length;
            output.WriteLine($"{file.Kind.ToString().ToLowerInvariant(),-9} {GameUtility.ToHumanreadable(size),10}  {name}{(file.References.Length > 0 ? " < " : "")}{string.Join(", ", file.References)}");
            (count, bytes) = (count + 1, bytes + size);
        }
        output.WriteLine($"{count} bundles, {GameUtility.ToHumanreadable(bytes)}, read in {Stopwatch.GetElapsedTime(start).TotalMilliseconds:0} ms");
        return isWhole;
    }

    /// <summary>Reads the manifest and all bundles that it lists. Those that can't be read come as null.</summary>
    private static IEnumerable<(string Name, BundleFile? File)> Read(string folder)
    {
        var manifest = ReadManifest(folder);
        return (manifest?.Names ?? []).Order(StringComparer.Ordinal).Prepend(Bundles.ManifestName)
            .Select(name => (name, File.Exists(Bundles.PathOf(folder, name)) ? BundleFile.Read(File.ReadAllBytes(Bundles.PathOf(folder, name))) : null));
    }

    private static Manifest? ReadManifest(string folder)
    {
        var bundle = Bundle.Open(Bundles.PathOf(folder, Bundles.ManifestName));
        var manifest = bundle?.Take() as Manifest;
        bundle?.Unload(withAssets: false);
        return manifest;
    }
}
