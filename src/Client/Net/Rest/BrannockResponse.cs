using System.Collections;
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

    private IDictionary? _resource;
    private LuaTable? _luaResource;

    public BrannockResponse(Request request, BrannockError error, string? tag) : this(request, tag) => Error = error;
}
