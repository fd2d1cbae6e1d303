using System.Globalization;
using System.Text;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Scripting;

namespace Zvk.Client.Content;

/// <summary>The texts in the player's language, as the preferences name it.</summary>
public sealed class LocaleManager : SingletonBehaviour<LocaleManager>
{
    private const string Tag = "Localization";

    /// <summary>The path of the files with the texts, up to the language code.</summary>
    private const string PathPrefix = "Data/Localization/localization_";

    private readonly Dictionary<uint, string> _texts = [];

    /// <summary>The file that the texts come from. It isn't read again for each step of a volume slider: thousands of texts would make that jerk.</summary>
    private byte[]? _loaded;

    /// <summary>The code of the player's language; null until the preferences name one. Setting it loads no texts.</summary>
    public string? Language { get; set; }

    /// <summary>All languages of the game, by code, each with its own name: its text "Language".</summary>
    public Dictionary<string, string> GetLanguages() => ResourceManager.Instance?.FindAll(PathPrefix).ToDictionary(static path => path[PathPrefix.Length..], static path =>
        Read(ResourceManager.Instance.GetBytes(path) ?? []).FirstOrDefault(static text => text.Key == StringHash.CalculateHash("Language")) is { Key: not 0 } name
            ? Encoding.UTF8.GetString(name.Text)
            : path[PathPrefix.Length..]) ?? [];

    /// <summary>Loads the texts of a language. If it has none, the current texts stay.</summary>
    public void ApplyLaunguage(string? lang)
    {
        GameDebug.LogInfo("Debug", $"ApplyLaunguage {lang}");
        if (ResourceManager.Instance?.GetBytes(PathPrefix + lang) is not { } bytes)
        {
            GameDebug.LogError(Tag, $"localization data for language {lang} not found");
        }
        else if (bytes != _loaded)
        {
            _texts.Clear();
            foreach (var (key, text) in Read(bytes))
                _texts.Add(key, Encoding.UTF8.GetString(text));
            _loaded = bytes;
        }
    }

    /// <summary>All texts of a file, each with the hash of its key.</summary>
    private static IEnumerable<(uint Key, ArraySegment<byte> Text)> Read(byte[] bytes)
    {
        for (var place = 0; place < bytes.Length;)
        {
            var text = new ArraySegment<byte>(bytes, place + 8, Math.Min(BitConverter.ToInt32(bytes, place + 4), bytes.Length - place - 8));
            yield return (BitConverter.ToUInt32(bytes, place), text);
            place += 8 + text.Count;
        }
    }

    public bool IsExist(string key, object? obj = null) => _texts.ContainsKey(StringHash.CalculateHash(key));

    /// <summary>
    /// The text of a key; without one, logs a warning and returns the key. <paramref name="obj"/> is what the text is for.
    /// </summary>
    public string GetString(string key, object? obj = null)
    {
        if (_texts.TryGetValue(StringHash.CalculateHash(key), out var text))
            return text;
        GameDebug.LogWarning(Tag, $"策划们,本地化文本 not found for: {key}", obj);
        return key;
    }

    /// <summary>The text with {0}, {1} … filled in.</summary>
    public string GetStringFormat(string key, params object?[] args) => FormatString(GetString(key), args);

    public string FormatString(string text, params object?[] args) => string.Format(CultureInfo.CurrentCulture, text, args);

    /// <summary>Where the copy of an asset in the player's language would lie: UI/i18n/en/Logo for UI/Logo.</summary>
    public string GetSubstitutePath(string path) => Language is null ? path : path.Insert(path.LastIndexOf('/') + 1, $"i18n/{Language}/");

    protected override void InitSingleton() => BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnGamePreferencesChanged, autoTrigger: true);

    /// <summary>Loads the texts again, whatever preference has changed.</summary>
    private void OnGamePreferencesChanged(LuaTable? table)
    {
        if (table is null)
            return;
        Language = table.Get<string>("language");
        ApplyLaunguage(Language);
    }
}
