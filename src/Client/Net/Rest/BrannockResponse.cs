using System.Collections;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>A reply as callbacks get it. Its body is converted when first read, each way once.</summary>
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
    /// False for what a gate on the way says in the server's place, such as the page of a café's network. A message that only newer
    /// scripts know is an answer all the same, and so is a body of a type that nobody here reads.
    /// </summary>
    internal bool IsReadable => LuaManager.Instance is null || Response.bytes is not { Length: > 0 } || Response is { IsText: false, restfulResponse: null }
        || Response.restfulResponse is { Message.Type: not "" } or { RepeatedMessage.Type: not "" } || LuaResource is not null;

    private IDictionary? _resource;
    private LuaTable? _luaResource;

    public BrannockResponse(Request request, BrannockError error, string? tag) : this(request, tag) => Error = error;
}
