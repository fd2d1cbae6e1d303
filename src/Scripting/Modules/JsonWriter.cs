/*
 * Turns the Lua value at a stack index into UTF-8 JSON by walking its tables recursively. Write
 * picks the form by type, and WriteTable asks ListLength whether a table becomes a list or an
 * object. A table must be on top of the stack when it is written, because its keys and items are
 * addressed as the slots just above it. All output goes through Free, which makes room in the
 * buffer, and is read from Written before Dispose.
 */
using System.Buffers;
using System.Globalization;

namespace Zvk.Scripting.Modules;

/// <summary>Writes script values as JSON into a rented buffer.</summary>
internal ref struct JsonWriter(LuaState state, nint lua) : IDisposable
{
    /// <summary>The most missing indices for each item of a list. A table with more is written as an object.</summary>
    private const int GapsForEachItem = 8;

    private byte[] _buffer = ArrayPool<byte>.Shared.Rent(4096);
    private int _length;
    private int _depth;

    /// <summary>
    /// Points into the rented buffer, so it is valid only until the next write or Dispose.
    /// </summary>
    public readonly ReadOnlySpan<byte> Written => _buffer.AsSpan(0, _length);

    /// <summary>
    /// Call it once, on the struct that did the writing: a copy may still hold a buffer that Free
    /// has given back.
    /// </summary>
    public readonly void Dispose() => ArrayPool<byte>.Shared.Return(_buffer);

    /// <summary>Writes the value at an absolute stack index.</summary>
    public void Write(int index)
    {
        switch (Lua.Type(lua, index))
        {
            case Lua.None or Lua.Nil:
                Write("null"u8);
                break;
            case Lua.Boolean:
                Write(Lua.ToBoolean(lua, index) != 0 ? "true"u8 : "false"u8);
                break;
            case Lua.Number:
                WriteNumber(index);
                break;
            case Lua.String:
                WriteText(LuaState.BytesAt(lua, index));
                break;
            case Lua.Table:
                WriteTable(index);
                break;
            default:
                throw new LuaException("JSON has no form for functions and host objects");
        }
    }

    private void WriteTable(int table)
    {
        // The limit also ends the walk through a table that contains itself, which would otherwise
        // never stop.
        if (++_depth > Quibbet.DeepestNesting || Lua.CheckStack(lua, 8) == 0)
            throw new LuaException($"JSON holds at most {Quibbet.DeepestNesting} tables inside each other");
        var items = ListLength(table);
        if (items >= 0)
            WriteList(table, items);
        else
            WriteObject(table);
        _depth--;
    }

    private void WriteList(int table, int items)
    {
        Write("["u8);
        for (var i = 1; i <= items; i++)
        {
            if (i > 1)
                Write(","u8);
            // A gap reads as nil and is written as null, which keeps later items at their indices.
            Lua.RawGet(lua, table, i);
            Write(table + 1);
            Lua.SetTop(lua, table);
        }
        Write("]"u8);
    }

    private void WriteObject(int table)
    {
        Write("{"u8);
        var isFirst = true;
        Lua.PushNil(lua);
        while (Lua.Next(lua, table) != 0)
        {
            if (!isFirst)
                Write(","u8);
            isFirst = false;
            switch (Lua.Type(lua, table + 1))
            {
                case Lua.String:
                    WriteText(LuaState.BytesAt(lua, table + 1));
                    break;
                case Lua.Number:
                    Write("\""u8);
                    // The number is formatted here because Lua's own conversion to a string would
                    // change the key in place and confuse Next.
                    WriteNumber(table + 1);
                    Write("\""u8);
                    break;
                default:
                    throw new LuaException("JSON keys are strings or numbers");
            }
            Write(":"u8);
            Write(table + 2);
            // Drops the value but keeps the key, from which Next goes on.
            Lua.SetTop(lua, table + 1);
        }
        Write("}"u8);
    }

    /// <summary>The length of a list, with its gaps; -1 if the table is no list.</summary>
    private readonly int ListLength(int table)
    {
        long last = 0, count = 0;
        Lua.PushNil(lua);
        while (Lua.Next(lua, table) != 0)
        {
            Lua.Pop(lua, 1);
            var key = Lua.IsInteger(lua, -1) != 0 ? Lua.ToInteger(lua, -1) : 0;
            if (key <= 0)
            {
                // Takes the key off as well, so that WriteObject finds the table on top again.
                Lua.Pop(lua, 1);
                return -1;
            }
            last = Math.Max(last, key);
            count++;
        }
        // Keys 1, 2 and 20 make a list of 20, as 20 <= 3 * 9; keys 1 and 20 alone make an object,
        // as 20 > 2 * 9. An empty table is a list only if it was marked as an array.
        return count == 0 ? state.IsArray(lua, table) ? 0 : -1 : last <= count * (GapsForEachItem + 1) ? (int)last : -1;
    }

    private void WriteNumber(int index)
    {
        // Enough for the longest long (20 characters) and the longest double (24).
        var free = Free(32);
        int written;
        if (Lua.IsInteger(lua, index) != 0)
        {
            Lua.ToInteger(lua, index).TryFormat(free, out written, default, CultureInfo.InvariantCulture);
        }
        else
        {
            var number = Lua.ToNumber(lua, index);
            if (!double.IsFinite(number))
                throw new LuaException($"JSON has no form for the number {number}");
            // Writes whole floats without an exponent: 1e16 gives 10000000000000000, not 1E+16.
            // The bound keeps the cast within the range of a long.
            if (Math.Abs(number) < 1L << 62 && number == Math.Truncate(number))
                ((long)number).TryFormat(free, out written, default, CultureInfo.InvariantCulture);
            else
                number.TryFormat(free, out written, default, CultureInfo.InvariantCulture);
        }
        _length += written;
    }

    private void WriteText(ReadOnlySpan<byte> text)
    {
        text = Quibbet.Mend(text);
        Write("\""u8);
        // Copies the plain bytes between special ones in one go: a"b is written as a, then \",
        // then b.
        for (int plain; (plain = text.IndexOfAny(Quibbet.Special)) >= 0; text = text[(plain + 1)..])
        {
            Write(text[..plain]);
            WriteEscape(text[plain]);
        }
        Write(text);
        Write("\""u8);
    }

    private void WriteEscape(byte character)
    {
        switch (character)
        {
            case (byte)'"':
                Write("\\\""u8);
                break;
            case (byte)'\\':
                Write("\\\\"u8);
                break;
            case (byte)'\n':
                Write("\\n"u8);
                break;
            default:
                Write("\\u00"u8);
                character.TryFormat(Free(2), out var written, "x2", CultureInfo.InvariantCulture);
                _length += written;
                break;
        }
    }

    private void Write(ReadOnlySpan<byte> bytes)
    {
        bytes.CopyTo(Free(bytes.Length));
        _length += bytes.Length;
    }

    /// <summary>
    /// Returns all the free space, at least the given length, without counting it as used: the
    /// caller adds what it wrote to _length. With 4000 of 4096 bytes used, a request for 200 rents
    /// at least 8192. Growing replaces the buffer, so spans from earlier calls must not be used
    /// afterwards.
    /// </summary>
    private Span<byte> Free(int length)
    {
        if (_length + length > _buffer.Length)
        {
            var larger = ArrayPool<byte>.Shared.Rent(Math.Max(_length + length, _buffer.Length * 2));
            Written.CopyTo(larger);
            ArrayPool<byte>.Shared.Return(_buffer);
            _buffer = larger;
        }
        return _buffer.AsSpan(_length);
    }
}
