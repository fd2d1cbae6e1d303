using System.Collections;
using System.Globalization;
using Google.Protobuf;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Content;

/// <summary>
/// The player's preferences, which a script keeps, and the client's own configuration. The latter is fetched from a server, and its entry
/// for the player's locale applies. If no server answers, the last configuration is used again.
/// </summary>
public sealed class ConfigDataManager : SingletonBehaviour<ConfigDataManager>
{
    public delegate void LoadPreferencesDelegate();

    public delegate LuaTable? GetPreferencesDelegate();

    public delegate void SetPreferencesDelegate(LuaTable table);

    public delegate uint GetSaltDelegate();

    /// <summary>Path of the preferences in the data table. Bind it to be told of changes.</summary>
    public const string PreferencesPath = "config/gamePreferences";

    private const string Tag = "Config";
    private const string CacheName = "DynamicConfig";

    /// <summary>Heights of the game's picture that players can choose from, in pixels. Preferences hold the index.</summary>
    public static readonly int[] Resolutions = [720, 1080];

    /// <summary>Frames per second that players can choose from.</summary>
    public static readonly int[] TargetFramerates = [30, 60];

    /// <summary>
    /// Addresses to fetch the configuration from, in place of those that the content names. If the array is empty, the game runs without
    /// a configuration.
    /// </summary>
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

    /// <summary>The entry that applies. Once there is one, it stays.</summary>
    public GameDynamicConfigEntry? CurrentDynamicConfig { get; internal set; }

    public HttpReconnect? HttpReconnectConfig => CurrentDynamicConfig?.HttpReconnect;

    /// <summary>Whether host names resolve to IPv4 addresses only. Read by any thread.</summary>
    public bool enableForceIPV4 { get; private set; }

    /// <summary>Whether there is a network, or the configuration comes from this very machine.</summary>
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
        // The answer is handled in a later frame at the earliest, since it may need managers that are created after this one.
        yield return null;
        yield return fetch;
        ProcessDynamicConfig(content);
    }

    /// <param name="content">Null when no address answered. Only then the last configuration is used again, not for an answer that can't be read.</param>
    private void ProcessDynamicConfig(string? content)
    {
        DynamicConfig = content is null ? LoadDynamicConfigFromCache() ?? DynamicConfig : ProtoHelper.FromJson<GameDynamicConfig>(content);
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

    /// <summary>The first entry applies to all locales that have none of their own.</summary>
    private void UpdateCurrentDynamicConfigEntry(GameDynamicConfig config)
    {
        var locale = Preferences?.Get<string>("currentLocale");
        CurrentDynamicConfig = config.Entries.FirstOrDefault(entry => entry.Locale == locale) ?? config.Entries.FirstOrDefault();
        SetData("DynamicConfig", CurrentDynamicConfig);
    }

    /// <summary>The account's switch decides, or without one the player's setting.</summary>
    private void OnForceIPV4Updated(object? value) =>
        enableForceIPV4 = value is null ? Preferences?.Get<bool>("forceIPV4") == true : Convert.ToBoolean(value, CultureInfo.InvariantCulture);

    private uint Salt => _getSalt?.Invoke() ?? 0;
}
