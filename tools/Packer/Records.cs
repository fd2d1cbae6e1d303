using System.Text.Json;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Client.Combat.Actions;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>Tables, settings and the actions of actors: JSON that people write, checked against the schema, packed in its binary form.</summary>
public static class Records
{
    /// <summary>One record, as a settings file holds it.</summary>
    public static byte[] PackOne(JsonSource source, string typeName) => Read(source, Find(source, typeName, ConfigReflection.Descriptor)).ToByteArray();

    /// <summary>A table: each row behind its length. The rows are a list in the source, in the designers' order.</summary>
    public static byte[] PackTable(JsonSource source, string tableName)
    {
        var type = Find(source, tableName, XlsxReflection.Descriptor);
        if (source.Type != JsonTokenType.StartArray)
            throw source.Wrong("a table is a list of rows");
        var keyFields = type.Fields.InDeclarationOrder().Where(field => field.GetOptions()?.GetExtension(OptionsExtensions.Pk) == true).ToArray();
        var keys = new HashSet<string>();
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        foreach (var item in source.Items)
        {
            var row = Read(item, type);
            var key = string.Join(',', keyFields.Select(field => field.Accessor.GetValue(row)));
            if (keyFields.Length > 0 && !keys.Add(key))
                throw item.Wrong($"{tableName} has two rows with the key {key}");
            var packed = row.ToByteArray();
            writer.Write(packed.Length);
            writer.Write(packed);
        }
        return bytes.ToArray();
    }

    /// <summary>What an actor can do. No action leads to one that the file doesn't have.</summary>
    public static byte[] PackActions(JsonSource source)
    {
        var file = (ActorLogicDataProto)Read(source, ActorLogicDataProto.Descriptor);
        var places = source.Member("action")?.Items ?? [];
        var names = new HashSet<string>();
        foreach (var (action, place) in file.Action.Zip(places))
        {
            if (action.Name == "" || !names.Add(action.Name))
                throw place.Wrong(action.Name == "" ? "an action needs a name" : $"\"{action.Name}\" stands here twice");
        }
        foreach (var (action, place) in file.Action.Zip(places))
        {
            IEnumerable<string> next = [
                action.NextAction, action.DropAction, action.DropEndAction, action.HitAction, action.SelfVictimAction, .. action.Interrupt,
                .. action.Combo.Select(static combo => combo.Action)];
            if (next.FirstOrDefault(name => name is not ("" or ActionNameDef.End) && !names.Contains(name)) is { } missing)
                throw place.Wrong($"\"{action.Name}\" leads to \"{missing}\", which isn't there");
        }
        return file.ToByteArray();
    }

    /// <summary>JSON may spell a field as the schema does, or in its own way.</summary>
    public static FieldDescriptor? FindField(MessageDescriptor type, string name) =>
        type.Fields.InDeclarationOrder().FirstOrDefault(field => field.Name == name || field.JsonName == name);

    private static MessageDescriptor Find(JsonSource source, string name, FileDescriptor file) =>
        file.FindTypeByName<MessageDescriptor>(name) ?? throw source.Wrong($"{file.Name} declares no {name}");

    private static IMessage Read(JsonSource source, MessageDescriptor type)
    {
        try
        {
            return JsonParser.Default.Parse(source.Json, type);
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or InvalidJsonException)
        {
            // The parser knows no lines, so each field is tried alone until the one at fault is found.
            foreach (var (name, value) in source.Members)
                Check(name, value, type);
            throw source.Wrong(error.Message);
        }
    }

    private static void Check(string name, JsonSource value, MessageDescriptor type)
    {
        var field = FindField(type, name) ?? throw value.Wrong($"{type.Name} has no field \"{name}\"");
        if (field is { FieldType: FieldType.Message, IsMap: false })
        {
            foreach (var part in field.IsRepeated ? value.Items : [value])
                Read(part, field.MessageType);
        }
        try
        {
            JsonParser.Default.Parse($"{{\"{name}\": {value.Json}}}", type);
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or InvalidJsonException)
        {
            throw value.Wrong($"{type.Name}.{name}: {error.Message}");
        }
    }
}
