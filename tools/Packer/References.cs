using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>Checks what tables and action-logic files name: rows of other tables, and things of the game. The schema says which fields do.</summary>
/// <param name="tables">By their names. What lies in tables that the game doesn't have is known elsewhere.</param>
public sealed class References(Names names, IReadOnlyDictionary<string, JsonSource> tables)
{
    /// <summary>Values that point nowhere.</summary>
    private static readonly string[] _nothing = ["", "0", "null"];

    private readonly Dictionary<string, HashSet<string>?> _keys = [];

    public IEnumerable<Mistake> CheckTables() =>
        tables.SelectMany(table => XlsxReflection.Descriptor.FindTypeByName<MessageDescriptor>(table.Key) is { } type ? table.Value.Items.SelectMany(row => Check(row, type)) : []);

    /// <summary>Fields that the record doesn't know are named when it is packed.</summary>
    public IEnumerable<Mistake> Check(JsonSource record, MessageDescriptor type)
    {
        foreach (var (name, value) in record.Members)
        {
            if (Records.FindField(type, name) is not { IsMap: false } field)
                continue;
            foreach (var part in field.IsRepeated ? value.Items : [value])
            {
                if (field.FieldType == FieldType.Message)
                {
                    foreach (var mistake in Check(part, field.MessageType))
                        yield return mistake;
                }
                else if (Complain(part.Text ?? part.Json, field.GetOptions()) is { } complaint)
                {
                    yield return part.Wrong(complaint);
                }
            }
        }
    }

    private string? Complain(string value, FieldOptions? options)
    {
        if (options is null || _nothing.Contains(value))
            return null;
        if (options.GetExtension(OptionsExtensions.Asset) is { Length: > 0 } asset)
            return names.Complain(asset.Replace("*", value, StringComparison.Ordinal));
        return options.GetExtension(OptionsExtensions.Fk) is { Length: > 0 } key && KeysOf(key)?.Contains(value) == false
            ? $"there is no {key.Replace(".", " with the ", StringComparison.Ordinal)} {value}"
            : null;
    }

    /// <summary>The values of a field, "ActorConfig.id", in all rows; null without such a table.</summary>
    private HashSet<string>? KeysOf(string key)
    {
        if (_keys.TryGetValue(key, out var known))
            return known;
        var (table, field) = (key.Split('.')[0], key.Split('.')[1]);
        return _keys[key] = tables.GetValueOrDefault(table)?.Items.Select(row => row.Member(field)).OfType<JsonSource>().Select(static value => value.Text ?? value.Json).ToHashSet();
    }
}
