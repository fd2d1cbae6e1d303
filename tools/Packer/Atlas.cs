using System.Globalization;
using System.Text.RegularExpressions;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Packer;

/// <summary>
/// Packs a folder of small pictures into one large texture, so that all widgets that show them are drawn together. A drawing that can be
/// stretched says in a comment how many pixels of each side keep their size: <c>nine-slice: left 40, top 40, right 40, bottom 40</c>.
/// </summary>
public sealed partial class Atlas
{
    private const int Width = 2048;
    private const int TallestPicture = 4096;

    /// <summary>Pixels around each picture that repeat its edge, so that no neighbour shines through when the picture is scaled.</summary>
    private const int Rim = 4;

    private sealed record Part(string Name, Picture Picture, string Border)
    {
        public int X, Y;
    }

    private readonly string _path;
    private readonly string _folder;
    private readonly string[] _files;
    private readonly string[] _names;
    private readonly Lazy<List<Part>> _parts;

    /// <param name="path">The path by which the game loads the atlas.</param>
    /// <param name="folder">Where a mistake is reported.</param>
    /// <param name="names">The names of the pictures in <paramref name="files"/>, such as "icons/mail".</param>
    public Atlas(string path, string folder, string[] files, string[] names)
    {
        (_path, _folder, _files, _names) = (path, folder, files, names);
        _parts = new(() => Arrange([.. files.Zip(names, Read)]));
    }

    private string PicturePath => _path + "Picture";

    public IEnumerable<Item> Items =>
    [
        new(PicturePath, AssetKind.Texture, _files, () => TextureFile.Write(Paint(), smallerCopies: !HasSlices)) { Names = _names },
        new(_path, AssetKind.Template, _files, () => Describe().Pack()) { References = [PicturePath], Names = _names },
    ];

    /// <summary>
    /// Whether any picture can be stretched. Then the atlas gets no smaller copies (mipmaps): the middle of such a picture may be much
    /// narrower than it is high, and a copy that suits its width would blur its height.
    /// </summary>
    private bool HasSlices => _parts.Value.Exists(static part => part.Border != "");

    private static Part Read(string file, string name)
    {
        var border = Path.GetExtension(file) == ".svg" ? NineSlice().Match(File.ReadAllText(file)) : Match.Empty;
        return new(name, Pictures.Read(file), border.Success ? border.Value : "");
    }

    /// <summary>Places the pictures in rows, the tallest first.</summary>
    private List<Part> Arrange(List<Part> parts)
    {
        parts.Sort(static (a, b) => a.Picture.Height != b.Picture.Height ? b.Picture.Height - a.Picture.Height : string.CompareOrdinal(a.Name, b.Name));
        var (x, y, rowHeight) = (0, 0, 0);
        foreach (var part in parts)
        {
            var (width, height) = (part.Picture.Width + 2 * Rim, part.Picture.Height + 2 * Rim);
            if (x + width > Width)
                (x, y, rowHeight) = (0, y + rowHeight, 0);
            if (width > Width || y + height > TallestPicture)
                throw new Mistake(_folder, 1, $"the atlas has no room left for {part.Name}, {part.Picture.Width} × {part.Picture.Height} pixels: make it smaller, or begin another atlas in a new folder beside it");
            (part.X, part.Y) = (x + Rim, y + Rim);
            x += width;
            rowHeight = Math.Max(rowHeight, height);
        }
        return parts;
    }

    private Picture Paint()
    {
        var height = _parts.Value.Max(static part => part.Y + part.Picture.Height + Rim);
        var whole = new Picture(Width, height);
        foreach (var part in _parts.Value)
        {
            var (wide, high) = (part.Picture.Width, part.Picture.Height);
            for (var y = -Rim; y < high + Rim; y++)
            {
                for (var x = -Rim; x < wide + Rim; x++)
                    whole[part.X + x, part.Y + y] = part.Picture[Math.Clamp(x, 0, wide - 1), Math.Clamp(y, 0, high - 1)];
            }
        }
        return whole;
    }

    private TemplateNode Describe()
    {
        var sprites = new TemplateValue { Items = [] };
        foreach (var part in _parts.Value)
        {
            var sprite = new TemplateValue { Members = [] };
            Set(sprite, "name", part.Name);
            Set(sprite, "x", part.X);
            Set(sprite, "y", part.Y);
            Set(sprite, "width", part.Picture.Width);
            Set(sprite, "height", part.Picture.Height);
            foreach (Match side in Side().Matches(part.Border))
                Set(sprite, $"border{char.ToUpperInvariant(side.Groups[1].Value[0])}{side.Groups[1].Value[1..]}", side.Groups[2].Value);
            sprites.Items.Add(sprite);
        }
        var component = new TemplateComponent(nameof(Atlas), 1);
        component.Members.Add(new("texture", new() { Text = PicturePath }));
        component.Members.Add(new("sprites", sprites));
        var node = new TemplateNode(Path.GetFileName(_path), 1);
        node.Components.Add(component);
        return node;
    }

    private static void Set(TemplateValue owner, string name, object value) =>
        owner.Members!.Add(new(name, new() { Text = Convert.ToString(value, CultureInfo.InvariantCulture) }));

    [GeneratedRegex(@"nine-slice:(,? (left|top|right|bottom) \d+)+")]
    private static partial Regex NineSlice();

    [GeneratedRegex(@"(left|top|right|bottom) (\d+)")]
    private static partial Regex Side();
}
