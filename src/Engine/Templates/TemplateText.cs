using System.Text;

namespace Zvk.Engine.Templates;

/// <summary>
/// Reads the text form of templates. Each level is indented by two spaces:
/// <code>
/// Title &lt; Widgets/Card      an object, here one that includes another template
///   layer: UI                 its layer, active flag, at, turn (degrees), scale
///   at: 0 120 0
///   [UILabel]                 a component, then its members
///     text: Welcome
///     color: #F6E7CB
///     lines:
///       - one
///       - two
///   Line                      an object below it
/// </code>
/// Lines that begin with "#" are comments. Objects, components and members override those of the same name in the included template. Two
/// objects of the same name in one text stay two.
/// </summary>
public sealed class TemplateText
{
    private readonly record struct Line(int Number, int Depth, string Text);

    private readonly string _file;
    private readonly Func<string, TemplateNode?> _include;
    private readonly List<Line> _lines = [];
    private int _next;

    private TemplateText(string file, string text, Func<string, TemplateNode?> include)
    {
        _file = file;
        _include = include;
        var number = 0;
        foreach (var raw in text.Split('\n'))
        {
            number++;
            var content = raw.TrimEnd();
            var trimmed = content.TrimStart(' ');
            if (trimmed == "" || trimmed[0] == '#')
                continue;
            var spaces = content.Length - trimmed.Length;
            if (trimmed[0] == '\t' || spaces % 2 != 0)
                throw Wrong(number, "each level is indented by two spaces");
            _lines.Add(new(number, spaces / 2, trimmed));
        }
    }

    /// <param name="include">Gives a fresh tree of the template at a path, or null when there is none.</param>
    public static TemplateNode Parse(string file, string text, Func<string, TemplateNode?> include)
    {
        var reader = new TemplateText(file, text, include);
        if (reader._lines.Count == 0)
            throw reader.Wrong(1, "there is no object");
        var root = reader.ReadObject(0);
        return reader._next == reader._lines.Count ? root : throw reader.Wrong(reader._lines[reader._next].Number, "a template has one object at the top");
    }

    private TemplateNode ReadObject(int depth)
    {
        var line = _lines[_next++];
        var (name, basis) = SplitHeader(line);
        var node = new TemplateNode(name, line.Number);
        while (Peek(depth + 1) is { } inner)
        {
            if (inner.Text[0] == '[')
                node.Components.Add(ReadComponent(depth + 1));
            else if (IsSetting(inner.Text))
                Add(node.Settings, ReadMember(depth + 1));
            else
                node.Children.Add(ReadObject(depth + 1));
        }
        if (basis is null)
            return node;
        var included = _include(basis) ?? throw Wrong(line.Number, $"there is no template \"{basis}\"");
        included.Name = name;
        Override(included, node);
        return included;
    }

    private TemplateComponent ReadComponent(int depth)
    {
        var line = _lines[_next++];
        if (line.Text[^1] != ']')
            throw Wrong(line.Number, "the closing bracket after the component's class is missing");
        var component = new TemplateComponent(line.Text[1..^1].Trim(), line.Number);
        while (Peek(depth + 1) is not null)
            Add(component.Members, ReadMember(depth + 1));
        return component;
    }

    private TemplateMember ReadMember(int depth)
    {
        var line = _lines[_next++];
        return ReadMember(line, line.Text, depth);
    }

    private TemplateMember ReadMember(Line line, string text, int depth)
    {
        var colon = text.IndexOf(':');
        if (colon <= 0)
            throw Wrong(line.Number, $"\"{text}\" should read name: value");
        var rest = text[(colon + 1)..].Trim();
        var value = rest != "" ? Scalar(line, rest) : ReadBlock(line, depth + 1);
        return new(text[..colon].Trim(), value);
    }

