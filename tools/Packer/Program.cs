using Zvk.Packer;

return args switch
{
    ["pack", var game, var output] => Pack(new(Path.GetFullPath(game)), output),
    ["patch", var oldGame, var newGame, var version, var folder] when int.TryParse(version, out var number) && number > 0
        => MakePatch(oldGame, newGame, number, folder),
    ["releases", var game, var packed, var changes, var folder] => Report(Releases.Write(Path.GetFullPath(game), packed, changes, folder)),
    _ => Help(),
};

static int Pack(Game game, string output)
{
    // After a mistake, the build goes on, and copies the servers' files and licences: it would follow the link. This exit code stops it.
    if (game.FindLink() is { } link)
    {
        Console.Error.WriteLine(link);
        return 3;
    }
    var mistakes = game.Pack(output);
    foreach (var warning in game.Warnings)
        Console.Error.WriteLine(warning.ToString("warning"));
    return Report(mistakes);
}

static int Report(IReadOnlyList<Mistake> mistakes)
{
    foreach (var mistake in mistakes)
        Console.Error.WriteLine(mistake);
    return mistakes.Count == 0 ? 0 : 1;
}

static int MakePatch(string oldGame, string newGame, int version, string folder)
{
    foreach (var game in (ReadOnlySpan<string>)[oldGame, newGame])
    {
        if (!File.Exists(Bundles.PathOf(game, Bundles.ManifestName)))
        {
            Console.Error.WriteLine($"{game}: error : no game was packed here, or it has mistakes.");
            return 1;
        }
    }
    var archive = Path.Combine(folder, $"{version}.zip");
    var before = File.Exists(archive) ? File.ReadAllBytes(archive) : [];
    if (Patch.Write(oldGame, newGame, version, folder) is not { } entry)
    {
        Console.Error.WriteLine("Nothing has changed: there is no patch to make.");
        return 1;
    }
    if (before.Length > 0 && !before.AsSpan().SequenceEqual(File.ReadAllBytes(archive)))
        Console.Error.WriteLine($"{archive}: warning : this replaces another release {version}. Players who have that one won't get this one: if it is out already, take a new number.");
    Console.WriteLine(entry);
    return 0;
}

static int Help()
{
    Console.Error.WriteLine("""
        packer pack GAME PACKED                       turns the game's sources into bundles and their manifest
        packer patch OLD NEW VERSION FOLDER           makes VERSION.zip, which brings the packed game OLD to NEW, with its history entry
        packer releases GAME PACKED CHANGES FOLDER    makes a patch for each of the folders 1, 2 … in CHANGES, which hold what is new
        """);
    return 2;
}
