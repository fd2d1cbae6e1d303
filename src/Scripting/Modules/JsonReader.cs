/*
 * Turns UTF-8 JSON into Lua values in one forward pass. PushValue calls itself through PushObject
 * and PushList, so nesting in the text becomes nesting of C# calls, which MaxDepth limits. Each
 * call starts on the first token of a value, ends on its last and leaves one Lua value on the
 * stack; the tables rely on that when they store their fields.
 */
using System.Buffers;
using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Zvk.Scripting.Modules;

/// <summary>Reads a JSON text and pushes its value to the Lua stack. Lua's collector must be paused.</summary>
internal ref partial struct JsonReader(LuaState state, nint lua, ReadOnlySpan<byte> text)
{
    /// <summary>
    /// The reader rejects a byte order mark, so its three bytes are cut off first.
    /// </summary>
    private Utf8JsonReader _reader = new(text.StartsWith("\uFEFF"u8) ? text[3..] : text, new() { MaxDepth = Quibbet.DeepestNesting });

    /// <summary>
    /// The number of fields in the last object, 100 at most. Objects in a list are mostly alike, so the next table is made in this size.
    /// </summary>
    private int _fieldsBefore;

    public void Read()
    {
        try
        {
            _reader.Read();
            PushValue();
            // Nothing may follow the value: for "1 2" this read throws. An empty text fails at the
            // first read already.
            _reader.Read();
        }
        catch (JsonException error)
        {
            // The reader counts from 0 and appends its own position to the message, which is cut
            // off here. Half-built tables are left on the Lua stack.
            throw new LuaException($"JSON, line {error.LineNumber + 1}, byte {error.BytePositionInLine + 1}: {error.Message.Split(" LineNumber:")[0]}");
        }
    }

    private void PushValue()
    {
        switch (_reader.TokenType)
        {
            case JsonTokenType.StartObject:
                PushObject();
                break;
            case JsonTokenType.StartArray:
                PushList();
                break;
            case JsonTokenType.String:
                PushText();
                break;
            case JsonTokenType.Number:
                PushNumber();
                break;
            case JsonTokenType.Null:
                Lua.PushNil(lua);
                break;
            default:
                Lua.PushBoolean(lua, _reader.TokenType == JsonTokenType.True ? 1 : 0);
                break;
        }
    }

    private void PushObject()
    {
        LuaState.NeedStack(lua, 8);
        Lua.QuickNewTable(lua, 0, _fieldsBefore);
        var fields = 0;
        for (; _reader.Read() && _reader.TokenType != JsonTokenType.EndObject; fields++)
        {
            PushText();
            _reader.Read();
            PushValue();
            // The name is at -2, the value at -1. A null stores nil, so the field is absent; of
            // duplicate names the last counts.
            Lua.RawSet(lua, -3);
        }
        _fieldsBefore = Math.Min(fields, 100);
    }

    /// <summary>
    /// Items gather on the stack and are stored in batches. A null takes a slot too, so in
    /// [1,null,3] the 3 keeps index 3.
    /// </summary>
    private void PushList()
    {
        int items = 0, onStack = 0;
        for (; _reader.Read() && _reader.TokenType != JsonTokenType.EndArray; items++, onStack++)
        {
            if (onStack == Lua.ItemsAtOnce)
            {
                Lua.QuickStoreItems(lua, items, onStack);
                onStack = 0;
            }
            LuaState.NeedStack(lua, 8);
            PushValue();
        }
        Lua.QuickStoreItems(lua, items, onStack);
        state.MarkArray(lua);
    }

    private readonly void PushNumber()
    {
        // 1e3 is no Int64 to the reader, but becomes the integer 1000 below; 2.5 stays a float.
        // Under 2^53 a double holds whole numbers exactly.
        if (_reader.TryGetInt64(out var integer))
            Lua.PushInteger(lua, integer);
        else if (_reader.GetDouble() is var real && Math.Abs(real) < 1L << 53 && real == Math.Truncate(real))
            Lua.PushInteger(lua, (long)real);
        else
            Lua.PushNumber(lua, real);
    }

    private readonly void PushText()
    {
        if (!_reader.ValueIsEscaped)
        {
            Push(_reader.ValueSpan);
            return;
        }
        // Unescaping never makes a text longer, so the raw length is enough.
        var buffer = ArrayPool<byte>.Shared.Rent(_reader.ValueSpan.Length);
        try
        {
            Push(buffer.AsSpan(0, _reader.CopyString(buffer)));
        }
        catch (InvalidOperationException)
        {
            // Servers that shorten names may cut a character in half. The rest of the text is still good.
            LuaState.PushText(lua, Escape().Replace(Encoding.UTF8.GetString(_reader.ValueSpan), Unescape));
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }

    private readonly unsafe void Push(ReadOnlySpan<byte> bytes)
    {
        fixed (byte* first = bytes)
            Lua.QuickPushBytes(lua, first, bytes.Length);
    }

    private static string Unescape(Match escape) => escape.Value[1] switch
    {
        'u' => $"{(char)ushort.Parse(escape.ValueSpan[2..], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture)}",
        'b' => "\b",
        'f' => "\f",
        'n' => "\n",
        'r' => "\r",
        't' => "\t",
        var other => $"{other}",
    };

    /// <summary>
    /// Matches an escaped backslash as a pair, so that a letter after it isn't taken for an escape.
    /// </summary>
    [GeneratedRegex(@"\\(u.{4}|.)")]
    private static partial Regex Escape();
}