    /// <summary>Reads the list or the members below a name that has no value on its own line.</summary>
    private TemplateValue ReadBlock(Line owner, int depth)
    {
        var value = new TemplateValue { Line = owner.Number };
        if (Peek(depth) is not { } first)
        {
            value.Text = "";
            return value;
        }
        if (first.Text[0] != '-')
        {
            value.Members = [];
            while (Peek(depth) is not null)
                value.Members.Add(ReadMember(depth));
            return value;
        }
        value.Items = [];
        while (Peek(depth) is { } line)
        {
            if (line.Text[0] != '-')
                throw Wrong(line.Number, "each item of a list begins with \"-\"");
            _next++;
            var text = line.Text[1..].Trim();
            value.Items.Add(IsMember(text) ? ReadRecordItem(line, text, depth) : Scalar(line, text));
        }
        return value;
    }

    /// <summary>Reads an item such as "- time: 1", with further members below, one level deeper than the dash.</summary>
    private TemplateValue ReadRecordItem(Line line, string text, int depth)
    {
        var item = new TemplateValue { Line = line.Number, Members = [ReadMember(line, text, depth + 1)] };
        while (Peek(depth + 1) is not null)
            item.Members.Add(ReadMember(depth + 1));
        return item;
    }

    private TemplateValue Scalar(Line line, string text) => new() { Line = line.Number, Text = text is ['"', ..] ? Unquote(line, text) : text };

    private string Unquote(Line line, string text)
    {
        if (text.Length < 2 || text[^1] != '"')
            throw Wrong(line.Number, "the closing quote is missing");
        var plain = new StringBuilder();
        for (var i = 1; i < text.Length - 1; i++)
        {
            if (text[i] != '\\' || i + 1 == text.Length - 1)
                plain.Append(text[i]);
            else
                plain.Append(text[++i] switch { 'n' => '\n', 't' => '\t', var other => other });
        }
        return plain.ToString();
    }

    private (string Name, string? Basis) SplitHeader(Line line)
    {
        var parts = line.Text.Split(" < ", 2);
        var name = parts[0].Trim();
        if (name[0] == '"')
            name = Unquote(line, name);
        return (name, parts.Length == 2 ? parts[1].Trim() : null);
    }

    private Line? Peek(int depth)
    {
        if (_next == _lines.Count || _lines[_next].Depth < depth)
            return null;
        return _lines[_next].Depth == depth ? _lines[_next] : throw Wrong(_lines[_next].Number, "the line is indented too far");
    }

    private static bool IsSetting(string text) => text[0] != '"' && IsMember(text);

    /// <summary>
    /// Whether the text begins with a name, a colon, and a space or the end. "http://…" and "12:30" don't, so they are values.
    /// </summary>
    private static bool IsMember(string text)
    {
        var colon = text.IndexOf(':');
        return colon > 0 && (colon + 1 == text.Length || text[colon + 1] == ' ')
            && text.AsSpan(0, colon).IndexOfAnyExcept(_nameCharacters) < 0;
    }

    private static readonly System.Buffers.SearchValues<char> _nameCharacters =
        System.Buffers.SearchValues.Create("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_");

    private void Add(List<TemplateMember> members, TemplateMember member)
    {
        if (members.Exists(other => other.Name == member.Name))
            throw Wrong(member.Value.Line, $"\"{member.Name}\" is set twice");
        members.Add(member);
    }

    private static void Put(List<TemplateMember> members, TemplateMember member)
    {
        var same = members.FindIndex(other => other.Name == member.Name);
        if (same >= 0)
            members[same] = member;
        else
            members.Add(member);
    }

    /// <summary>Merges an object into one that was included: parts of the same name are overridden, others added.</summary>
    private static void Override(TemplateNode node, TemplateNode own)
    {
        own.Settings.ForEach(setting => Put(node.Settings, setting));
        // Copied before anything is added, since only included parts can be overridden.
        var (components, children) = (node.Components.ToArray(), node.Children.ToArray());
        foreach (var component in own.Components)
        {
            if (Array.Find(components, other => other.Type == component.Type) is { } known)
                component.Members.ForEach(member => Put(known.Members, member));
            else
                node.Components.Add(component);
        }
        foreach (var child in own.Children)
        {
            if (Array.Find(children, other => other.Name == child.Name) is { } known)
                Override(known, child);
            else
                node.Children.Add(child);
        }
    }

    private TemplateException Wrong(int line, string message) => new(_file, line, message);
}
