using System.Text;
using System.Text.RegularExpressions;
using Zvk.Client.Core.Data;

namespace Zvk.Packer;

/// <summary>
/// All texts that players read. In the sources the languages of a text stand side by side: {"en": "Boats", "zh": "船"}.
/// Its key is its "id", or else the path to it in the file: items_101_about.
/// </summary>
public sealed partial class Texts
{
    private const string Original = "en";

    private sealed record Entry(string Key, JsonSource Source, Dictionary<string, string> Languages);

    private readonly Dictionary<uint, Entry> _entries = [];
    private bool _allRead = true;

    public IEnumerable<string> Languages => _entries.Values.SelectMany(entry => entry.Languages.Keys).Distinct().Order(StringComparer.Ordinal);

    /// <summary>A warning for each language that lacks texts: the first of them, and how many there are.</summary>
    public IEnumerable<Mistake> Gaps => Languages.Where(static language => language != Original)
        .Select(language => (Language: language, Missing: _entries.Values.Where(entry => !entry.Languages.ContainsKey(language)).ToArray()))
        .Where(static gap => gap.Missing.Length > 0)
        .Select(gap => gap.Missing[0].Source.Wrong($"{gap.Missing.Length} of {_entries.Count} texts have no \"{gap.Language}\" yet, first {gap.Missing[0].Key}: English stands in"));

    /// <summary>A mistake for each translation that has other placeholders than the English text: the game couldn't fill them in.</summary>
    public IEnumerable<Mistake> WrongPlaceholders =>
        from entry in _entries.Values
        where entry.Languages.ContainsKey(Original)
        from language in entry.Languages.Keys
        where !Placeholders(entry, language).SetEquals(Placeholders(entry, Original))
        select entry.Source.Wrong($"{entry.Key} has other placeholders in \"{language}\" than in \"{Original}\"");

    /// <summary>Whether there is a text with this key. True for every key when a source couldn't be read: the text may stand there.</summary>
    public bool Has(string key) => !_allRead || _entries.ContainsKey(StringHash.CalculateHash(key));

    /// <summary>Whether there is any text whose key begins like this.</summary>
    public bool HasAny(string beginning) => _entries.Values.Any(entry => entry.Key.StartsWith(beginning, StringComparison.Ordinal));

    /// <param name="mistakes">What is wrong in the file is added here.</param>
    public void Add(string file, List<Mistake> mistakes)
    {
        try
        {
            Add(JsonSource.Read(file, File.ReadAllBytes(file)), "");
        }
        catch (Mistake mistake)
        {
            mistakes.Add(mistake);
            _allRead = false;
        }
    }

    /// <summary>Packs for each text the hash of its key, its length and its UTF-8. English stands in for what isn't translated yet.</summary>
    public byte[] Pack(string language)
    {
        using var bytes = new MemoryStream();
        using var writer = new BinaryWriter(bytes);
        foreach (var (hash, entry) in _entries)
        {
            var text = entry.Languages.GetValueOrDefault(language) ?? entry.Languages.GetValueOrDefault(Original) ?? throw entry.Source.Wrong($"{entry.Key} has no text in \"{Original}\"");
            writer.Write(hash);
            var encoded = Encoding.UTF8.GetBytes(text);
            writer.Write(encoded.Length);
            writer.Write(encoded);
        }
        return bytes.ToArray();
    }

    private void Add(JsonSource source, string path)
    {
        var members = source.Members.FindAll(static member => member.Name != "id");
        var texts = members.Where(static member => member.Name.Length == 2 && member.Value.Text is not null).ToDictionary(member => member.Name, member => member.Value.Text!);
        if (texts.ContainsKey(Original) || (texts.Count > 0 && texts.Count == members.Count))
        {
            if (members.Find(static member => member.Name is [_, _, '-' or '_', ..]) is { Name: { } name, Value: { } value })
                throw value.Wrong($"\"{name}\" would be ignored: the code of a language has two letters here");
            Put(new(source.Member("id")?.Text ?? path, source, texts));
            return;
        }
        if (source.Text is not null)
            throw source.Wrong("this text would be ignored: write {\"en\": \"…\"}, with the two letters of its language");
        foreach (var (name, value) in members)
            Add(value, Join(path, name));
        for (var i = 0; i < source.Items.Count; i++)
            Add(source.Items[i], Join(path, source.Items[i].Member("id") is { } id ? id.Text ?? id.Json : $"{i}"));
    }

    private void Put(Entry entry)
    {
        var hash = StringHash.CalculateHash(entry.Key);
        if (_entries.TryGetValue(hash, out var other))
            throw entry.Source.Wrong(entry.Key == other.Key ? $"there is a text {entry.Key} already" : $"{entry.Key} and {other.Key} have the same hash: rename one");
        _entries.Add(hash, entry);
    }

    /// <summary>{0}, {1} … and braces that stand alone.</summary>
    private static HashSet<string> Placeholders(Entry entry, string language) =>
        [.. Placeholder().Matches(entry.Languages[language]).Select(static match => match.Value)];

    [GeneratedRegex(@"\{[^{}]*\}|[{}]")]
    private static partial Regex Placeholder();

    private static string Join(string path, string name) => path == "" ? name : $"{path}_{name}";
}
