using System.Xml.Linq;

namespace Zvk.Client.Stage.Places;

/// <summary>Notes what is wrong in a stage or scene file though a game could load it, while the file is read.</summary>
public sealed class PlaceCheck
{
    private readonly HashSet<XObject> _read = [];
    private readonly List<PlaceFileException> _slips = [];

    /// <summary>Values that can't be read, and count as 0.</summary>
    public IReadOnlyList<PlaceFileException> Slips => _slips;

    /// <summary>What nobody asked for: names are easily misspelled.</summary>
    public IEnumerable<PlaceFileException> Unread(XElement root) => root.Elements().SelectMany(element => _read.Contains(element)
        ? element.Attributes().Where(attribute => !_read.Contains(attribute)).Select(attribute => new PlaceElement(element).Wrong($"has {attribute.Name}, which nobody reads")).Concat(Unread(element))
        : [new PlaceElement(element).Wrong("is here, but nobody reads it")]);

    internal void Note(XObject? part)
    {
        if (part is not null)
            _read.Add(part);
    }

    internal void Note(PlaceFileException slip) => _slips.Add(slip);
}
