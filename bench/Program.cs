using Zvk.Bench;
using Zvk.Engine.Objects;

return args switch
{
    // Before anything else, so that nothing delays the bare window.
    [StartRows.BareWindow] => StartRows.ShowBareWindow(),
    [FilmRows.Uploads] => FilmRows.TimeUploads(),
    _ => Measure(args),
};

// Returns the exit code: 0 when all rows keep to their limits, 3 when some don't, 1 when one failed to measure anything.
static int Measure(string[] args)
{
    // Each argument chooses the rows whose name contains it; without arguments all are measured.
    Row[] rows =
    [
        .. ObjectRows.All,
        // Measured before the first window opens: frames would include drawing after that.
        .. PhysicsRows.All,
        .. DrawingRows.All,
        .. FilmRows.All,
        .. BoneRows.All,
        .. CoreRows.All,
        .. ContentRows.All,
        .. PatchRows.All,
        .. StartRows.All,
        .. WidgetRows.All,
        .. RichTextRows.All,
        .. ListRows.All,
        .. WindowRows.All,
        .. StageRows.All,
        .. RoomRows.All,
        .. ScriptRows.All,
        .. NetworkRows.All,
        .. FightRows.All,
        .. WholeFightRows.All,
        .. FigureRows.All,
        .. ScreenRows.All,
    ];

    var chosen = rows.Where(row => args.Length == 0 || args.Any(name => row.Name.Contains(name, StringComparison.OrdinalIgnoreCase))).ToArray();
    if (chosen.Length == 0)
    {
        Console.Error.WriteLine("No measurement has that name. There are:");
        foreach (var row in rows)
            Console.Error.WriteLine($"  {row.Name}");
        return 2;
    }

    var width = chosen.Max(static row => row.Name.Length);
    Console.WriteLine($"{"".PadRight(width)}{"ours",14}{"bare way",14}{"ratio",8}{"limit",8}");
    var (over, failed) = (false, false);
    foreach (var row in chosen)
    {
        try
        {
            var result = row.Measure();
            var fits = result.Ratio <= row.Limit;
            over |= !fits;
            Console.WriteLine($"{row.Name.PadRight(width)}{result.Ours,14}{result.Bare,14}{result.Ratio,8:0.00}{row.Limit,8:0.00}{(fits ? "" : "  over")}");
        }
        catch (Exception error)
        {
            failed = true;
            Console.WriteLine($"{row.Name.PadRight(width)}  failed: {error}");
            // The next row must begin in an empty scene all the same.
            World.Clear();
        }
    }
    return failed ? 1 : over ? 3 : 0;
}
