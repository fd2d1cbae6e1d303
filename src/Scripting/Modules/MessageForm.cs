using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>A message type, prepared for one state: the names of its fields already lie in script memory.</summary>
internal sealed class MessageForm
{
    public readonly string Name;
    public readonly MessageField[] Fields;

    /// <summary>The registry key of the metatable that gives the defaults and knows fields by both their names.</summary>
    public readonly int Meta;

    /// <summary>
    /// The number of fields in the last message. Messages of a type are mostly alike, so the next table is made in this size.
    /// </summary>
    public int FieldsBefore;

    private readonly MessageField?[] _byNumber;

    public MessageForm(ProtocolBuffers messages, nint lua, MessageDescriptor message)
    {
        Name = message.FullName;
        Fields = [.. message.Fields.InFieldNumberOrder().Select((field, index) => new MessageField(messages, lua, field, index))];
        _byNumber = new MessageField?[Math.Min(1024, Fields.Length > 0 ? Fields[^1].Number + 1 : 0)];
        foreach (var field in Fields)
        {
            if (field.Number < _byNumber.Length)
                _byNumber[field.Number] = field;
            if (field.Descriptor.RealContainingOneof is { } oneof)
                field.Rivals = [.. Fields.Where(other => other != field && other.Descriptor.RealContainingOneof == oneof)];
        }
        Meta = NewMeta(messages, lua);
    }

    public MessageField? Find(int number) => number < _byNumber.Length ? _byNumber[number] : FindLarge(number);

    private MessageField? FindLarge(int number) => Array.Find(Fields, field => field.Number == number);

    private int NewMeta(ProtocolBuffers messages, nint lua)
    {
        var top = messages.State.PushHandler(lua);
        Lua.RawGet(lua, Lua.Registry, messages.State.MessageMeta);
        Lua.NewTable(lua, 0, Fields.Length);
        foreach (var field in Fields)
        {
            Lua.RawGet(lua, Lua.Registry, field.Key);
            field.PushDefault(lua);
            Lua.RawSet(lua, -3);
        }
        Lua.NewTable(lua, 0, 0);
        foreach (var field in Fields.Where(field => field.SchemaKey != 0))
        {
            Lua.RawGet(lua, Lua.Registry, field.SchemaKey);
            Lua.RawGet(lua, Lua.Registry, field.Key);
            Lua.RawSet(lua, -3);
        }
        messages.State.Run(lua, top, 2, 1);
        var meta = Lua.Ref(lua, Lua.Registry);
        Lua.SetTop(lua, top);
        return meta;
    }
}

internal sealed class MessageField
{
    public readonly FieldDescriptor Descriptor;
    public readonly FieldType Type;
    public readonly int Number;
    public readonly int Index;
    public readonly bool IsRepeated;
    public readonly bool IsMap;
    public readonly bool IsPacked;

    /// <summary>
    /// The wire type of a value: 0 for a varint, 1 for eight bytes, 2 for a length and that many bytes, 5 for four bytes.
    /// </summary>
    public readonly uint WireType;

    /// <summary>The registry keys of the field's JSON name and of its name in the schema, or 0 if that is the same.</summary>
    public readonly int Key, SchemaKey;

    /// <summary>The other members of its oneof.</summary>
    public MessageField[] Rivals = [];

    private readonly ProtocolBuffers _messages;
    private MessageForm? _form;

    public MessageField(ProtocolBuffers messages, nint lua, FieldDescriptor field, int index)
    {
        _messages = messages;
        Descriptor = field;
        Type = field.FieldType;
        Number = field.FieldNumber;
        Index = index;
        IsRepeated = field.IsRepeated;
        IsMap = field.IsMap;
        WireType = Type switch
        {
            FieldType.Double or FieldType.Fixed64 or FieldType.SFixed64 => 1,
            FieldType.String or FieldType.Bytes or FieldType.Message => 2,
            FieldType.Float or FieldType.Fixed32 or FieldType.SFixed32 => 5,
            _ => 0,
        };
        IsPacked = field.IsPacked && WireType != 2;
        Key = Keep(lua, field.JsonName);
        SchemaKey = field.Name == field.JsonName ? 0 : Keep(lua, field.Name);
    }

    public MessageForm FormOf(nint lua) => _form ??= _messages.FormOf(lua, Descriptor.MessageType);

    public void PushDefault(nint lua)
    {
        if (IsRepeated)
            _messages.PushEmpty(lua);
        else if (Descriptor.HasPresence)
            Lua.PushNil(lua);
        else if (Type is FieldType.String or FieldType.Bytes)
            LuaState.PushText(lua, "");
        else if (Type == FieldType.Bool)
            Lua.PushBoolean(lua, 0);
        else if (Type is FieldType.Float or FieldType.Double)
            Lua.PushNumber(lua, 0);
        else
            Lua.PushInteger(lua, 0);
    }

    private static int Keep(nint lua, string text)
    {
        LuaState.PushText(lua, text);
        return Lua.Ref(lua, Lua.Registry);
    }
}
