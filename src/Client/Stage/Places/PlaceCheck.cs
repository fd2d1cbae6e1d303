using System.Xml.Linq;

namespace Zvk.Client.Stage.Places;

/// <summary>Collects mistakes in a stage or scene file that don't keep the game from loading it, while the file is read.</summary>
public sealed class PlaceCheck
{
    private readonly HashSet<XObject> _read = [];
    private readonly List<PlaceFileException> _badValues = [];

    /// <summary>Values that are malformed, and count as 0 or false.</summary>
    public IReadOnlyList<PlaceFileException> BadValues => _badValues;

    /// <summary>Elements and attributes that were never read, such as misspelled ones.</summary>
    public IEnumerable<PlaceFileException> Unread(XElement root) => root.Elements().SelectMany(element => _read.Contains(element)
        ? element.Attributes().Where(attribute => !_read.Contains(attribute)).Select(attribute => new PlaceElement(element).Wrong($"has the unknown attribute {attribute.Name}")).Concat(Unread(element))
        : [new PlaceElement(element).Wrong("is unknown here")]);

    internal void Note(XObject? part)
    {
        if (part is not null)
            _read.Add(part);
    }

    internal void Note(PlaceFileException mistake) => _badValues.Add(mistake);
}
