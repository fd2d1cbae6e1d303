using System.Globalization;
using System.Numerics;
using System.Text;
using Zvk.Client.Content;
using Zvk.Client.Ui.Room;
using Zvk.Engine.Assets;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Editors;

/// <summary>Reads the templates of furniture in the game's source folder and writes their cells, for the editor.</summary>
public static class FurnitureSource
{
    private const string Ending = ".template";
    private const string Header = $"  [{nameof(IsometricBox)}]";

    /// <summary>The names of all pieces; none if the program was started without --source.</summary>
    public static string[] Pieces => Folders.Source is { } source && Path.Combine(source, "Furniture") is var folder && Directory.Exists(folder)
        ? [.. Directory.GetFiles(folder, "*" + Ending).Select(file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal)]
        : [];

    public static Template Read(string piece) => new(Parse($"Furniture/{piece}"), PathOf($"Furniture/{piece}"), static (path, type) =>
        NamedAssets.Find(path, type) ?? (ResourceManager.Instance?.GetResourceByType<Asset>(path) is { } asset && type.IsInstanceOfType(asset) ? asset : null));

    /// <summary>Writes the cells of a piece into its template, and leaves the rest of the file unchanged.</summary>
    public static void Save(string piece, IsometricBox box)
    {
        if (Folders.Source is null)
        {
            Log.Error($"The cells of {piece} are not kept: --source names the folder of the game to write them to");
            return;
        }
        try
        {
            var file = PathOf($"Furniture/{piece}");
            var text = WithCells(File.ReadAllText(file), nameof(IsometricBox.occupationAreaData), box.occupationAreaData);
            if (box.term == BoxTerm.Desk)
                text = WithCells(text, nameof(IsometricBox.placeAreaData), box.placeAreaData);
            WholeFile.Write(file, Encoding.UTF8.GetBytes(text), isPrivate: false);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The cells of {piece} are not kept: {error.Message}");
        }
    }

    /// <summary>Returns the text of a template with a new list of cells in the box of its root object.</summary>
    public static string WithCells(string text, string name, Vector2[] cells)
    {
        var end = text.Contains("\r\n") ? "\r\n" : "\n";
        var lines = text.Split(end).ToList();
        var box = lines.FindIndex(static line => line.TrimEnd() == Header);
        if (box < 0)
        {
            box = 1 + lines.FindIndex(static line => DepthOf(line) == 0);
            lines.Insert(box, Header);
        }
        var next = EndOf(lines, box);
        var list = lines.FindIndex(box, next - box, line => DepthOf(line) == 2 && line.Trim().StartsWith(name + ":", StringComparison.Ordinal));
        if (list < 0)
            list = next;
        else
            lines.RemoveRange(list, EndOf(lines, list) - list);
        lines.InsertRange(list, [$"    {name}:", .. cells.Select(static cell => string.Create(CultureInfo.InvariantCulture, $"      - {cell.X} {cell.Y}"))]);
        return string.Join(end, lines);
    }

    /// <summary>
    /// Returns the index after the last line of an indented block. Comments and empty lines at its end belong to the next one.
    /// </summary>
    private static int EndOf(List<string> lines, int start)
    {
        var last = start;
        for (var i = start + 1; i < lines.Count && DepthOf(lines[i]) is var depth && (depth < 0 || depth > DepthOf(lines[start])); i++)
            last = depth < 0 ? last : i;
        return last + 1;
    }

    /// <summary>The indentation of a line: one level is two blanks. −1 for comments and empty lines.</summary>
    private static int DepthOf(string line) => line.Trim() is "" or ['#', ..] ? -1 : (line.Length - line.TrimStart(' ').Length) / 2;

    private static TemplateNode Parse(string path) => TemplateText.Parse(PathOf(path), File.ReadAllText(PathOf(path)), basis => File.Exists(PathOf(basis)) ? Parse(basis) : null);

    private static string PathOf(string path) => Path.Combine(Folders.Source ?? "", path + Ending);
}
