using System.Buffers;
using System.Buffers.Text;
using System.Globalization;
using System.Text;

namespace Zvk.Scripting.Modules;

/// <summary>Reads a JSON text and pushes its value to the Lua stack. Lua's collector must be paused.</summary>
internal ref struct JsonReader(LuaState state, nint lua, ReadOnlySpan<byte> text)
{
    private readonly ReadOnlySpan<byte> _text = text;
    private int _position;
    private int _depth;

    /// <summary>
    /// The number of fields in the last object. Objects in a list are mostly alike, so the next table is made in this size.
    /// </summary>
    private int _fieldsBefore;

    private readonly byte Current => _position < _text.Length ? _text[_position] : (byte)0;

    public void Read()
    {
        if (_text.StartsWith("\uFEFF"u8))
            _position = 3;
        ReadValue();
        SkipSpace();
        if (_position < _text.Length)
            throw Error("an end");
    }

    private void ReadValue()
    {
        SkipSpace();
        switch (Current)
        {
            case (byte)'{':
                ReadObject();
                break;
            case (byte)'[':
                ReadArray();
                break;
            case (byte)'"':
                ReadText();
                break;
            case (byte)'t':
                Skip("true"u8);
                Lua.PushBoolean(lua, 1);
                break;
            case (byte)'f':
                Skip("false"u8);
                Lua.PushBoolean(lua, 0);
                break;
            case (byte)'n':
                Skip("null"u8);
                Lua.PushNil(lua);
                break;
            default:
                ReadNumber();
                break;
        }
    }

    private void ReadObject()
    {
        Enter();
        Lua.QuickNewTable(lua, 0, _fieldsBefore);
        var fields = 0;
        for (; !Ends((byte)'}', fields); fields++)
        {
            if (Current != '"')
                throw Error("a name in quotes");
            ReadText();
            SkipSpace();
            Skip(":"u8);
            ReadValue();
            Lua.RawSet(lua, -3);
        }
        _fieldsBefore = fields;
        _depth--;
    }

    private void ReadArray()
    {
        Enter();
        int items = 0, onStack = 0;
        for (; !Ends((byte)']', items); items++, onStack++)
        {
            if (onStack == Lua.ItemsAtOnce)
            {
                Lua.QuickStoreItems(lua, items, onStack);
                onStack = 0;
            }
            if (onStack % 16 == 0)
                NeedStack();
            ReadValue();
        }
        Lua.QuickStoreItems(lua, items, onStack);
        state.MarkArray(lua);
        _depth--;
    }

    private void ReadText()
    {
        var rest = _text[++_position..];
        var length = rest.IndexOfAny(Quibbet.Special);
        if (length >= 0 && rest[length] == '"')
        {
            Push(rest[..length]);
            _position += length + 1;
            return;
        }
        ReadEscapedText();
    }

    private void ReadEscapedText()
    {
        // An escape is never shorter than what it stands for.
        var buffer = ArrayPool<byte>.Shared.Rent(_text.Length - _position);
        try
        {
            var written = 0;
            while (true)
            {
                var rest = _text[_position..];
                var length = rest.IndexOfAny(Quibbet.Special);
                if (length < 0)
                    throw Error("a closing quote");
                rest[..length].CopyTo(buffer.AsSpan(written));
                written += length;
                _position += length;
                if (rest[length] == '"')
                    break;
                if (rest[length] != '\\')
                    throw Error("no control character inside text");
                _position++;
                written += ReadEscape(buffer.AsSpan(written));
            }
            _position++;
            Push(buffer.AsSpan(0, written));
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }

    private int ReadEscape(Span<byte> target)
    {
        var kind = Current;
        _position++;
        if (kind == 'u')
            return ReadCodePoint().EncodeToUtf8(target);
        target[0] = kind switch
        {
            (byte)'"' or (byte)'\\' or (byte)'/' => kind,
            (byte)'b' => (byte)'\b',
            (byte)'f' => (byte)'\f',
            (byte)'n' => (byte)'\n',
            (byte)'r' => (byte)'\r',
            (byte)'t' => (byte)'\t',
            _ => throw Error("a known escape"),
        };
        return 1;
    }

    /// <summary>A surrogate without its other half becomes U+FFFD.</summary>
    private Rune ReadCodePoint()
    {
        var first = ReadUnit();
        if (Rune.TryCreate(first, out var single))
            return single;
        if (char.IsHighSurrogate(first) && _text[_position..].StartsWith("\\u"u8))
        {
            var before = _position;
            _position += 2;
            if (Rune.TryCreate(first, ReadUnit(), out var pair))
                return pair;
            _position = before;
        }
        return Rune.ReplacementChar;
    }

    private char ReadUnit()
    {
        if (_position + 4 > _text.Length || !Utf8Parser.TryParse(_text.Slice(_position, 4), out ushort unit, out var used, 'x') || used != 4)
            throw Error("four hexadecimal digits");
        _position += 4;
        return (char)unit;
    }

    private void ReadNumber()
    {
        var start = _position;
        if (Current == '-')
            _position++;
        var digits = _position;
        SkipDigits();
        if (_text[digits] == '0' && _position > digits + 1)
            throw Error("no digit after a leading 0");
        var whole = true;
        if (Current == '.')
        {
            _position++;
            SkipDigits();
            whole = false;
        }
        if (Current is (byte)'e' or (byte)'E')
        {
            _position++;
            if (Current is (byte)'+' or (byte)'-')
                _position++;
            SkipDigits();
            whole = false;
        }
        var number = _text[start.._position];
        if (whole && Utf8Parser.TryParse(number, out long integer, out _))
        {
            Lua.PushInteger(lua, integer);
            return;
        }
        var real = double.Parse(number, NumberStyles.Float, CultureInfo.InvariantCulture);
        if (Math.Abs(real) < 1L << 53 && real == Math.Truncate(real))
            Lua.PushInteger(lua, (long)real);
        else
            Lua.PushNumber(lua, real);
    }

    private void SkipDigits()
    {
        var start = _position;
        while (char.IsAsciiDigit((char)Current))
            _position++;
        if (_position == start)
            throw Error("a value");
    }

    private void SkipSpace()
    {
        while (Current is (byte)' ' or (byte)'\n' or (byte)'\r' or (byte)'\t')
            _position++;
    }

    private void Skip(ReadOnlySpan<byte> word)
    {
        if (!_text[_position..].StartsWith(word))
            throw Error(Encoding.UTF8.GetString(word));
        _position += word.Length;
    }

    /// <summary>Skips the closing bracket and returns true, or skips the comma before every element but the first.</summary>
    private bool Ends(byte bracket, int before)
    {
        SkipSpace();
        if (Current == bracket)
        {
            _position++;
            return true;
        }
        if (before > 0)
        {
            Skip(","u8);
            SkipSpace();
        }
        return false;
    }

    private void Enter()
    {
        if (++_depth > Quibbet.DeepestNesting)
            throw Error($"at most {Quibbet.DeepestNesting} brackets inside each other");
        _position++;
        NeedStack();
    }

    private readonly unsafe void Push(ReadOnlySpan<byte> bytes)
    {
        fixed (byte* first = bytes)
            Lua.QuickPushBytes(lua, first, bytes.Length);
    }

    private readonly void NeedStack()
    {
        if (Lua.CheckStack(lua, 32) == 0)
            throw Error("a smaller text");
    }

    private readonly LuaException Error(string wanted)
    {
        var before = _text[..Math.Min(_position, _text.Length)];
        var line = before.Count((byte)'\n') + 1;
        return new LuaException($"JSON, line {line}, byte {_position - before.LastIndexOf((byte)'\n')}: {wanted} expected");
    }
}
