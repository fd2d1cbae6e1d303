using System.Buffers.Binary;
using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>Reads a message into a script table. Lua's collector must be paused.</summary>
internal unsafe ref struct MessageReader
{
    private readonly nint _lua;
    private readonly byte* _end;
    private byte* _position;
    private int _depth;

    /// <param name="lua">The stack that the table is pushed to.</param>
    /// <param name="bytes">The message. It must stay where it is in memory.</param>
    public MessageReader(nint lua, ReadOnlySpan<byte> bytes)
    {
        _lua = lua;
        fixed (byte* first = bytes)
            _position = first;
        _end = _position + bytes.Length;
    }

    public void Read(MessageForm form) => Read(form, _end);

    private void Read(MessageForm form, byte* end)
    {
        Lua.QuickNewTable(_lua, 0, form.FieldsBefore);
        Lua.RawGet(_lua, Lua.Registry, form.Meta);
        Lua.SetMetatable(_lua, -2);
        ReadFields(form, end);
    }

    /// <summary>
    /// Reads fields into the table on top. <paramref name="seen"/> has a bit for each field that may be in it already: its lists and
    /// messages are extended.
    /// </summary>
    private void ReadFields(MessageForm form, byte* end, ulong seen = 0)
    {
        if (++_depth > ProtocolBuffers.DeepestNesting || Lua.CheckStack(_lua, 32) == 0)
            throw new LuaException($"{form.Name} is nested too deep");
        var count = 0;
        while (_position < end)
        {
            var tag = (uint)ReadVarint(end);
            var field = form.Find((int)(tag >> 3));
            if (field is null || ((tag & 7) != field.WireType && !(field.IsRepeated && (tag & 7) == 2)))
            {
                Skip(tag, end);
                continue;
            }
            var mark = 1UL << field.Index;
            var isNew = field.Index < 64 && (seen & mark) == 0;
            seen |= mark;
            Lua.RawGet(_lua, Lua.Registry, field.Key);
            if (field.IsMap)
                ReadMap(field, tag, end, isNew);
            else if (field.IsRepeated)
                ReadList(field, tag, end, isNew);
            else if (field.Type == FieldType.Message)
                ReadMessage(field, end, isNew);
            else
                ReadValue(field.Type, end);
            Lua.RawSet(_lua, -3);
            count++;
            foreach (var rival in field.Rivals)
            {
                Lua.RawGet(_lua, Lua.Registry, rival.Key);
                Lua.PushNil(_lua);
                Lua.RawSet(_lua, -3);
            }
        }
        form.FieldsBefore = count;
        _depth--;
    }

    /// <summary>Reads a field that is a message. If it occurs several times, the parts are merged.</summary>
    private void ReadMessage(MessageField field, byte* end, bool isNew)
    {
        var contentEnd = ReadLength(end);
        if (isNew || !PushKnown())
            Read(field.FormOf(_lua), contentEnd);
        else
            ReadFields(field.FormOf(_lua), contentEnd, ulong.MaxValue);
    }

    private void ReadList(MessageField field, uint tag, byte* end, bool isNew)
    {
        int items = 0, onStack = 0;
        if (!isNew && PushKnown() && (items = (int)Lua.RawLength(_lua, -1)) == 0)
            Lua.Pop(_lua, 1);
        var before = items;
        var packed = (tag & 7) != field.WireType;
        var listEnd = packed ? ReadLength(end) : end;
        while (packed ? _position < listEnd : items == before || TakesTag(tag, end))
        {
            if (onStack == Lua.ItemsAtOnce)
            {
                Lua.QuickStoreItems(_lua, items, onStack);
                onStack = 0;
            }
            if (onStack % 16 == 0 && Lua.CheckStack(_lua, 32) == 0)
                throw new LuaException("a list is too long");
            if (field.Type == FieldType.Message)
                Read(field.FormOf(_lua), ReadLength(listEnd));
            else
                ReadValue(field.Type, listEnd);
            items++;
            onStack++;
        }
        Lua.QuickStoreItems(_lua, items, onStack);
    }

    private void ReadMap(MessageField field, uint tag, byte* end, bool isNew)
    {
        var entry = field.FormOf(_lua);
        MessageField key = entry.Fields[0], value = entry.Fields[1];
        if (isNew || !PushKnown())
            Lua.QuickNewTable(_lua, 0, entry.FieldsBefore);
        var count = 0;
        do
        {
            var contentEnd = ReadLength(end);
            key.PushDefault(_lua);
            value.PushDefault(_lua);
            while (_position < contentEnd)
            {
                var part = (uint)ReadVarint(contentEnd);
                var read = part == (8 | key.WireType) ? key : part == (16 | value.WireType) ? value : null;
                if (read is null)
                    Skip(part, contentEnd);
                else
                    ReadEntryPart(read, contentEnd);
            }
            if (value.Type == FieldType.Message && Lua.Type(_lua, -1) == Lua.Nil)
            {
                Lua.Pop(_lua, 1);
                Read(value.FormOf(_lua), _position);
            }
            Lua.RawSet(_lua, -3);
            count++;
        }
        while (TakesTag(tag, end));
        entry.FieldsBefore = count;
    }

    /// <summary>Reads the key or the value of a map entry and replaces the one that lies on the stack.</summary>
    private void ReadEntryPart(MessageField part, byte* end)
    {
        if (part.Type != FieldType.Message)
            ReadValue(part.Type, end);
        else if (Lua.Type(_lua, -1) != Lua.Table)
            Read(part.FormOf(_lua), ReadLength(end));
        else
        {
            ReadFields(part.FormOf(_lua), ReadLength(end), ulong.MaxValue);
            return;
        }
        Lua.Replace(_lua, part.Number - 4);
    }

    private void ReadValue(FieldType type, byte* end)
    {
        switch (type)
        {
            case FieldType.Int32 or FieldType.Enum:
                Lua.PushInteger(_lua, (int)ReadVarint(end));
                break;
            case FieldType.UInt32:
                Lua.PushInteger(_lua, (uint)ReadVarint(end));
                break;
            case FieldType.Int64 or FieldType.UInt64:
                Lua.PushInteger(_lua, (long)ReadVarint(end));
                break;
            case FieldType.SInt32 or FieldType.SInt64:
                var folded = ReadVarint(end);
                Lua.PushInteger(_lua, (long)(folded >> 1) ^ -(long)(folded & 1));
                break;
            case FieldType.Bool:
                Lua.PushBoolean(_lua, ReadVarint(end) != 0 ? 1 : 0);
                break;
            case FieldType.String or FieldType.Bytes:
                var contentEnd = ReadLength(end);
                Lua.QuickPushBytes(_lua, _position, (nint)(contentEnd - _position));
                _position = contentEnd;
                break;
            case FieldType.Float:
                Lua.PushNumber(_lua, BinaryPrimitives.ReadSingleLittleEndian(Take(4, end)));
                break;
            case FieldType.Double:
                Lua.PushNumber(_lua, BinaryPrimitives.ReadDoubleLittleEndian(Take(8, end)));
                break;
            case FieldType.Fixed32:
                Lua.PushInteger(_lua, BinaryPrimitives.ReadUInt32LittleEndian(Take(4, end)));
                break;
            case FieldType.SFixed32:
                Lua.PushInteger(_lua, BinaryPrimitives.ReadInt32LittleEndian(Take(4, end)));
                break;
            default:
                Lua.PushInteger(_lua, BinaryPrimitives.ReadInt64LittleEndian(Take(8, end)));
                break;
        }
    }

    /// <summary>Pushes the table that the message already has under the key on top of the stack, if there is one.</summary>
    private readonly bool PushKnown()
    {
        Lua.PushValue(_lua, -1);
        if (Lua.RawGet(_lua, -3) == Lua.Table)
            return true;
        Lua.Pop(_lua, 1);
        return false;
    }

    /// <summary>Skips the next tag if it is this one; false if it is another.</summary>
    private bool TakesTag(uint tag, byte* end)
    {
        var before = _position;
        if (_position < end && ReadVarint(end) == tag)
            return true;
        _position = before;
        return false;
    }

    private ulong ReadVarint(byte* end)
    {
        if (_position < end && *_position < 0x80)
            return *_position++;
        ulong value = 0;
        for (var shift = 0; shift < 70 && _position < end; shift += 7)
        {
            var part = *_position++;
            value |= (ulong)(part & 0x7F) << shift;
            if (part < 0x80)
                return value;
        }
        throw Broken();
    }

    /// <summary>Reads a length and returns where the content after it ends.</summary>
    private byte* ReadLength(byte* end)
    {
        var length = ReadVarint(end);
        return length <= (ulong)(end - _position) ? _position + length : throw Broken();
    }

    private ReadOnlySpan<byte> Take(int length, byte* end)
    {
        if (end - _position < length)
            throw Broken();
        _position += length;
        return new ReadOnlySpan<byte>(_position - length, length);
    }

    /// <summary>Skips a field that the schema does not know.</summary>
    private void Skip(uint tag, byte* end)
    {
        switch (tag & 7)
        {
            case 0:
                ReadVarint(end);
                break;
            case 1:
                Take(8, end);
                break;
            case 2:
                _position = ReadLength(end);
                break;
            case 5:
                Take(4, end);
                break;
            default:
                throw Broken();
        }
    }

    private static LuaException Broken() => new("the message is broken or cut short");
}
