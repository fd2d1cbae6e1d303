using Zvk.Packer;

return args switch
{
    ["pack", var game, var output] => Pack(game, output),
    _ => Help(),
};

static int Pack(string game, string output)
{
    var mistakes = new Game(game).Pack(output);
    foreach (var mistake in mistakes)
        Console.Error.WriteLine(mistake);
    return mistakes.Count == 0 ? 0 : 1;
}

static int Help()
{
    Console.Error.WriteLine("""
        packer pack GAME OUTPUT    turn the game's sources into bundles and their manifest
        """);
    return 2;
}
