using System.Globalization;
using Zvk.Engine.Frame;

namespace Zvk.Client.Net.Http;

/// <summary>
/// Downloads from one address, in a single attempt. A routine can yield it; afterwards either <see cref="Data"/> or <see cref="Error"/>
/// is set.
/// </summary>
public sealed class Download : Pending
{
    private readonly Request? _request;
    private readonly string? _urlError;

    public Download(string url)
    {
        try
        {
            _request = new("GET", url) { maxRetryCount = 0, keepAlive = false, followsAll = true };
            _request.Send();
        }
        catch (UriFormatException error)
        {
            _urlError = error.Message;
        }
    }

    public override bool IsDone => _request is null or { state: RequestState.Done };

    public byte[]? Data => _request?.response is { status: 200 } reply ? reply.bytes : null;

    public string? Error => _request?.response switch
    {
        { status: 200 } => null,
        { status: var status } => status.ToString(CultureInfo.InvariantCulture),
        null => _urlError ?? _request?.exception?.Message ?? "No reply",
    };
}
