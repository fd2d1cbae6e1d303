using System.Text;
using Zvk.Client.Core.Data;

namespace Zvk.Packer;

/// <summary>
/// Everything that is read, of all sources together. A text has its languages side by side: {"en": "Boats", "zh": "船"}.
/// Its key is its id, or else the way to it: items_101_about.
/// </summary>
public sealed class Texts
{
    private sealed record Entry(string Key, JsonSource Source, Dictionary<string, string> Languages);

    private readonly Dictionary<uint, Entry> _entries = [];

    public IEnumerable<string> Languages => _entries.Values.SelectMany(entry => entry.Languages.Keys).Distinct().Order(StringComparer.Ordinal);

    public bool Has(string key) => _entries.ContainsKey(StringHash.CalculateHash(key));

    public void Add(JsonSource source) => Add(source, "");

    /// <summary>Hash of the key, length, UTF-8, one after the other.</summary>
    public byte[] Pack(string language)
    {
        // A language that most texts lack is still being translated: English stands in.
        var isWhole = _entries.Values.Count(entry => entry.Languages.ContainsKey(language)) * 2 >= _entries.Count;
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        foreach (var (hash, entry) in _entries)
        {
            if (!entry.Languages.TryGetValue(language, out var text) && (isWhole || !entry.Languages.TryGetValue("en", out text)))
                throw entry.Source.Wrong($"{entry.Key} has no text in \"{language}\"");
            writer.Write(hash);
            var encoded = Encoding.UTF8.GetBytes(text);
            writer.Write(encoded.Length);
            writer.Write(encoded);
        }
        return bytes.ToArray();
    }

    private void Add(JsonSource source, string way)
    {
        var members = source.Members.FindAll(static member => member.Name != "id");
        var texts = members.Where(static member => member.Name.Length == 2 && member.Value.Text is not null).ToDictionary(member => member.Name, member => member.Value.Text!);
        if (texts.ContainsKey("en") || (texts.Count > 0 && texts.Count == members.Count))
        {
            Put(new(source.Member("id")?.Text ?? way, source, texts));
            return;
        }
        foreach (var (name, value) in source.Members)
            Add(value, Join(way, name));
        for (var i = 0; i < source.Items.Count; i++)
            Add(source.Items[i], Join(way, source.Items[i].Member("id") is { } id ? id.Text ?? id.Json : $"{i}"));
    }

    private void Put(Entry entry)
    {
        var hash = StringHash.CalculateHash(entry.Key);
        if (_entries.TryGetValue(hash, out var other))
            throw entry.Source.Wrong(entry.Key == other.Key ? $"there is a text {entry.Key} already" : $"{entry.Key} and {other.Key} have the same hash: rename one");
        _entries.Add(hash, entry);
    }

    private static string Join(string way, string name) => way == "" ? name : $"{way}_{name}";
}
