using System.Collections;
using System.Globalization;
using Google.Protobuf;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Content;

/// <summary>
/// The player's preferences, which a script keeps, and the configuration that the client fetches for itself, in the entry of
/// the player's locale. Without a network the last one that came serves.
/// </summary>
public sealed class ConfigDataManager : SingletonBehaviour<ConfigDataManager>
{
    public delegate void LoadPreferencesDelegate();

    public delegate LuaTable? GetPreferencesDelegate();

    public delegate void SetPreferencesDelegate(LuaTable table);

    public delegate uint GetSaltDelegate();

    /// <summary>Where the preferences lie in the data table. Whoever follows them binds it.</summary>
    public const string PreferencesPath = "config/gamePreferences";

    private const string Tag = "Config";
    private const string CacheName = "DynamicConfig";

    /// <summary>Heights of the picture to choose from, in pixels. Preferences hold the index.</summary>
    public static readonly int[] Resolutions = [720, 1080];

    /// <summary>Frames a second to choose from.</summary>
    public static readonly int[] TargetFramerates = [30, 60];

    /// <summary>Where to fetch the configuration, in place of the addresses that the content names. With none the game does without.</summary>
    public static string[]? Addresses { get; set; }

    public RemoteFetcher? m_fetcher;

    // Functions of the manager's script.
    public GetPreferencesDelegate? GetPreferences;
    public SetPreferencesDelegate? SetPreferences;
    private GetSaltDelegate? _getSalt;

    private string? _cachePath;
    private Routine? _fetch;

    /// <summary>All entries of the fetched configuration; null until it has come.</summary>
    public GameDynamicConfig? DynamicConfig { get; private set; }

    /// <summary>The entry in force. Once there is one, it stays.</summary>
    public GameDynamicConfigEntry? CurrentDynamicConfig { get; internal set; }

    public HttpReconnect? HttpReconnectConfig => CurrentDynamicConfig?.HttpReconnect;

    /// <summary>Host names resolve to IPv4 addresses only. Any thread reads it.</summary>
    public bool enableForceIPV4 { get; private set; }

    /// <summary>There is a network, or the configuration comes from this very machine.</summary>
    public bool IsReachable => NetworkReachability.Kind != NetworkReachability.NotReachable
        || Array.TrueForAll(Sources, static address => Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.IsLoopback);

    private static string[] Sources => Addresses ?? [.. ResourceManager.Instance?.ConstConfig.LocaledConfigUrl ?? []];

    public LuaTable? Preferences => GetPreferences?.Invoke();

    protected override void InitSingleton()
    {
        _cachePath = ResourceManager.Instance?.GetWritablePath(CacheName) is { } cache ? Folders.Reserve(cache) : null;
        m_fetcher ??= Owner.GetOrAdd<RemoteFetcher>();
        m_fetcher.m_onlySafe = true;

        var script = Get<LuaInjector>()?.Sandbox;
        GetPreferences = script?.Get<GetPreferencesDelegate>("GetPreferences");
        SetPreferences = script?.Get<SetPreferencesDelegate>("SetPreferences");
        _getSalt = script?.Get<GetSaltDelegate>("GetSalt");
        script?.Get<LoadPreferencesDelegate>("LoadPreferences")?.Invoke();

        Bind("AccountSwitchForceIPV4", OnForceIPV4Updated, autoTrigger: true);
        BindAs<LuaTable>(PreferencesPath, _ => ReloadDynamicConfig(), autoTrigger: true);
    }

    protected override void DestroySingleton()
    {
        GetPreferences = null;
        SetPreferences = null;
        _getSalt = null;
    }

    private void ReloadDynamicConfig()
    {
        if (CurrentDynamicConfig is null && _fetch is not { IsDone: false })
            _fetch = StartRoutine(Fetch());
    }

    private IEnumerator Fetch()
    {
        if (Addresses is [])
            yield break;
        string? content = null;
        var fetch = m_fetcher!.StartFetch(Sources, fetcher => content = fetcher.Text ?? "", null);
        // The managers that come after this one may be needed for the answer, however soon it is there.
        yield return null;
        yield return fetch;
        ProcessDynamicConfig(content);
    }

    /// <param name="content">Null when no address answered. Then, or when it is something else, the last configuration serves again.</param>
    private void ProcessDynamicConfig(string? content)
    {
        var fetched = content is null ? null : ProtoHelper.FromJson<GameDynamicConfig>(content);
        DynamicConfig = (fetched is { Entries.Count: > 0 } ? fetched : null) ?? LoadDynamicConfigFromCache() ?? DynamicConfig;
        if (DynamicConfig is not null)
        {
            SaveDynamicConfigToCache(DynamicConfig);
            UpdateCurrentDynamicConfigEntry(DynamicConfig);
            return;
        }
        MessageWindow.ShowMessageOK.Broadcast(LocaleManager.Instance?.GetString("Window_NetworkError"), _ => GameGlobal.Instance?.ResetGame());
    }

    private GameDynamicConfig? LoadDynamicConfigFromCache()
    {
        if (_cachePath is null)
            return null;
        try
        {
            return ResourceManager.Instance!.ReadBytes(_cachePath, Salt) is { } bytes ? GameDynamicConfig.Parser.ParseFrom(bytes) : null;
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or IOException or UnauthorizedAccessException)
        {
            GameDebug.LogWarning(Tag, $"The last configuration can't be read: {error.Message}");
            return null;
        }
    }

    private void SaveDynamicConfigToCache(GameDynamicConfig config)
    {
        if (_cachePath is null)
            return;
        try
        {
            ResourceManager.Instance!.WriteRecord(_cachePath, config.ToByteArray(), Salt);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            GameDebug.LogWarning(Tag, $"The configuration can't be kept for later: {error.Message}");
        }
    }

    /// <summary>The first entry serves all locales that have none of their own.</summary>
    private void UpdateCurrentDynamicConfigEntry(GameDynamicConfig config)
    {
        var locale = Preferences?.Get<string>("currentLocale");
        CurrentDynamicConfig = config.Entries.FirstOrDefault(entry => entry.Locale == locale) ?? config.Entries.FirstOrDefault();
        SetData("DynamicConfig", CurrentDynamicConfig);
    }

    /// <summary>The account decides, else the player.</summary>
    private void OnForceIPV4Updated(object? value) =>
        enableForceIPV4 = value is null ? Preferences?.Get<bool>("forceIPV4") == true : Convert.ToBoolean(value, CultureInfo.InvariantCulture);

    private uint Salt => _getSalt?.Invoke() ?? 0;
}
