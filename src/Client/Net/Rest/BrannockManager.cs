using Google.Protobuf.Collections;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>
/// Knows the addresses of the game's servers and the player's credentials, and creates the requests to each kind of server. Its other
/// files queue requests and hold the persistent connections.
/// </summary>
public sealed partial class BrannockManager : SingletonBehaviour<BrannockManager>
{
    private const int MinTimeOut = 5000;

    /// <summary>
    /// An address that no server has, for requests made before their server is known. It is on this machine, since one elsewhere would
    /// make all requests wait for a network.
    /// </summary>
    private const string Nowhere = "http://127.0.0.1:0/";

    public string GameServerUrl { get => _gameServerUrl; set => _gameServerUrl = WithOneSlash(value); }
    public string AccountServerUrl { get => _accountServerUrl; set => _accountServerUrl = WithOneSlash(value); }
    public string AccountWebServerUrl { get => _accountWebServerUrl; set => _accountWebServerUrl = WithOneSlash(value); }
    public string GmServerUrl { get => _gmServerUrl; set => _gmServerUrl = WithOneSlash(value); }
    public string MatchServerUrl { get => _matchServerUrl; set => _matchServerUrl = WithOneSlash(value); }

    public string PushServerUrl
    {
        get => _pushServerUrl;
        set
        {
            _pushServerUrl = WithOneSlash(value);
            PushServerUrls = [_pushServerUrl];
        }
    }

    public IReadOnlyList<string> PushServerUrls { get; private set; } = [];

    private string _gameServerUrl = "";
    private string _accountServerUrl = "";
    private string _accountWebServerUrl = "";
    private string _gmServerUrl = "";
    private string _matchServerUrl = "";
    private string _pushServerUrl = "";

    private string? _clientId;
    private string? _clientSecret;
    private string? _accessToken;
    private string? _openId;
    private long _worldId;
    private BrannockErrorHandler? _errorHandler;

    public static string ConcatUri(string left, string right) => $"{left.TrimEnd('/')}/{right.Trim('/')}";

    public BrannockManager ConfigClientAuth(string? clientId, string? clientSecret)
    {
        (_clientId, _clientSecret) = (clientId, clientSecret);
        return this;
    }

    public BrannockManager ConfigBearerAuth(string? accessToken)
    {
        _accessToken = accessToken;
        return this;
    }

    public BrannockManager ConfigOpenId(string? openId)
    {
        _openId = openId;
        return this;
    }

    public BrannockManager ConfigWorldId(long worldId)
    {
        _worldId = worldId;
        return this;
    }

    public string? GetClientId() => _clientId;
    public string? GetClientSecret() => _clientSecret;
    public string? GetAccessToken() => _accessToken;
    public string? GetOpenId() => _openId;
    public long GetWorldId() => _worldId;

    public BrannockRequest GameResourceAt(string path) => ResourceAt(_gameServerUrl, path).WithBearerAuth();
    public BrannockRequest MatchResourceAt(string path) => ResourceAt(_matchServerUrl, path).WithBearerAuth();
    public BrannockRequest DirResourceAt(string path) => ResourceAt(First(config => config.DirServerUrls), path).WithBearerAuth();
    public BrannockRequest VersionResourceAt(string path) => ResourceAt(First(config => config.UpdateCheckUrls), path).WithBearerAuth();
    public BrannockRequest NotifyResourceAt(string path) => ResourceAt(First(config => config.NotifyDataServerUrls), path).WithBearerAuth();

    /// <summary>
    /// Creates a request that is tried only once, and whose failure doesn't reset the game: the player may still correct a password.
    /// </summary>
    public BrannockRequest AccountResourceAt(string path)
    {
        var request = ResourceAt(_accountServerUrl, path).ResetGameWhenFailed(false);
        request.maxRetryCount = 0;
        return request;
    }

    /// <summary>Sets the time-outs and retries that the fetched configuration asks for.</summary>
    public BrannockRequest ApplyRemoteConfig(BrannockRequest request)
    {
        if (ConfigDataManager.Instance?.HttpReconnectConfig is not { } config)
            return request;

        request.timeOut = Math.Max(config.TimeoutBase, MinTimeOut);
        request.timeOutAccumulation = config.TimeoutAccumulation;
        request.maxRetryCount = config.RetryNum;
        request.retryTimeBase = (int)config.RetryTimeBase;
        request.retryTimeAccumulation = (int)config.RetryTimeAccumulation;
        return request;
    }

    protected override void InitSingleton()
    {
        _errorHandler = Get<BrannockErrorHandler>();
        // Loads the schema of pushed messages ahead, on another thread. It imports half of all schema files, which takes half a second.
        Loom.Async(() => ProtoHelper.FindType(nameof(ScLoginEnd)));
        Application.PauseChanged += OnPauseChanged;
        BindAs<LuaTable>("accountCache", OnSetAccountCache, true);
        Bind("worldId", OnSetWorldId, true);
    }

    protected override void DestroySingleton()
    {
        Application.PauseChanged -= OnPauseChanged;
        ForgetRequests();
        StopAllWebSockets();
        Request.ResetAll();
    }

    private BrannockRequest ResourceAt(string server, string path)
    {
        var request = new BrannockRequest(this, _errorHandler) { ResourceName = path, Path = ConcatUri(server, path) };
        return ApplyRemoteConfig(request);
    }

    private static string First(Func<GameDynamicConfigEntry, RepeatedField<string>> urls)
    {
        if (ConfigDataManager.Instance?.CurrentDynamicConfig is { } config && urls(config) is [var first, ..])
            return first;
        GameDebug.LogError("HTTP", "The configuration names no server for this request.");
        return Nowhere;
    }

    private void OnSetAccountCache(LuaTable? account)
    {
        if (account is null)
            return;
        _accessToken = account.Get<string>("accessToken");
        _openId = account.Get<string>("openId");
    }

    private void OnSetWorldId(object? worldId)
    {
        if (worldId is not null)
            _worldId = DataBinding.ToNumber(worldId);
    }

    private static string WithOneSlash(string? address) => (address ?? "").TrimEnd('/') + "/";
}
