using Zvk.Engine.Puppets;

namespace Zvk.Packer.Figures;

/// <summary>
/// A figure as its author wrote it: "mira.moves.json", and the drawing that it names.
/// </summary>
/// <param name="Drawings">An SVG text for each piece, in the units of the whole drawing.</param>
public sealed record FigureSource(Figure Figure, string[] Drawings)
{
    public static FigureSource Read(string file)
    {
        var source = JsonSource.Read(file, File.ReadAllBytes(file));
        source.Allow("figure", "rate", "box", "moves");
        var drawing = new CutOut(DrawingOf(file, source));
        var rate = source.Need("rate");
        var moves = new MovesReader(drawing);
        return new(new()
        {
            Parts = [.. drawing.Parts],
            Pieces = [.. drawing.Pieces],
            Sets = [.. drawing.Sets],
            Rate = rate.Number > 0 ? rate.Number : throw rate.Wrong("the rate has to be above 0: it is the number of frames a second"),
            Box = ReadBox(source.Need("box")),
            Moves = [.. source.Need("moves").Members.Select(move => moves.Read(move.Name, move.Value))],
        }, [.. drawing.Drawings]);
    }

    /// <summary>
    /// The moves file and the drawing that it names, beside it or as "../Animation/Role/tobo.svg". Mistakes are reported only when these
    /// are read.
    /// </summary>
    public static string[] FilesOf(string file)
    {
        try
        {
            return [file, DrawingOf(file, JsonSource.Read(file, File.ReadAllBytes(file)))];
        }
        catch (Mistake)
        {
            return [file];
        }
    }

    private static string DrawingOf(string file, JsonSource source)
    {
        var name = source.Need("figure");
        var path = Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file)!, name.Text ?? ""));
        return File.Exists(path) ? path : throw name.Wrong($"there is no drawing {name.Json}");
    }

    private static FigureBox ReadBox(JsonSource source) =>
        source.Items.ConvertAll(static side => side.Number) is [var left, var top, var right, var bottom] && left < right && top < bottom
            ? new(left, top, right, bottom)
            : throw source.Wrong("the box is [left, top, right, bottom]");
}
