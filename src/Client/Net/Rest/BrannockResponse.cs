using System.Collections;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>A reply as callbacks get it. Its body is converted when it is first read.</summary>
public sealed class BrannockResponse(Request request, string? tag)
{
    public BrannockError? Error;
    public int Status = request.response!.status;
    public string? Tag = tag;
    public string? Json;
    public Response Response = request.response;

    public bool HasError => Error is not null;
    public IDictionary? Resource => _resource ??= Response.ToHashTable();
    public LuaTable? LuaResource => _luaResource ??= Response.ToLuaTable();

    /// <summary>
    /// False when something on the way has answered instead of the server, such as the login page of a café's network. A message type
    /// that only newer scripts know counts as readable, and so does a body that is neither text nor a message, such as a picture.
    /// </summary>
    internal bool IsReadable => LuaManager.Instance is null || Response.bytes is not { Length: > 0 } || Response is { IsText: false, restfulResponse: null }
        || Response.restfulResponse is { Message.Type: not "" } or { RepeatedMessage.Type: not "" } || LuaResource is not null;

    private IDictionary? _resource;
    private LuaTable? _luaResource;

    public BrannockResponse(Request request, BrannockError error, string? tag) : this(request, tag) => Error = error;
}
