using System.Buffers;
using System.Buffers.Binary;
using System.Numerics;
using System.Text;
using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>
/// Writes a script table as a message. It writes from the end to the start, since the length of a message comes before its content.
/// </summary>
internal ref struct MessageWriter : IDisposable
{
    private readonly LuaState _state;
    private readonly nint _lua;
    private byte[] _buffer = ArrayPool<byte>.Shared.Rent(1024);

    /// <summary>The number of free bytes at the start of the buffer.</summary>
    private int _free;
    private int _depth;

    public MessageWriter(LuaState state, nint lua)
    {
        _state = state;
        _lua = lua;
        _free = _buffer.Length;
    }

    public readonly ReadOnlySpan<byte> Written => _buffer.AsSpan(_free);

    public readonly void Dispose() => ArrayPool<byte>.Shared.Return(_buffer);

    /// <summary>Writes the table at an absolute stack index.</summary>
    public void Write(MessageForm form, int table)
    {
        if (++_depth > ProtocolBuffers.DeepestNesting || Lua.CheckStack(_lua, 32) == 0)
            throw new LuaException($"{form.Name} is nested too deep");
        var value = Lua.GetTop(_lua) + 1;
        for (var i = form.Fields.Length - 1; i >= 0; i--)
        {
            var field = form.Fields[i];
            if (!Push(table, field.Key) && (field.SchemaKey == 0 || !Push(table, field.SchemaKey)))
                continue;
            if (field.IsMap)
                WriteMap(field, value);
            else if (field.IsRepeated)
                WriteList(field, value);
            else if (field.Descriptor.HasPresence || !IsDefault(field, value))
                WriteField(field, value);
            Lua.SetTop(_lua, value - 1);
        }
        _depth--;
    }

    private readonly bool Push(int table, int key)
    {
        Lua.RawGet(_lua, Lua.Registry, key);
        if (Lua.RawGet(_lua, table) != Lua.Nil)
            return true;
        Lua.Pop(_lua, 1);
        return false;
    }

    private readonly bool IsDefault(MessageField field, int value) => field.Type switch
    {
        FieldType.String or FieldType.Bytes => Lua.Type(_lua, value) == Lua.String && Lua.RawLength(_lua, value) == 0,
        FieldType.Bool => Lua.ToBoolean(_lua, value) == 0,
        _ => Lua.Type(_lua, value) == Lua.Number && BitConverter.DoubleToInt64Bits(Lua.ToNumber(_lua, value)) == 0,
    };

    private void WriteField(MessageField field, int value)
    {
        WriteValue(field, value);
        WriteVarint(((uint)field.Number << 3) | field.WireType);
    }

    private void WriteList(MessageField field, int list)
    {
        NeedTable(field, list);
        var before = _buffer.Length - _free;
        for (var i = (int)Lua.RawLength(_lua, list); i > 0; i--)
        {
            Lua.RawGet(_lua, list, i);
            if (field.IsPacked)
                WriteValue(field, list + 1);
            else
                WriteField(field, list + 1);
            Lua.SetTop(_lua, list);
        }
        if (field.IsPacked && _buffer.Length - _free > before)
            WriteLength(field, before);
    }

    private void WriteMap(MessageField field, int map)
    {
        NeedTable(field, map);
        var entry = field.FormOf(_lua);
        Lua.PushNil(_lua);
        while (Lua.Next(_lua, map) != 0)
        {
            var before = _buffer.Length - _free;
            WriteField(entry.Fields[1], map + 2);
            WriteField(entry.Fields[0], map + 1);
            WriteLength(field, before);
            Lua.SetTop(_lua, map + 1);
        }
    }

    /// <summary>Writes tag and length of what was written since the buffer held <paramref name="before"/> bytes.</summary>
    private void WriteLength(MessageField field, int before)
    {
        WriteVarint((uint)(_buffer.Length - _free - before));
        WriteVarint(((uint)field.Number << 3) | 2);
    }

    private void WriteValue(MessageField field, int value)
    {
        switch (field.Type)
        {
            case FieldType.Message:
                NeedTable(field, value);
                var before = _buffer.Length - _free;
                Write(field.FormOf(_lua), value);
                WriteVarint((uint)(_buffer.Length - _free - before));
                break;
            case FieldType.String or FieldType.Bytes:
                var bytes = Lua.Type(_lua, value) == Lua.String
                    ? LuaState.BytesAt(_lua, value)
                    : Encoding.UTF8.GetBytes(_state.To<string>(_lua, value)!);
                bytes.CopyTo(Take(bytes.Length));
                WriteVarint((uint)bytes.Length);
                break;
            case FieldType.Bool:
                WriteVarint((uint)Lua.ToBoolean(_lua, value));
                break;
            case FieldType.Float:
                BinaryPrimitives.WriteSingleLittleEndian(Take(4), (float)Real(field, value));
                break;
            case FieldType.Double:
                BinaryPrimitives.WriteDoubleLittleEndian(Take(8), Real(field, value));
                break;
            case FieldType.Fixed32 or FieldType.SFixed32:
                BinaryPrimitives.WriteInt32LittleEndian(Take(4), (int)Integer(field, value));
                break;
            case FieldType.Fixed64 or FieldType.SFixed64:
                BinaryPrimitives.WriteInt64LittleEndian(Take(8), Integer(field, value));
                break;
            case FieldType.SInt32 or FieldType.SInt64:
                var number = Integer(field, value);
                WriteVarint((ulong)((number << 1) ^ (number >> 63)));
                break;
            default:
                WriteVarint((ulong)Integer(field, value));
                break;
        }
    }

    private readonly long Integer(MessageField field, int value)
    {
        if (!LuaState.TryToInteger(_lua, value, out var number))
            throw new LuaException($"{field.Descriptor.FullName} takes a whole number");
        var fits = field.Type switch
        {
            FieldType.Int32 or FieldType.SInt32 or FieldType.SFixed32 or FieldType.Enum => number == (int)number,
            FieldType.UInt32 or FieldType.Fixed32 => number == (uint)number,
            _ => true,
        };
        return fits ? number : throw new LuaException($"{field.Descriptor.FullName} can't hold {number}");
    }

    private readonly unsafe double Real(MessageField field, int value)
    {
        int ok;
        var number = Lua.ToNumber(_lua, value, &ok);
        return ok != 0 ? number : throw new LuaException($"{field.Descriptor.FullName} takes a number");
    }

    private readonly void NeedTable(MessageField field, int value)
    {
        if (Lua.Type(_lua, value) != Lua.Table)
            throw new LuaException($"{field.Descriptor.FullName} takes a table");
    }

    private void WriteVarint(ulong value)
    {
        var length = (BitOperations.Log2(value | 1) / 7) + 1;
        var bytes = Take(length);
        for (var i = 0; i < length - 1; i++, value >>= 7)
            bytes[i] = (byte)(value | 0x80);
        bytes[length - 1] = (byte)value;
    }

    private Span<byte> Take(int length)
    {
        if (_free < length)
        {
            var larger = ArrayPool<byte>.Shared.Rent(Math.Max(_buffer.Length - _free + length, _buffer.Length * 2));
            var free = larger.Length - (_buffer.Length - _free);
            Written.CopyTo(larger.AsSpan(free));
            ArrayPool<byte>.Shared.Return(_buffer);
            _buffer = larger;
            _free = free;
        }
        _free -= length;
        return _buffer.AsSpan(_free, length);
    }
}
