using System.Text;
using AngleSharp.Dom;
using AngleSharp.Html.Dom;
using AngleSharp.Html.Parser;

namespace Zvk.Client.Ui.Pages;

/// <summary>The content of a web page without its layout: a title, texts and links.</summary>
public sealed record Page(string Title, IReadOnlyList<PagePart> Parts)
{
    /// <summary>The page's address after all redirects, from which its relative links start.</summary>
    public Uri? Address { get; init; }

    public static Page Read(string html)
    {
        var document = new HtmlParser().ParseDocument(html);
        var parts = new PageParts();
        if (document.Body is { } body)
            parts.Add(body);
        return new(document.Title ?? "", parts.Finish());
    }
}

/// <summary>A paragraph, or a link with its text.</summary>
public sealed record PagePart(string Text, string? Link = null);

/// <summary>Collects texts and links in the order of the document.</summary>
internal sealed class PageParts
{
    private static readonly HashSet<string> _skipped = ["script", "style", "template", "noscript"];
    private static readonly HashSet<string> _inline =
    [
        "a", "abbr", "b", "big", "cite", "code", "del", "em", "font", "i", "img", "ins", "kbd", "mark", "q", "s", "small", "span", "strike", "strong",
        "sub", "sup", "td", "th", "time", "tt", "u", "wbr",
    ];

    private readonly List<PagePart> _parts = [];
    private readonly StringBuilder _text = new();

    public void Add(INode node)
    {
        foreach (var child in node.ChildNodes)
        {
            if (child is IText text)
                AddWords(text.Data);
            else if (child is IHtmlAnchorElement link && link.GetAttribute("href") is { Length: > 0 } target)
                AddLink(link.TextContent.Trim(), target);
            else if (child is IElement { LocalName: "br" })
                _text.Append('\n');
            else if (child is IElement element && !_skipped.Contains(element.LocalName))
                AddElement(element);
        }
    }

    public List<PagePart> Finish()
    {
        if (_text.ToString().Trim() is { Length: > 0 } text)
            _parts.Add(new(text));
        _text.Clear();
        return _parts;
    }

    private void AddElement(IElement element)
    {
        var isBlock = !_inline.Contains(element.LocalName);
        if (isBlock)
            Finish();
        Add(element);
        if (element.LocalName is "td" or "th")
            _text.Append("\u00A0\u00A0\u00A0"); // Each row of a table is a line, with a gap between its cells.
        if (isBlock)
            Finish();
    }

    private void AddLink(string text, string target)
    {
        Finish();
        _parts.Add(new(text == "" ? target : text, target));
    }

    /// <summary>Shortens white space to a single blank, and drops it at the beginning of a line.</summary>
    private void AddWords(string text)
    {
        foreach (var character in text)
        {
            if (!char.IsWhiteSpace(character) || character == '\u00A0')
                _text.Append(character);
            else if (_text.Length > 0 && _text[^1] is not (' ' or '\n'))
                _text.Append(' ');
        }
    }
}
