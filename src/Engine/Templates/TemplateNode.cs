using System.Text;

namespace Zvk.Engine.Templates;

/// <summary>A mistake in a template, with the line it stands on.</summary>
public sealed class TemplateException(string file, int line, string reason) : Exception($"{file}:{line}: {reason}")
{
    public int Line { get; } = line;
    public string Reason { get; } = reason;
}

/// <summary>The value of a member: either a text, a list, or members of its own.</summary>
public sealed class TemplateValue
{
    public string? Text;
    public List<TemplateValue>? Items;
    public List<TemplateMember>? Members;
    public int Line;
}

public sealed record TemplateMember(string Name, TemplateValue Value);

public sealed class TemplateComponent(string type, int line)
{
    public string Type { get; } = type;
    public int Line { get; } = line;
    public List<TemplateMember> Members { get; } = [];
}

/// <summary>
/// One object of a template with all below it, as parsed from the source: every value is still text.
/// The packed form in bundles is the same tree in binary.
/// </summary>
public sealed class TemplateNode(string name, int line)
{
    private const int DeepestTree = 64;

    public string Name { get; set; } = name;
    public int Line { get; } = line;

    /// <summary>Layer, active flag and pose, under the names that they have in the source.</summary>
    public List<TemplateMember> Settings { get; } = [];
    public List<TemplateComponent> Components { get; } = [];
    public List<TemplateNode> Children { get; } = [];

    /// <summary>Throws <see cref="TemplateException"/> for a tree that is too deep to be read again.</summary>
    public byte[] Pack()
    {
        var stream = new MemoryStream();
        using (var writer = new BinaryWriter(stream, Encoding.UTF8, leaveOpen: true))
            Write(writer, 0);
        return stream.ToArray();
    }

    /// <summary>Throws <see cref="InvalidDataException"/> or <see cref="EndOfStreamException"/> for bytes that no packer wrote.</summary>
    public static TemplateNode Unpack(ReadOnlyMemory<byte> packed)
    {
        using var reader = new BinaryReader(new MemoryStream(packed.ToArray(), writable: false), Encoding.UTF8);
        return Read(reader, 0);
    }

    private void Write(BinaryWriter writer, int depth)
    {
        if (depth == DeepestTree)
            throw new TemplateException(Name, Line, $"\"{Name}\" lies below {DeepestTree} other objects, {DeepestTree - 1} are allowed");
        writer.Write(Name);
        writer.Write7BitEncodedInt(Line);
        WriteMembers(writer, Settings);
        writer.Write7BitEncodedInt(Components.Count);
        foreach (var component in Components)
        {
            writer.Write(component.Type);
            writer.Write7BitEncodedInt(component.Line);
            WriteMembers(writer, component.Members);
        }
        writer.Write7BitEncodedInt(Children.Count);
        foreach (var child in Children)
            child.Write(writer, depth + 1);
    }

    private static void WriteMembers(BinaryWriter writer, List<TemplateMember> members)
    {
        writer.Write7BitEncodedInt(members.Count);
        foreach (var member in members)
        {
            writer.Write(member.Name);
            WriteValue(writer, member.Value);
        }
    }

    private static void WriteValue(BinaryWriter writer, TemplateValue value)
    {
        writer.Write7BitEncodedInt(value.Line);
        if (value.Text is not null)
        {
            writer.Write((byte)0);
            writer.Write(value.Text);
        }
        else if (value.Items is not null)
        {
            writer.Write((byte)1);
            writer.Write7BitEncodedInt(value.Items.Count);
            foreach (var item in value.Items)
                WriteValue(writer, item);
        }
        else
        {
            writer.Write((byte)2);
            WriteMembers(writer, value.Members!);
        }
    }

    private static TemplateNode Read(BinaryReader reader, int depth)
    {
        Check(depth < DeepestTree);
        var node = new TemplateNode(reader.ReadString(), reader.Read7BitEncodedInt());
        ReadMembers(reader, node.Settings, 0);
        for (var count = ReadCount(reader); count > 0; count--)
        {
            var component = new TemplateComponent(reader.ReadString(), reader.Read7BitEncodedInt());
            ReadMembers(reader, component.Members, 0);
            node.Components.Add(component);
        }
        for (var count = ReadCount(reader); count > 0; count--)
            node.Children.Add(Read(reader, depth + 1));
        return node;
    }

    private static void ReadMembers(BinaryReader reader, List<TemplateMember> members, int depth)
    {
        for (var count = ReadCount(reader); count > 0; count--)
            members.Add(new(reader.ReadString(), ReadValue(reader, depth + 1)));
    }

    private static TemplateValue ReadValue(BinaryReader reader, int depth)
    {
        Check(depth < DeepestTree);
        var value = new TemplateValue { Line = reader.Read7BitEncodedInt() };
        switch (reader.ReadByte())
        {
            case 0:
                value.Text = reader.ReadString();
                break;
            case 1:
                value.Items = [];
                for (var count = ReadCount(reader); count > 0; count--)
                    value.Items.Add(ReadValue(reader, depth + 1));
                break;
            default:
                value.Members = [];
                ReadMembers(reader, value.Members, depth);
                break;
        }
        return value;
    }

    /// <summary>Each counted item takes at least a byte, so a count larger than the rest of the data is damaged.</summary>
    private static int ReadCount(BinaryReader reader)
    {
        var count = reader.Read7BitEncodedInt();
        Check(count >= 0 && count <= reader.BaseStream.Length - reader.BaseStream.Position);
        return count;
    }

    private static void Check(bool isValid)
    {
        if (!isValid)
            throw new InvalidDataException("The packed template is damaged");
    }
}
