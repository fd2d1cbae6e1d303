using System.Globalization;

namespace Zvk.Packer;

/// <summary>
/// Builds later releases of a game and the patches between them. What a release changes lies in a folder with its number, 1, 2 …; all other
/// files are those of the release before.
/// </summary>
public static class Releases
{
    /// <summary>Writes 1.zip, 2.zip … Returns the mistakes found in the changes.</summary>
    public static IReadOnlyList<Mistake> Write(string game, string packed, string changes, string output)
    {
        var work = Path.Combine(output, "work");
        if (Directory.Exists(work))
            Directory.Delete(work, recursive: true);
        var sources = Copy(game, Path.Combine(work, "game"));
        var release = Path.Combine(work, "packed");
        for (var version = 1; Directory.Exists(FolderOf(version)); version++)
        {
            Copy(FolderOf(version), sources);
            // Each release is packed over the one before, since bundles that haven't changed needn't be made again.
            if (version == 1)
                Copy(packed, release);
            var bundles = new Bundles(release);
            if (new Game(sources).Pack(bundles) is { Count: > 0 } mistakes)
                return [.. mistakes.Select(mistake => new Mistake(OriginOf(mistake.File, version), mistake.Line, mistake.Message))];
            Patch.Write(release, bundles.Changed, version, output);
        }
        Directory.Delete(work, recursive: true);
        return [];

        // The file that the author knows, in place of its copy.
        string OriginOf(string copy, int version)
        {
            var file = Path.GetRelativePath(sources, copy);
            while (version > 0 && !File.Exists(Path.Combine(FolderOf(version), file)))
                version--;
            return Path.Combine(version > 0 ? FolderOf(version) : game, file);
        }

        string FolderOf(int version) => Path.Combine(changes, version.ToString(CultureInfo.InvariantCulture));
    }

    private static string Copy(string from, string to)
    {
        Directory.CreateDirectory(to);
        foreach (var file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            // They can't always be copied: Emacs marks a file with unsaved changes by a link that leads nowhere.
            if (Game.IsLeftOver(Path.GetFileName(file)))
                continue;
            var target = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(file, target, overwrite: true);
        }
        return to;
    }
}
