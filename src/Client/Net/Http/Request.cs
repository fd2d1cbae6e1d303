using System.Collections;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.RegularExpressions;
using Google.Protobuf;
using Zvk.Client.Core.Scripts;
using Zvk.Scripting;

namespace Zvk.Client.Net.Http;

/// <summary>
/// One HTTP/1.1 request. Fill it on one thread and send it once; afterwards other threads only pause or abort it and
/// read its progress.
/// </summary>
public sealed partial class Request
{
    public const string EOL = "\r\n";

    /// <summary>Shorter bodies are sent without compression.</summary>
    private const int MinCompressedLength = 100;

    /// <summary>Statuses that end a request at once; every other one but a redirect is tried again.</summary>
    public static readonly int[] validResponseCode = [507, 509, 510, 400, 403, 404, 200];

    /// <summary>For an installation that trusts its network: <see cref="onlySafe"/> then refuses nothing.</summary>
    public static bool AllowPlainHttp { get; set; }

    public static readonly string operatingSystem = RuntimeInformation.OSDescription;

    private static readonly string _agent = $"Tollan/1.0 (Zvk {typeof(Request).Assembly.GetName().Version}; {operatingSystem})";
    private static readonly string _webSocketKey = Ext.ToBase64("Zvk connection 1");

    public string method;
    public string protocol = "HTTP/1.1";
    public byte[]? body;
    public int contentLength;
    public Response? response;
    public Exception? exception;
    public bool keepAlive = true;
    public bool synchronous;
    public int bufferSize = 4096;

    /// <summary>
    /// Milliseconds for connecting and for each read and write. Each failed attempt adds <see cref="timeoutAccumulation"/>.
    /// </summary>
    public int timeout = 5000;
    public int timeoutAccumulation;

    /// <summary>One attempt, with its redirects, makes fewer exchanges than this.</summary>
    public int maxRelocateCount = 8;
    public uint maxRetryCount = 5;
    public int retryTimeBase;
    public int retryTimeAccumulation;

    /// <summary>Whether the player's input is locked while the request is under way.</summary>
    public bool syncInput = true;
    public bool resetGameWhenFailed = true;

    /// <summary>
    /// For data that the program will run or trust: refuses all addresses that are not <see cref="UriEx.IsSafe"/>, also those of
    /// redirects.
    /// </summary>
    public bool onlySafe;

    /// <summary>For pages and pictures of any web site: also follows the redirects that the game's servers don't use.</summary>
    internal bool followsAll;

    /// <summary>The owner of the request is gone, and nobody needs the reply.</summary>
    public bool detached;

    /// <summary>The file that receives the body of the reply.</summary>
    public string? outputPath;

    /// <summary>The file that receives the body if it is one of the program's own, which scripts can't name.</summary>
    internal string? recordPath;

    /// <summary>Called once on the main thread when the request is complete, unless it was aborted.</summary>
    public Action<Request>? completedCallback;

    public UriEx uri { get; set; }
    public bool isWebSocket => uri.Scheme.StartsWith("ws", StringComparison.Ordinal);

    private readonly OrderedDictionary<string, string?> _headers = new(8, StringComparer.Ordinal);
    private byte[] _sentBody = [];

    public Request(string method, string uri)
    {
        this.method = method;
        this.uri = new UriEx(uri);
    }

    public Request(string method, string uri, IMessage? message) : this(method, uri)
    {
        if (message is not null)
            SetBody(message.ToByteArray(), "application/wireformat");
    }

    public Request(string method, string uri, IDictionary? table) : this(method, uri)
    {
        if (table is not null)
            SetBody(Encoding.UTF8.GetBytes(Json.Encode(table)), "application/json");
    }

    /// <summary>A table that names a message type under "__prototype" is sent as that message, any other as JSON.</summary>
    public Request(string method, string uri, LuaTable? table) : this(method, uri)
    {
        if (table is null || LuaManager.Instance is not { } lua)
            return;
        if (table.Get<string>("__prototype") is { } type)
            SetBody(lua.ProtobufEncode!(type, table) ?? [], "application/wireformat");
        else
            SetBody(Encoding.UTF8.GetBytes(lua.JsonEncode!(table)), "application/json");
    }

    public string Text { set => body = Encoding.UTF8.GetBytes(value); }

    /// <summary>Sets a header. One that exists already keeps its position.</summary>
    public void SetHeader(string name, string? value)
    {
        if (name.Trim().Any(char.IsWhiteSpace) || value.AsSpan().Trim().ContainsAny('\r', '\n'))
            throw new ArgumentException("A header must not hold a line break, nor its name a blank.", nameof(name));
        _headers[HeaderKey(name)] = value?.Trim();
    }

    public string GetHeader(string name) => _headers.GetValueOrDefault(HeaderKey(name)) ?? "";

    public List<string> GetHeaders() => [.. _headers.Select(header => $"{header.Key}: {header.Value}")];

    internal static string HeaderKey(string name) => name.Trim().ToLowerInvariant();

    private void SetBody(byte[] data, string type)
    {
        body = data;
        SetHeader("Content-Type", type);
    }

    private void CompleteHeaders()
    {
        SetHeader("host", uri.Host);
        SetHeader("user-agent", _agent);
        if (uri.UserInfo != "")
            SetHeader("authorization", $"Basic {Ext.ToBase64(uri.UserInfo)}");

        _sentBody = body ?? [];
        if (_sentBody.Length >= MinCompressedLength)
        {
            _sentBody = Lz4Block.Compress(_sentBody);
            SetHeader("content-encoding", "lz4");
        }
        contentLength = _sentBody.Length;
        SetHeader("content-length", contentLength.ToString(CultureInfo.InvariantCulture));

        if (isWebSocket)
        {
            SetHeader("upgrade", "websocket");
            SetHeader("connection", "Upgrade");
            SetHeader("sec-websocket-key", _webSocketKey);
            SetHeader("sec-websocket-version", "13");
        }
        else
        {
            SetHeader("accept-encoding", "lz4");
            SetHeader("connection", keepAlive ? "keep-alive" : "close");
        }
    }

    private async ValueTask WriteToStreamAsync(ConnectionStream stream)
    {
        var line = $"{method.ToUpperInvariant()} {uri.PathAndQuery} {protocol}";
        // Scripts choose the parts. Anything else could be a command for another program on the player's machine.
        if (!RequestLine().IsMatch(line))
            throw new HTTPException("This is no request line of HTTP.");
        var head = new StringBuilder(line, 512).Append(EOL);
        foreach (var (name, value) in _headers)
            head.Append(name).Append(": ").Append(value).Append(EOL);
        await stream.SendAsync(Encoding.UTF8.GetBytes(head.Append(EOL).ToString())).ConfigureAwait(false);

        for (var sent = 0; sent < _sentBody.Length; sent += bufferSize)
            await stream.SendAsync(_sentBody.AsMemory(sent, Math.Min(bufferSize, _sentBody.Length - sent))).ConfigureAwait(false);
    }

    [GeneratedRegex(@"\A(GET|HEAD|POST|PUT|PATCH|DELETE|OPTIONS) \S+ HTTP/[0-9.]+\z")]
    private static partial Regex RequestLine();
}
