using System.IO.Compression;
using System.IO.Hashing;
using Google.Protobuf;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>Makes the archive that brings a game from one release to the next.</summary>
public static class Patch
{
    private static readonly DateTimeOffset _fixedTime = new(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>
    /// Writes VERSION.zip, with every bundle that is new or changed and the manifest, and beside it the archive's entry in the
    /// patch history, whose addresses are still to be filled in. Null when both releases are the same.
    /// </summary>
    public static PatchVersionInfoEntry? Write(string oldGame, string newGame, int version, string folder)
    {
        var root = Bundles.PathOf(newGame, "");
        return Write(newGame, [.. Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories)
            .Select(path => Path.GetRelativePath(root, path).Replace('\\', '/'))
            .Where(name => !IsSame(Bundles.PathOf(oldGame, name), Bundles.PathOf(newGame, name)))], version, folder);
    }

    /// <param name="changed">The bundles that are new or changed.</param>
    public static PatchVersionInfoEntry? Write(string newGame, IReadOnlyCollection<string> changed, int version, string folder)
    {
        if (changed.Count == 0)
            return null;

        Directory.CreateDirectory(folder);
        var archive = Path.Combine(folder, $"{version}.zip");
        // A server may already offer what is in this folder, so a half archive must not have this name.
        var beside = archive + ".new";
        File.Delete(beside);
        using (var zip = ZipFile.Open(beside, ZipArchiveMode.Create))
        {
            foreach (var name in changed.Append(Bundles.ManifestName).Distinct().Order(StringComparer.Ordinal))
            {
                var entry = zip.CreateEntry(name, CompressionLevel.SmallestSize);
                entry.LastWriteTime = _fixedTime; // so that the same releases give the same archive
                using var content = entry.Open();
                content.Write(File.ReadAllBytes(Bundles.PathOf(newGame, name)));
            }
        }
        File.Move(beside, archive, overwrite: true);
        var bytes = File.ReadAllBytes(archive);
        var info = new PatchVersionInfoEntry { Version = version, Length = bytes.Length, Checksum = (int)Crc32.HashToUInt32(bytes) };
        File.WriteAllText(Path.ChangeExtension(archive, ".json"), JsonFormatter.Default.Format(info));
        return info;
    }

    private static bool IsSame(string a, string b) => File.Exists(a) && File.ReadAllBytes(a).AsSpan().SequenceEqual(File.ReadAllBytes(b));
}
