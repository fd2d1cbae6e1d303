/*
 * Checks the generated protobuf classes by reflection, without naming the messages one by one. The
 * file descriptors are collected once from the schema's assembly and shared by both tests, which
 * walk through them with WithNested. One test counts what is there; the other fills an instance of
 * each message by means of Fill and Sample, which call each other for nested messages, and sends
 * it through both formats.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Tests.Schema;

public class MessageTests
{
    /// <summary>
    /// Each generated file has a class ending in Reflection with a static Descriptor. The type of
    /// the property is checked too, since other classes may have such a name.
    /// </summary>
    private static readonly FileDescriptor[] _files = typeof(ApiDungeon).Assembly.GetTypes()
        .Where(type => type.Name.EndsWith("Reflection", StringComparison.Ordinal) && type.GetProperty("Descriptor") is { PropertyType: var property } && property == typeof(FileDescriptor))
        .Select(type => (FileDescriptor)type.GetProperty("Descriptor")!.GetValue(null)!)
        .ToArray();

    /// <summary>
    /// Yields each message before those declared inside it, at any depth.
    /// </summary>
    private static IEnumerable<MessageDescriptor> WithNested(IEnumerable<MessageDescriptor> messages) =>
        messages.SelectMany(message => WithNested(message.NestedTypes).Prepend(message));

    /// <summary>Servers may send any of them. A game adds messages of its own, so there can be more.</summary>
    [Fact]
    public void The_schema_has_lost_none_of_its_files_messages_and_enumerations()
    {
        var messages = _files.SelectMany(file => WithNested(file.MessageTypes)).ToArray();
        // A file lists only its outermost enumerations; those declared inside messages have to be
        // added.
        var enumerations = _files.Sum(file => file.EnumTypes.Count) + messages.Sum(message => message.EnumTypes.Count);

        Assert.InRange(_files.Length, 92, int.MaxValue);
        // A map field brings a hidden entry message without a class of its own, whose ClrType is
        // null. It is not counted here, nor can it be created below.
        Assert.InRange(messages.Count(message => message.ClrType is not null), 2892, int.MaxValue);
        Assert.InRange(enumerations, 219, int.MaxValue);
    }

    [Fact]
    public void Every_message_can_be_written_and_read_as_bytes_and_as_json()
    {
        var registry = TypeRegistry.FromFiles(_files);
        var formatter = new JsonFormatter(JsonFormatter.Settings.Default.WithTypeRegistry(registry));
        var parser = new JsonParser(JsonParser.Settings.Default.WithTypeRegistry(registry));

        foreach (var descriptor in _files.SelectMany(file => WithNested(file.MessageTypes)).Where(message => message.ClrType is not null))
        {
            var message = (IMessage)Activator.CreateInstance(descriptor.ClrType)!;
            // Depth 2 fills the message, its nested messages and theirs; message fields below that
            // stay empty. The limit also ends the recursion for messages that contain themselves.
            Fill(message, 2);

            Assert.Equal(message, descriptor.Parser.ParseFrom(message.ToByteArray()));
            Assert.Equal(message, parser.Parse(formatter.Format(message), descriptor));
        }
    }

    /// <summary>Sets every field to something other than its default, nested messages down to the given depth.</summary>
    private static void Fill(IMessage message, int depth)
    {
        foreach (var field in message.Descriptor.Fields.InDeclarationOrder())
        {
            if (field.IsMap)
            {
                // The entry message of a map has the key as field 1 and the value as field 2. A
                // value that comes back null is left out, since a map refuses null.
                var value = Sample(field.MessageType.FindFieldByNumber(2), depth);
                if (value is not null)
                    ((System.Collections.IDictionary)field.Accessor.GetValue(message)).Add(Sample(field.MessageType.FindFieldByNumber(1), depth)!, value);
            }
            else if (Sample(field, depth) is { } value)
            {
                // A repeated field has no setter, so one item is added to the list that the
                // message already holds. In a oneof, each field that is set clears the one before.
                if (field.IsRepeated)
                    ((System.Collections.IList)field.Accessor.GetValue(message)).Add(value);
                else
                    field.Accessor.SetValue(message, value);
            }
        }
    }

    /// <summary>
    /// Returns null where a message field is to stay unset. The numbers are mostly limits of their
    /// types, so that a lost bit or sign shows after reading back.
    /// </summary>
    private static object? Sample(FieldDescriptor field, int depth)
    {
        switch (field.FieldType)
        {
            case FieldType.Double: return 1.5;
            case FieldType.Float: return -2.25f;
            case FieldType.Int64 or FieldType.SInt64 or FieldType.SFixed64: return long.MinValue;
            case FieldType.UInt64 or FieldType.Fixed64: return ulong.MaxValue;
            case FieldType.Int32 or FieldType.SInt32 or FieldType.SFixed32: return int.MinValue;
            case FieldType.UInt32 or FieldType.Fixed32: return uint.MaxValue;
            case FieldType.Bool: return true;
            // The quote, backslash, line break and Chinese character need escaping or more than
            // one byte.
            case FieldType.String: return "Lampe 灯 \"\\\n";
            case FieldType.Bytes: return ByteString.CopyFrom(0, 127, 128, 255);
            // The last value is taken because the first one is often the default: of 0, 1 and 5 it
            // takes 5.
            case FieldType.Enum: return Enum.ToObject(field.EnumType.ClrType, field.EnumType.Values[^1].Number);
            default:
                // Google's own types have special JSON forms that arbitrary contents don't fit: an
                // Any, for instance, needs a type that can be resolved.
                if (depth == 0 || field.MessageType.File.Package == "google.protobuf")
                    return null;
                var nested = (IMessage)Activator.CreateInstance(field.MessageType.ClrType)!;
                Fill(nested, depth - 1);
                return nested;
        }
    }
}
