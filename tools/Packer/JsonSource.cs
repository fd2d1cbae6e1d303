using System.Globalization;
using System.Text;
using System.Text.Json;

namespace Zvk.Packer;

/// <summary>
/// A value in a JSON file that people write. It knows its line, so that mistakes can name it. Comments ("//") and a comma after the last
/// item are allowed.
/// </summary>
public sealed class JsonSource
{
    private readonly string _file;
    private readonly byte[] _bytes;
    private readonly int _start;
    private int _end;

    private JsonSource(string file, byte[] bytes, int start)
    {
        _file = file;
        _bytes = bytes;
        _start = start;
    }

    public JsonTokenType Type { get; private init; }

    /// <summary>The members of an object; empty for anything else.</summary>
    public List<(string Name, JsonSource Value)> Members { get; } = [];

    /// <summary>The values of a list; empty for anything else.</summary>
    public List<JsonSource> Items { get; } = [];

    /// <summary>The text of a string; null for anything else.</summary>
    public string? Text { get; private init; }

    /// <summary>The value as strict JSON, without comments.</summary>
    public string Json => Encoding.UTF8.GetString(_bytes, _start, _end - _start);

    public float Number => Type == JsonTokenType.Number ? float.Parse(Json, CultureInfo.InvariantCulture) : throw Wrong($"{Json} is no number");

    public JsonSource? Member(string name) => Members.Find(member => member.Name == name).Value;

    public JsonSource Need(string name) => Member(name) ?? throw Wrong($"\"{name}\" is missing");

    /// <summary>Throws unless this is an object that has no members but these: a misspelt one would silently be ignored.</summary>
    public void Allow(params ReadOnlySpan<string> names)
    {
        if (Type != JsonTokenType.StartObject)
            throw Wrong($"this has to be an object, as {{\"{names[0]}\": …}}");
        foreach (var (name, value) in Members)
        {
            if (!names.Contains(name))
                throw value.Wrong($"\"{name}\" is unknown here: there are {string.Join(", ", names)}");
        }
    }

    public Mistake Wrong(string message) => new(_file, LineAt(_bytes, _start), message);

    public static JsonSource Read(string file, byte[] bytes)
    {
        bytes = Game.CheckText(file, bytes);
        try
        {
            bytes = Plain(bytes);
            var reader = new Utf8JsonReader(bytes);
            reader.Read();
            var value = Read(file, bytes, ref reader);
            reader.Read();
            return value;
        }
        catch (JsonException error)
        {
            throw new Mistake(file, (int)(error.LineNumber ?? 0) + 1, error.Message.Split(" LineNumber:")[0]);
        }
    }

    private static JsonSource Read(string file, byte[] bytes, ref Utf8JsonReader reader)
    {
        var value = new JsonSource(file, bytes, (int)reader.TokenStartIndex)
        {
            Type = reader.TokenType,
            Text = reader.TokenType == JsonTokenType.String ? reader.GetString() : null,
        };
        if (value.Type == JsonTokenType.StartObject)
        {
            while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
            {
                var name = reader.GetString()!;
                reader.Read();
                var member = Read(file, bytes, ref reader);
                if (value.Member(name) is not null)
                    throw member.Wrong($"\"{name}\" is set twice");
                value.Members.Add((name, member));
            }
        }
        else if (value.Type == JsonTokenType.StartArray)
        {
            while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
                value.Items.Add(Read(file, bytes, ref reader));
        }
        value._end = (int)reader.BytesConsumed;
        return value;
    }

    /// <summary>Puts blanks in place of comments and trailing commas, so that every value stays at its position.</summary>
    private static byte[] Plain(byte[] bytes)
    {
        var plain = bytes.ToArray();
        var reader = new Utf8JsonReader(bytes, new JsonReaderOptions { CommentHandling = JsonCommentHandling.Allow, AllowTrailingCommas = true });
        while (reader.Read())
        {
            var start = (int)reader.TokenStartIndex;
            for (var i = start; reader.TokenType == JsonTokenType.Comment && i < reader.BytesConsumed; i++)
            {
                if (plain[i] != '\n')
                    plain[i] = (byte)' ';
            }
            if (reader.TokenType is JsonTokenType.EndArray or JsonTokenType.EndObject)
            {
                var last = plain.AsSpan(0, start).LastIndexOfAnyExcept(" \t\r\n"u8);
                if (plain[last] == ',')
                    plain[last] = (byte)' ';
            }
        }
        return plain;
    }

    private static int LineAt(byte[] bytes, int position) => bytes.AsSpan(0, position).Count((byte)'\n') + 1;
}
