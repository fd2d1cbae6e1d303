using System.Collections;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Registry;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

/// <summary>The failure of a REST request. It is passed to callbacks, never thrown.</summary>
public class BrannockError(int status, string? response, string? tag, string? uri) : Exception
{
    public const int NoReply = -1;
    public const int WrongFormat = -2;

    public int Status = status;

    /// <summary>The body of the reply, if it was text.</summary>
    public string? Response = response;
    public string? Tag = tag;
    public string? Uri = uri;

    /// <summary>The body as a script table.</summary>
    public LuaTable? LuaErrorRaw => _luaErrorRaw ??= string.IsNullOrEmpty(Response) ? null : ProtoHelper.JsonToLuaTable(Response);

    /// <summary>The body if it is a JSON object.</summary>
    public IDictionary? ErrorRaw => _errorRaw ??= Json.Decode(Response) as IDictionary;

    /// <summary>The body if it is a JSON array.</summary>
    public IList? ErrorListRaw => _errorListRaw ??= Json.Decode(Response) as List<object?>;

    private LuaTable? _luaErrorRaw;
    private IDictionary? _errorRaw;
    private IList? _errorListRaw;

    public override string ToString() =>
        $"[{GetType().Name}] uri: {Uri}, tag: {Tag ?? "<EMPTY>"}, status: {Status}, response: {Response ?? "<EMPTY>"}";
}
