/*
 * Ties network traffic to a component. The request methods substitute the resource name, get a
 * request from BrannockManager and make this component its holder, while BindRemote joins such a
 * request to a data binding. Registering a socket listener stores the record that the manager
 * returns, together with the connection's tag. Unregistering looks that record up again through
 * TakeListener, because the connection has to be given the delegate object it already knows.
 */
using Google.Protobuf;
using Zvk.Client.Core.Data;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Client.Net.Socket;
using Zvk.Scripting;

namespace Zvk.Client.Core.Managers;

// Requests to the game's servers, and listeners on its persistent connections. Both end with the component: after ClearUp it gets no
// reply and no message.
public abstract partial class DelegatedBehaviour
{
    private readonly List<Request> _requests = [];
    private readonly List<(WebSocketTag Tag, WebSocket.WebSocketContext Record)> _webSocketListeners = [];

    // Each creates a request that belongs to this component. The caller has to send it.
    public BrannockRequest AccountRequest(string resourceName) => Hold(BrannockManager.Instance!.AccountResourceAt(Substitute(resourceName)));
    /// <summary>
    /// These request methods need a living BrannockManager and throw a NullReferenceException
    /// without one, whereas the socket methods below then do nothing.
    /// </summary>
    public BrannockRequest DirRequest(string resourceName) => Hold(BrannockManager.Instance!.DirResourceAt(Substitute(resourceName)));
    public BrannockRequest GameRequest(string resourceName) => Hold(BrannockManager.Instance!.GameResourceAt(Substitute(resourceName)));
    public BrannockRequest MatchRequest(string resourceName) => Hold(BrannockManager.Instance!.MatchResourceAt(Substitute(resourceName)));
    public BrannockRequest VersionRequest(string resourceName) => Hold(BrannockManager.Instance!.VersionResourceAt(Substitute(resourceName)));
    public BrannockRequest NotifyRequest(string resourceName) => Hold(BrannockManager.Instance!.NotifyResourceAt(Substitute(resourceName)));

    /// <summary>
    /// Binds the data path of a resource on the game server. Fetches the resource too, unless it was requested before and has a value.
    /// </summary>
    public void BindRemote(BrannockRequest request, DataBindingCallback callback, bool autoTrigger = false)
    {
        var name = request.ResourceName!;
        Bind(name, callback, autoTrigger);
        // The callback is bound before the fetch starts, so it is in place when the value arrives.
        // A resource that was requested but has no value yet is fetched again; if it has one, the
        // request is not sent from here.
        var manager = DataBindingManager.Instance!;
        if (!manager.IsRequested(name) || GetData(name) is null)
            manager.SyncRemote(request);
    }

    public void BindRemoteAs<T>(BrannockRequest request, Action<T?> callback, bool autoTrigger = false) =>
        BindRemote(request, Wrap(callback), autoTrigger);

    public virtual void AttachRequest(Request request) => _requests.Add(request);

    public virtual void DetachRequest(Request request)
    {
        // The flag is set even if the request is not in this component's list.
        request.detached = true;
        _requests.Remove(request);
    }

    public void RegisterWebSocketMessageListener(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateMessage listener)
    {
        // Without a manager the listener is not remembered either, so the caller has to register
        // it again later.
        if (BrannockManager.Instance is { } manager)
            _webSocketListeners.Add((webSocketTag, manager.RegisterWebSocketMessage(webSocketTag, messageType, listener)));
    }

    /// <summary>
    /// The message type is the class name without its namespace, so two message classes of the same
    /// name would share it. The generic unregister method derives it in the same way.
    /// </summary>
    public void RegisterWebSocketMessageListener<T>(WebSocketTag webSocketTag, WebSocket.DelegateMessage listener) where T : IMessage =>
        RegisterWebSocketMessageListener(webSocketTag, typeof(T).Name, listener);

    /// <summary>
    /// Without a manager the arguments are not evaluated, so TakeListener does not run and the
    /// record stays in the list.
    /// </summary>
    public void UnregisterWebSocketMessageListener(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateMessage listener) =>
        BrannockManager.Instance?.UnregisterWebSocketMessage(webSocketTag, messageType, TakeListener(webSocketTag, messageType, listener));

    public void UnregisterWebSocketMessageListener<T>(WebSocketTag webSocketTag, WebSocket.DelegateMessage listener) where T : IMessage =>
        UnregisterWebSocketMessageListener(webSocketTag, typeof(T).Name, listener);

    public void RegisterWebSocketLuaListener(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateLua listener)
    {
        if (BrannockManager.Instance is { } manager)
            _webSocketListeners.Add((webSocketTag, manager.RegisterWebSocketLua(webSocketTag, messageType, listener)));
    }

    public void UnregisterWebSocketLuaListener(WebSocketTag webSocketTag, string messageType, WebSocket.DelegateLua listener) =>
        BrannockManager.Instance?.UnregisterWebSocketLua(webSocketTag, messageType, TakeListener(webSocketTag, messageType, listener));

    /// <summary>
    /// The message is dropped silently when there is no manager; the caller gets no sign of it.
    /// </summary>
    public void WebSocketSendMessage(WebSocketTag webSocketTag, IMessage message) =>
        BrannockManager.Instance?.SendWebSocketMessage(webSocketTag, message);

    public void WebSocketSendLua(WebSocketTag webSocketTag, string messageType, LuaTable luaTable) =>
        BrannockManager.Instance?.SendWebSocketLua(webSocketTag, messageType, luaTable);

    private static string Substitute(string resourceName) => DataBindingManager.PerformSubstitution(resourceName);

    /// <summary>
    /// Removes the record of a listener and returns the delegate that was registered. Connections know only that very object, not an
    /// equal one.
    /// </summary>
    private T TakeListener<T>(WebSocketTag tag, string messageType, T listener) where T : Delegate
    {
        // Converting the same method to a delegate twice can give two objects that are equal but
        // not identical, so the search goes by Equals. If a listener was registered twice, this
        // finds the older record, and each call removes one.
        var index = _webSocketListeners.FindIndex(entry => entry.Tag == tag && entry.Record.messageType == messageType && listener.Equals(entry.Record.Listener));
        // An unknown listener is passed on as it is, and the manager is still asked to remove it.
        if (index < 0)
            return listener;
        // The cast holds because delegates of different types are never equal, which also keeps
        // message and script listeners in the shared list apart.
        var registered = (T)_webSocketListeners[index].Record.Listener!;
        _webSocketListeners.RemoveAt(index);
        return registered;
    }

    private BrannockRequest Hold(BrannockRequest request) => request.SetHolder(this);
}
