using System.Globalization;
using System.Text.RegularExpressions;
using Zvk.Client.Combat;

namespace Zvk.Packer.Figures;

/// <summary>
/// A further look of a figure, in a file beside it: "mira.1.look" says which of the drawing's colours become which, and which parts
/// keep theirs: <c>{"keep": ["lantern"], "#F2913D": "#7FB7BE"}</c>. Its number is its row in the palette; the drawing itself is row 0.
/// </summary>
internal static partial class LookFile
{
    private const string Keep = "keep";

    /// <summary>The files with the looks of "mira.moves.json", in their order.</summary>
    public static string[] Of(string moves)
    {
        var name = moves[..^FigureRole.Ending.Length];
        return [.. Enumerable.Range(1, GameDefine.MAX_PALETTE_NUM - 1).Select(number => string.Create(CultureInfo.InvariantCulture, $"{name}.{number}.look")).TakeWhile(File.Exists)];
    }

    /// <summary>The figure in the colours of a look.</summary>
    public static FigureSource Dress(FigureSource figure, string file)
    {
        var source = JsonSource.Read(file, File.ReadAllBytes(file));
        var parts = figure.Figure.Parts;
        var kept = (source.Member(Keep)?.Items ?? []).ConvertAll(part =>
            Array.FindIndex(parts, known => known.Name == part.Text) is >= 0 and var index ? index : throw part.Wrong($"the figure has no part {part.Json}"));
        var colors = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (var (oldColor, newColor) in source.Members.Where(static member => member.Name != Keep))
        {
            if (!Color().IsMatch(newColor.Text ?? ""))
                throw newColor.Wrong($"{newColor.Json} is no colour like \"#F2913D\"");
            if (!Array.Exists(figure.Drawings, drawing => drawing.Contains(oldColor, StringComparison.OrdinalIgnoreCase)))
                throw newColor.Wrong($"nothing of the figure is {oldColor}");
            colors[oldColor] = newColor.Text!;
        }
        return figure with { Drawings = [.. figure.Drawings.Select((drawing, i) => kept.Contains(figure.Figure.Pieces[i].Part) ? drawing : Dress(drawing))] };

        string Dress(string drawing) => Color().Replace(drawing, color => colors.GetValueOrDefault(color.Value, color.Value));
    }

    [GeneratedRegex("#[0-9A-Fa-f]{6}")]
    private static partial Regex Color();
}
