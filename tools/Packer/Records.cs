using System.Text.Json;
using System.Text.RegularExpressions;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Client.Combat.Actions;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>
/// Packs tables, settings and action-logic files: JSON that people write is checked against the schema and put into its binary form.
/// </summary>
public static partial class Records
{
    /// <summary>Packs a settings file, which holds a single record.</summary>
    public static byte[] PackOne(JsonSource source, string typeName) => Read(source, Find(source, typeName, ConfigReflection.Descriptor)).ToByteArray();

    /// <summary>Packs a table: the length of each row, then the row. The source is a list of rows, whose order stays.</summary>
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

    /// <summary>
    /// Packs an action-logic file, which says what an actor can do. Throws if an action leads to one that the file doesn't have.
    /// </summary>
    public static byte[] PackActions(JsonSource source)
    {
        var file = (ActorLogicDataProto)Read(source, ActorLogicDataProto.Descriptor);
        var items = source.Member("action")?.Items ?? [];
        var names = new HashSet<string>();
        foreach (var (action, json) in file.Action.Zip(items))
        {
            if (action.Name == "" || !names.Add(action.Name))
                throw json.Wrong(action.Name == "" ? "an action needs a name" : $"there are two actions \"{action.Name}\"");
        }
        foreach (var (action, json) in file.Action.Zip(items))
        {
            IEnumerable<string> next = [
                action.NextAction, action.DropAction, action.DropEndAction, action.HitAction, action.SelfVictimAction, .. action.Interrupt,
                .. action.Combo.Select(static combo => combo.Action)];
            if (next.FirstOrDefault(name => name is not ("" or ActionNameDef.End) && !names.Contains(name)) is { } missing)
                throw json.Wrong($"\"{action.Name}\" leads to \"{missing}\", which isn't there");
        }
        return file.ToByteArray();
    }

    /// <summary>Finds a field by its name in the schema, or by the name that JSON has for it.</summary>
    public static FieldDescriptor? FindField(MessageDescriptor type, string name) =>
        type.Fields.InDeclarationOrder().FirstOrDefault(field => field.Name == name || field.JsonName == name);

    private static MessageDescriptor Find(JsonSource source, string name, FileDescriptor file) =>
        file.FindTypeByName<MessageDescriptor>(name) ?? throw source.Wrong($"{file.Name} declares no {name}");

    private static IMessage Read(JsonSource source, MessageDescriptor type)
    {
        try
        {
            return Parse(source.Json, type);
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or InvalidJsonException)
        {
            // The parser knows no lines, so each field is tried alone until the one at fault is found.
            foreach (var (name, value) in source.Members)
                Check(name, value, type);
            throw source.Wrong(error.Message);
        }
    }

    /// <summary>Long whole numbers are passed as texts, since the parser would round them.</summary>
    private static IMessage Parse(string json, MessageDescriptor type) =>
        JsonParser.Default.Parse(TextOrLongNumber().Replace(json, static found => found.Value[0] == '"' ? found.Value : $"\"{found.Value}\""), type);

    [GeneratedRegex("""
        "(?:[^"\\]|\\.)*"|(?<![\d.])-?\d{16,}(?![\d.eE])
        """)]
    private static partial Regex TextOrLongNumber();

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
            Parse($"{{\"{name}\": {value.Json}}}", type);
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or InvalidJsonException)
        {
            throw value.Wrong($"{type.Name}.{name}: {error.Message}");
        }
    }
}
