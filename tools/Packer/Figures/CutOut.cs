using System.Globalization;
using System.Xml;
using System.Xml.Linq;
using Zvk.Engine.Puppets;

namespace Zvk.Packer.Figures;

/// <summary>
/// Takes the drawing of a figure apart. Its group "figure" holds a group for each part, in drawing order; a group with a name inside a part
/// is one choice of a set, "eyes-half". The hidden group "pivots" says where parts turn and what they hang on.
/// </summary>
internal sealed class CutOut
{
    private const string Whole = "figure";

    private static readonly XNamespace _svg = "http://www.w3.org/2000/svg";

    private readonly string _file;
    private readonly XElement _root;
    private readonly XElement _figure;

    public CutOut(string file)
    {
        _file = file;
        _root = Pictures.ReadDrawing(file).Root!;
        _figure = Group(Whole);
        AddParts();
        AddSets();
        foreach (var part in _figure.Elements())
            AddPieces(part);
    }

    public List<FigurePart> Parts { get; } = [];
    public List<FigurePiece> Pieces { get; } = [];
    public List<FigureSet> Sets { get; } = [];

    /// <summary>An SVG text for each piece, which draws it alone.</summary>
    public List<string> Drawings { get; } = [];

    private void AddParts()
    {
        var drawn = new HashSet<string> { Whole };
        foreach (var part in _figure.Elements())
        {
            if (!drawn.Add(IdOf(part) ?? throw Wrong(part, "everything in the figure belongs to a part, which is a group with an id")))
                throw Wrong(part, $"there are two parts {IdOf(part)}");
        }
        var pivots = new Dictionary<string, XElement>();
        foreach (var pivot in Group("pivots").Elements())
        {
            if (IdOf(pivot)?.Split('-', 2) is not ["pivot", var name] || !drawn.Contains(name))
                throw Wrong(pivot, $"{IdOf(pivot)} is the pivot of no part");
            if (!pivots.TryAdd(name, pivot))
                throw Wrong(pivot, $"{name} has two pivots");
        }
        AddPart(Whole, pivots, []);
        foreach (var part in _figure.Elements())
            AddPart(IdOf(part)!, pivots, []);
    }

    /// <summary>Adds a part to the list, after the part that it hangs on, and returns its index.</summary>
    private int AddPart(string name, Dictionary<string, XElement> pivots, HashSet<string> hanging)
    {
        if (Parts.FindIndex(part => part.Name == name) is >= 0 and var known)
            return known;
        if (!pivots.TryGetValue(name, out var pivot))
            throw Wrong(name == Whole ? _figure : _figure.Elements().First(part => IdOf(part) == name), $"{name} has no pivot");
        if (!hanging.Add(name))
            throw Wrong(pivot, $"{name} hangs on itself");
        var parent = -1;
        if (name != Whole)
        {
            var above = pivot.Attribute("data-parent")?.Value ?? throw Wrong(pivot, $"{name} hangs on nothing: its data-parent is missing");
            parent = pivots.ContainsKey(above) ? AddPart(above, pivots, hanging) : throw Wrong(pivot, $"{name} hangs on {above}, which is no part with a pivot");
        }
        Parts.Add(new(name, parent, new(Number(pivot, "cx"), Number(pivot, "cy"))));
        return Parts.Count - 1;
    }

    /// <summary>Collects the sets, such as "eyes", with their choices. These may be spread over several parts.</summary>
    private void AddSets()
    {
        foreach (var extras in _figure.Elements().Elements().Where(IsExtra).GroupBy(extra => NameOf(extra).Set))
        {
            string[] choices = [.. extras.Select(extra => NameOf(extra).Choice).Distinct()];
            var drawn = extras.FirstOrDefault(static extra => !IsHidden(extra)) is { } shown ? NameOf(shown).Choice : "none";
            foreach (var extra in extras)
            {
                if (IsHidden(extra) == (NameOf(extra).Choice == drawn))
                    throw Wrong(extra, $"of {extras.Key}, {drawn} is drawn: {IdOf(extra)} has to be {(IsHidden(extra) ? "shown" : "hidden")}");
            }
            Sets.Add(new(extras.Key, choices, Array.IndexOf(choices, drawn)));
        }
    }

    private void AddPieces(XElement part)
    {
        var index = Parts.FindIndex(known => known.Name == IdOf(part));
        var plain = new List<XElement>();
        foreach (var element in part.Elements())
        {
            if (element.Descendants().FirstOrDefault(IsExtra) is { } inner)
                throw Wrong(inner, $"{IdOf(inner)} has to stand in its part itself, not in another group");
            if (!IsExtra(element))
            {
                plain.Add(element);
                continue;
            }
            AddPiece(new(index), part, plain);
            plain.Clear();
            var (name, choice) = NameOf(element);
            var set = Sets.FindIndex(set => set.Name == name);
            var shown = new XElement(element);
            Pictures.Show(shown, true);
            AddPiece(new(index, set, Array.IndexOf(Sets[set].Choices, choice)), part, [shown]);
        }
        AddPiece(new(index), part, plain);
    }

    private void AddPiece(FigurePiece piece, XElement part, List<XElement> elements)
    {
        if (elements.Count == 0)
            return;
        Pieces.Add(piece);
        // Without a view box a unit of the drawing is a pixel, and the size of 1 × 1 clips nothing.
        var drawing = new XElement(_root.Name,
            _root.Attributes().Where(static attribute => attribute.Name.LocalName is not ("width" or "height" or "viewBox")),
            new XAttribute("width", 1), new XAttribute("height", 1),
            _root.Elements().Where(static element => element.Name != _svg + "g"),
            new XElement(_figure.Name, _figure.Attributes(), new XElement(part.Name, part.Attributes(), elements)));
        Drawings.Add(drawing.ToString(SaveOptions.DisableFormatting));
    }

    /// <summary>"eyes-half.2" is the choice "half" of the set "eyes"; the rest only keeps ids apart.</summary>
    private (string Set, string Choice) NameOf(XElement extra)
    {
        var id = IdOf(extra)!.Split('.')[0];
        var dash = id.LastIndexOf('-');
        return dash > 0 ? (id[..dash], id[(dash + 1)..]) : throw Wrong(extra, $"{id} isn't named after a set and a choice, as eyes-half is");
    }

    private XElement Group(string id) => _root.Elements(_svg + "g").FirstOrDefault(group => IdOf(group) == id) ?? throw Wrong(_root, $"there is no group \"{id}\"");

    private float Number(XElement element, string attribute) =>
        float.TryParse(element.Attribute(attribute)?.Value, CultureInfo.InvariantCulture, out var number) ? number : throw Wrong(element, $"{IdOf(element)} has no number {attribute}");

    private Mistake Wrong(XElement element, string message) => new(_file, ((IXmlLineInfo)element).LineNumber, message);

    /// <summary>Whether a group has a name. Inkscape calls each group without one g145, or g145-3.</summary>
    private static bool IsExtra(XElement element) => element.Name == _svg + "g" && IdOf(element) is not (null or ['g', >= '0' and <= '9', ..]);

    private static bool IsHidden(XElement element) => element.Attribute("style")?.Value is { } style && style.Contains("display:", StringComparison.Ordinal)
        ? style.Contains("display:none", StringComparison.Ordinal)
        : element.Attribute("display")?.Value == "none";

    private static string? IdOf(XElement element) => element.Attribute("id")?.Value;
}
