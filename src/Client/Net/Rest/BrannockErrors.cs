using System.Collections;

namespace Zvk.Client.Net.Rest;

public sealed class BadRequestError(int status, string? response, string? tag, string? uri) : BrannockError(status, response, tag, uri);

public sealed class UnauthorizedError(int status, string? response, string? tag, string? uri) : BrannockError(status, response, tag, uri)
{
    /// <summary>The message that the server sent, if there is one.</summary>
    public new string? Message => (ErrorRaw?["error"] as IDictionary)?["msg"] as string;
}

public sealed class ForbiddenError(int status, string? response, string? tag, string? uri) : BrannockError(status, response, tag, uri);

public sealed class NotFoundError(int status, string? response, string? tag, string? uri) : BrannockError(status, response, tag, uri);

public sealed class ServerNotAvailableError(string? tag, string? uri) : BrannockError(NoReply, null, tag, uri);

public sealed class WrongResponseFormatError(string? response, string? tag, string? uri) : BrannockError(WrongFormat, response, tag, uri)
{
    public string? UnparsedResponse = response;
}
