using Google.Protobuf;
using Zvk.Client.Core.Data;
using Zvk.Client.Net.Socket;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

// One persistent connection for each tag, created when somebody first registers a listener or sends a message. When a connection has
// given up, it is removed and its kick callback is called.
public sealed partial class BrannockManager
{
    private readonly Dictionary<WebSocketTag, WebSocket> _webSockets = [];
    private readonly Dictionary<WebSocketTag, Action<WebSocket>> _kickCallbacks = [];

    // Connections read these arrays on their own tasks, at each attempt. So only the item is replaced, never the array.
    private readonly string?[] _fightUrl = [null];
    private readonly string?[] _dungeonTeamUrl = [null];

    public void SetFightWebSocketUrl(string url) => _fightUrl[0] = url;

    public void SetDungeonTeamWebSocketUrl(string url) => _dungeonTeamUrl[0] = url;

    /// <summary>Called with the connection when it has given up, because of a kick or because the server can't be reached.</summary>
    public void RegisterWebSocketKickCallback(WebSocketTag webSocketTag, Action<WebSocket> callback) => _kickCallbacks[webSocketTag] = callback;

    public void UnegisterWebSocketKickCallback(WebSocketTag webSocketTag) => _kickCallbacks.Remove(webSocketTag);

    public WebSocket.WebSocketContext RegisterWebSocketMessage(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateMessage listener) =>
        Acquire(webSocketTag).RegisterMessageListener(messageType, listener);

    public WebSocket.WebSocketContext UnregisterWebSocketMessage(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateMessage listener) =>
        _webSockets.TryGetValue(webSocketTag, out var webSocket) ? webSocket.UnregisterMessageListener(messageType, listener) : default;

    public WebSocket.WebSocketContext RegisterWebSocketLua(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateLua listener) =>
        Acquire(webSocketTag).RegisterLuaListener(messageType, listener);

    public WebSocket.WebSocketContext UnregisterWebSocketLua(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateLua listener) =>
        _webSockets.TryGetValue(webSocketTag, out var webSocket) ? webSocket.UnregisterLuaListener(messageType, listener) : default;

    public void SendWebSocketMessage(WebSocketTag webSocketTag, IMessage message) => Acquire(webSocketTag).SendMessage(message);

    public void SendWebSocketLua(WebSocketTag webSocketTag, string messageType, LuaTable luaTable) => Acquire(webSocketTag).SendLua(messageType, luaTable);

    public void StopWebSocket(WebSocketTag webSocketTag)
    {
        if (_webSockets.Remove(webSocketTag, out var webSocket))
            webSocket.Abort();
    }

    /// <summary>0 without a connection.</summary>
    public int GetSessionId(WebSocketTag webSocketTag) => _webSockets.TryGetValue(webSocketTag, out var webSocket) ? webSocket.SessionId : 0;

    private WebSocket Acquire(WebSocketTag tag)
    {
        if (_webSockets.TryGetValue(tag, out var known))
            return known;

        var webSocket = new WebSocket($"[{tag}]");
        webSocket.DisconnectedCallback = () => Forget(tag, webSocket);
        _webSockets[tag] = webSocket;
        var urls = tag switch
        {
            WebSocketTag.PushService => PushServerUrls,
            WebSocketTag.FightService => (IReadOnlyList<string?>)_fightUrl,
            WebSocketTag.DungeonTeamService => _dungeonTeamUrl,
            _ => [],
        };
        webSocket.Connect(urls, (int)DataBinding.ToNumber(GetData("worldId")), GetDataAs<LuaTable>("accountCache")?.Get<string>("openId"), _accessToken);
        return webSocket;
    }

    /// <summary>A later connection may have taken the tag meanwhile; that one stays.</summary>
    private void Forget(WebSocketTag tag, WebSocket webSocket)
    {
        if (_webSockets.GetValueOrDefault(tag) != webSocket)
            return;
        _webSockets.Remove(tag);
        _kickCallbacks.GetValueOrDefault(tag)?.Invoke(webSocket);
    }

    private void StopAllWebSockets()
    {
        foreach (var webSocket in _webSockets.Values)
            webSocket.Abort();
        _webSockets.Clear();
        _kickCallbacks.Clear();
    }
}
