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
    private static readonly HashSet<string> _skipped = ["script", "style", "template", "noscript", "svg"];

    /// <summary>The elements that are paragraphs of their own. All others, also unknown ones, belong to the sentence around them.</summary>
    private static readonly HashSet<string> _blocks =
    [
        "address", "article", "aside", "audio", "blockquote", "button", "canvas", "caption", "center", "dd", "details", "dialog", "div", "dl", "dt",
        "embed", "fieldset", "figcaption", "figure", "footer", "form", "h1", "h2", "h3", "h4", "h5", "h6", "header", "hgroup", "hr", "iframe", "img",
        "input", "label", "legend", "li", "main", "menu", "nav", "object", "ol", "option", "p", "pre", "search", "section", "select", "summary",
        "table", "tbody", "textarea", "tfoot", "thead", "tr", "ul", "video",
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
                AddLink(link, target);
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
        // Word processors put a paragraph into each cell of a table.
        var isWholeCell = element.ParentElement is IHtmlTableCellElement cell
            && cell.ChildNodes.All(node => node == element || node is IComment || string.IsNullOrWhiteSpace(node.TextContent));
        var isBlock = _blocks.Contains(element.LocalName) && !isWholeCell;
        if (isBlock)
            Finish();
        Add(element);
        if (element.LocalName is "td" or "th")
            _text.Append("\u00A0\u00A0 "); // Each row of a table is a line, with a gap between its cells.
        if (isBlock)
            Finish();
    }

    private void AddLink(IHtmlAnchorElement link, string target)
    {
        Finish();
        var inside = new PageParts();
        inside.Add(link);
        var text = string.Join(' ', inside.Finish().Select(static part => part.Text));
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
