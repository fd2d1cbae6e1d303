using System.Buffers.Binary;
using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>Reads the bytes of one message into a script table. The collector must be paused.</summary>
internal unsafe ref struct MessageReader
{
    private readonly nint _lua;
    private readonly byte* _last;
    private byte* _at;
    private int _depth;

    /// <param name="lua">The stack that gets the table.</param>
    /// <param name="bytes">They must not move.</param>
    public MessageReader(nint lua, ReadOnlySpan<byte> bytes)
    {
        _lua = lua;
        fixed (byte* first = bytes)
            _at = first;
        _last = _at + bytes.Length;
    }

    public void Read(MessageForm form) => Read(form, _last);

    private void Read(MessageForm form, byte* end)
    {
        Lua.QuickNewTable(_lua, 0, form.FieldsBefore);
        Lua.RawGet(_lua, Lua.Registry, form.Meta);
        Lua.SetMetatable(_lua, -2);
        ReadFields(form, end);
    }

    /// <summary>Adds fields to the table on top. Those marked as seen may be in it already: lists and messages among them grow.</summary>
    private void ReadFields(MessageForm form, byte* end, ulong seen = 0)
    {
        if (++_depth > ProtocolBuffers.DeepestNesting || Lua.CheckStack(_lua, 32) == 0)
            throw new LuaException($"{form.Name} is nested too deep");
        var count = 0;
        while (_at < end)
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

    /// <summary>A message that comes in several pieces is put together.</summary>
    private void ReadMessage(MessageField field, byte* end, bool isNew)
    {
        var own = ReadLength(end);
        if (isNew || !PushKnown(-1))
            Read(field.FormOf(_lua), own);
        else
            ReadFields(field.FormOf(_lua), own, ulong.MaxValue);
    }

    private void ReadList(MessageField field, uint tag, byte* end, bool isNew)
    {
        int items = 0, waiting = 0;
        if (!isNew && PushKnown(-1) && (items = (int)Lua.RawLength(_lua, -1)) == 0)
            Lua.Pop(_lua, 1);
        var before = items;
        var packed = (tag & 7) != field.WireType;
        var listEnd = packed ? ReadLength(end) : end;
        while (packed ? _at < listEnd : items == before || TakesTag(tag, end))
        {
            if (waiting == Lua.ItemsAtOnce)
            {
                Lua.QuickStoreItems(_lua, items, waiting);
                waiting = 0;
            }
            if (waiting % 16 == 0 && Lua.CheckStack(_lua, 32) == 0)
                throw new LuaException("a list is too long");
            if (field.Type == FieldType.Message)
                Read(field.FormOf(_lua), ReadLength(listEnd));
            else
                ReadValue(field.Type, listEnd);
            items++;
            waiting++;
        }
        Lua.QuickStoreItems(_lua, items, waiting);
    }

    private void ReadMap(MessageField field, uint tag, byte* end, bool isNew)
    {
        var entry = field.FormOf(_lua);
        MessageField key = entry.Fields[0], value = entry.Fields[1];
        if (isNew || !PushKnown(-1))
            Lua.QuickNewTable(_lua, 0, entry.FieldsBefore);
        var count = 0;
        do
        {
            var own = ReadLength(end);
            key.PushDefault(_lua);
            value.PushDefault(_lua);
            while (_at < own)
            {
                var part = (uint)ReadVarint(own);
                var read = part == (8 | key.WireType) ? key : part == (16 | value.WireType) ? value : null;
                if (read is null)
                    Skip(part, own);
                else
                    ReadEntryPart(read, own);
            }
            if (value.Type == FieldType.Message && Lua.Type(_lua, -1) == Lua.Nil)
            {
                Lua.Pop(_lua, 1);
                Read(value.FormOf(_lua), _at);
            }
            Lua.RawSet(_lua, -3);
            count++;
        }
        while (TakesTag(tag, end));
        entry.FieldsBefore = count;
    }

    /// <summary>Replaces the key or the value that wait on the stack.</summary>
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
                var own = ReadLength(end);
                Lua.QuickPushBytes(_lua, _at, (nint)(own - _at));
                _at = own;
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

    /// <summary>Pushes the table that the message being built already has for the key at a place of the stack.</summary>
    private readonly bool PushKnown(int key)
    {
        Lua.PushValue(_lua, key);
        if (Lua.RawGet(_lua, -3) == Lua.Table)
            return true;
        Lua.Pop(_lua, 1);
        return false;
    }

    /// <summary>Skips the next tag if it's this one, and says whether it was.</summary>
    private bool TakesTag(uint tag, byte* end)
    {
        var before = _at;
        if (_at < end && ReadVarint(end) == tag)
            return true;
        _at = before;
        return false;
    }

    private ulong ReadVarint(byte* end)
    {
        if (_at < end && *_at < 0x80)
            return *_at++;
        ulong value = 0;
        for (var shift = 0; shift < 70 && _at < end; shift += 7)
        {
            var part = *_at++;
            value |= (ulong)(part & 0x7F) << shift;
            if (part < 0x80)
                return value;
        }
        throw Broken();
    }

    /// <summary>The end of what is preceded by its length.</summary>
    private byte* ReadLength(byte* end)
    {
        var length = ReadVarint(end);
        return length <= (ulong)(end - _at) ? _at + length : throw Broken();
    }

    private ReadOnlySpan<byte> Take(int length, byte* end)
    {
        if (end - _at < length)
            throw Broken();
        _at += length;
        return new ReadOnlySpan<byte>(_at - length, length);
    }

    /// <summary>Unknown fields are left out.</summary>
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
                _at = ReadLength(end);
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
