using System.Collections;
using System.Globalization;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Net.Http;

/// <summary>
/// Fetches one resource from the first of several addresses that has it. A fetch ends with exactly one of its two
/// callbacks; a new one, or <see cref="CancelRequest"/>, ends the one under way as failed.
/// </summary>
public sealed class RemoteFetcher : Component
{
    public delegate void DownloadComplete(RemoteFetcher fetcher);

    public delegate void DownloadFailed();

    /// <summary>From 0 to 1; 0 while the server does not say how much will come.</summary>
    public delegate void DownloadProgress(float fraction);

    public enum FetchResult
    {
        Unknown,
        Succeed,
        NotFound,
        Error,
    }

    public int m_timeout = 30000;
    public int m_timeoutAccumulation;
    public uint m_maxRetryCount = 5;
    public int m_retryTimeBase;
    public int m_retryTimeAccumulation;

    /// <summary>Whether to try the other addresses after a 404. Otherwise it ends the fetch.</summary>
    public bool m_continueWhenNotFound;

    /// <inheritdoc cref="Request.onlySafe"/>
    public bool m_onlySafe;

    /// <summary>The file for the body of the reply. Any reply is written there, even an error page, so check it before use.</summary>
    public string? m_outputPath;

    /// <inheritdoc cref="Request.recordPath"/>
    internal string? RecordPath;

    public event DownloadProgress? OnDownloadProgress;

    /// <summary>The body of the last success; null when it went to a file.</summary>
    public byte[]? Data { get; private set; }

    public string? Text => Data is null ? null : Encoding.UTF8.GetString(Data);

    private Request? _request;
    private DownloadFailed? _failed;
    private int _fetchId;

    public Routine StartFetch(string url, DownloadComplete? fetchedCallback, DownloadFailed? allFailedCallback,
        IDictionary<string, object?>? queries = null, string method = "GET", byte[]? body = null, bool syncInput = true) =>
        StartFetch([url], fetchedCallback, allFailedCallback, queries, method, body, syncInput);

    /// <summary>
    /// The pairs of <paramref name="queries"/> are sent in the address of a GET, without escaping them, or as headers of a POST.
    /// </summary>
    public Routine StartFetch(IEnumerable<string> urls, DownloadComplete? fetchedCallback, DownloadFailed? allFailedCallback,
        IDictionary<string, object?>? queries = null, string method = "GET", byte[]? body = null, bool syncInput = true)
    {
        var cancelled = Stop();
        Data = null;
        _failed = allFailedCallback;
        var routine = StartRoutine(Fetch(_fetchId, [.. urls], fetchedCallback, queries ?? new Dictionary<string, object?>(), method, body, syncInput));
        cancelled?.Invoke();
        return routine;
    }

    public Routine Upload(IEnumerable<string> urls, string path, DownloadComplete? fetchedCallback, DownloadFailed? allFailedCallback,
        IDictionary<string, object?>? queries = null)
    {
        queries ??= new Dictionary<string, object?>();
        queries["Content-Disposition"] = "attachment";
        queries["Content-Type"] = "application/octet-stream";
        queries["X-Session-ID"] = Path.GetFileName(path);
        return StartFetch(urls, fetchedCallback, allFailedCallback, queries, "POST", File.ReadAllBytes(Folders.Own(path, toRead: true)));
    }

    public void CancelRequest() => Stop()?.Invoke();

    protected override void OnDestroyed() => Stop();

    /// <summary>Ends the fetch under way, and returns its failure callback for the caller to invoke.</summary>
    private DownloadFailed? Stop()
    {
        _fetchId++;
        Take(ref _request)?.Abort();
        return Take(ref _failed);
    }

    private IEnumerator Fetch(int fetchId, string[] urls, DownloadComplete? fetched, IDictionary<string, object?> queries, string method, byte[]? body, bool syncInput)
    {
        var result = FetchResult.Unknown;
        foreach (var url in urls)
        {
            _request = TryCreateRequest(method, url, queries);
            if (_request is { } request)
            {
                request.body = body;
                request.syncInput = syncInput;
                var completed = false;
                request.completedCallback = _ => completed = true;
                request.Send();

                var reported = -1;
                while (!completed)
                {
                    reported = Report(request, reported);
                    yield return null;
                    if (fetchId != _fetchId)
                        yield break;
                }
                result = request.response?.status switch
                {
                    200 => FetchResult.Succeed,
                    404 => FetchResult.NotFound,
                    null => result,
                    _ => FetchResult.Error,
                };
            }
            else
            {
                result = FetchResult.Error;
            }

            if (result == FetchResult.Succeed || (result == FetchResult.NotFound && !m_continueWhenNotFound))
                break;
            if (result == FetchResult.Error)
                GameDebug.LogError("Network", $"Remote fetch failed: {_request?.uri.LogText ?? UriEx.HideSecrets(url)}");
        }

        var failed = Take(ref _failed);
        if (result == FetchResult.Succeed)
        {
            Data = Take(ref _request)!.response!.bytes;
            fetched?.Invoke(this);
        }
        else
        {
            _request = null;
            failed?.Invoke();
        }
    }

    /// <summary>Creates a request; null when the address or a header is not valid.</summary>
    private Request? TryCreateRequest(string method, string url, IDictionary<string, object?> queries)
    {
        try
        {
            var request = new Request(method, method == "GET" ? url + QueryText(queries) : url)
            {
                timeout = m_timeout,
                timeoutAccumulation = m_timeoutAccumulation,
                maxRetryCount = m_maxRetryCount,
                retryTimeBase = m_retryTimeBase,
                retryTimeAccumulation = m_retryTimeAccumulation,
                outputPath = m_outputPath,
                recordPath = RecordPath,
                keepAlive = false,
                onlySafe = m_onlySafe,
            };
            if (method == "POST")
            {
                foreach (var (name, value) in queries)
                    request.SetHeader(name, TextOf(value));
            }
            return request;
        }
        catch (Exception e) when (e is UriFormatException or ArgumentException)
        {
            return null;
        }
    }

    private int Report(Request request, int reported)
    {
        if (OnDownloadProgress is null || request.response is not { status: 200 } reply || reply.receivedBytes == reported)
            return reported;

        reported = reply.receivedBytes;
        OnDownloadProgress(reply.contentLength > 0 ? Math.Clamp((float)reported / reply.contentLength, 0, 1) : 0);
        return reported;
    }

    private static string QueryText(IDictionary<string, object?> queries) =>
        queries.Count == 0 ? "" : "?" + string.Join('&', queries.Select(pair => $"{pair.Key}={TextOf(pair.Value)}"));

    private static string? TextOf(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture);

    private static T? Take<T>(ref T? field) where T : class
    {
        var value = field;
        field = null;
        return value;
    }
}
