using System.Globalization;
using Zvk.Engine.Frame;

namespace Zvk.Client.Net.Http;

/// <summary>Asks one address once. A routine can yield it; then either <see cref="Data"/> or <see cref="Error"/> is there.</summary>
public sealed class Download : Pending
{
    private readonly Task _work;

    public Download(string url)
    {
        BackgroundWork.Begin();
        _work = Task.Run(() => FetchAsync(url));
        // Not as one task: a frame that waited for this must find it done.
        _work.ContinueWith(_ => BackgroundWork.End(), TaskScheduler.Default);
    }

    public override bool IsDone => _work.IsCompleted;

    public byte[]? Data { get; private set; }
    public string? Error { get; private set; }

    private async Task FetchAsync(string url)
    {
        try
        {
            var request = new Request("GET", url) { maxRetryCount = 0, keepAlive = false };
            await request.SendAsync().ConfigureAwait(false);
            if (request.response is { status: 200 } reply)
                Data = reply.bytes;
            else
                Error = request.response?.status.ToString(CultureInfo.InvariantCulture) ?? request.exception?.Message ?? "No reply";
        }
        catch (UriFormatException error)
        {
            Error = error.Message;
        }
    }
}
