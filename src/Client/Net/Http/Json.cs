using System.Collections;
using System.Globalization;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.RegularExpressions;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting;

namespace Zvk.Client.Net.Http;

/// <summary>
/// JSON as untyped tables: an object is an <see cref="OrderedDictionary{TKey,TValue}"/>, an array a list, a number a long
/// or a double.
/// </summary>
public static partial class Json
{
    /// <summary>Tables nested deeper are refused; this also ends tables that contain themselves.</summary>
    private const int MaxNesting = 500;

    /// <summary>Null for text that is not JSON.</summary>
    public static object? Decode(string? text)
    {
        if (string.IsNullOrEmpty(text))
            return null;
        try
        {
            using var document = JsonDocument.Parse(Encoding.UTF8.GetBytes(Escapes().Replace(text, static escape => escape.Groups["half"].Success ? @"\uFFFD" : escape.Value)));
            return ToValue(document.RootElement);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>Writes JSON, with a comma and a space between members and no space around colons.</summary>
    public static string Encode(object? value)
    {
        var text = new StringBuilder();
        Write(text, value, 0);
        return text.ToString();
    }

    /// <summary>
    /// Matches every escape sequence. The group "half" matches one half of a surrogate pair without the other, which is no valid text.
    /// </summary>
    [GeneratedRegex(@"\\(?:u[dD][89abAB]..\\u[dD][c-fC-F]..|(?<half>u[dD][89a-fA-F]..)|.)")]
    private static partial Regex Escapes();

    private static object? ToValue(JsonElement element)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.Object:
                var table = new OrderedDictionary<string, object?>();
                foreach (var member in element.EnumerateObject())
                    table[member.Name] = ToValue(member.Value);
                return table;
            case JsonValueKind.Array:
                return element.EnumerateArray().Select(ToValue).ToList();
            case JsonValueKind.String:
                return element.GetString();
            case JsonValueKind.Number:
                return element.TryGetInt64(out var whole) ? whole : (object)element.GetDouble();
            case JsonValueKind.True or JsonValueKind.False:
                return element.GetBoolean();
            default:
                return null;
        }
    }

    private static void Write(StringBuilder text, object? value, int depth)
    {
        if (depth > MaxNesting)
            throw new ArgumentException($"JSON holds at most {MaxNesting} tables inside each other", nameof(value));
        switch (value)
        {
            case null:
                text.Append("null");
                break;
            case bool flag:
                text.Append(flag ? "true" : "false");
                break;
            case string or char or Enum:
                WriteText(text, value.ToString()!);
                break;
            case LuaTable table:
                text.Append(LuaManager.Instance?.JsonEncode?.Invoke(table) ?? "null");
                break;
            case IDictionary table:
                WriteAll(text, '{', Members(table), '}', depth);
                break;
            case IEnumerable list:
                WriteAll(text, '[', list, ']', depth);
                break;
            case DictionaryEntry member:
                WriteText(text, Convert.ToString(member.Key, CultureInfo.InvariantCulture)!);
                text.Append(':');
                Write(text, member.Value, depth);
                break;
            case IFormattable number when value.GetType().IsPrimitive || value is decimal:
                text.Append(number.ToString(null, CultureInfo.InvariantCulture));
                break;
            default:
                WriteText(text, value.ToString() ?? "");
                break;
        }
    }

    private static IEnumerable Members(IDictionary table)
    {
        foreach (DictionaryEntry member in table)
            yield return member;
    }

    private static void WriteAll(StringBuilder text, char open, IEnumerable values, char close, int depth)
    {
        text.Append(open);
        var first = text.Length;
        foreach (var value in values)
        {
            if (text.Length > first)
                text.Append(", ");
            Write(text, value, depth + 1);
        }
        text.Append(close);
    }

    private static void WriteText(StringBuilder text, string value) =>
        text.Append('"').Append(JavaScriptEncoder.UnsafeRelaxedJsonEscaping.Encode(value)).Append('"');
}
