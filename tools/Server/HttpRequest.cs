using System.Buffers;
using System.IO.Pipelines;
using System.Text;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Zvk.Server;

/// <summary>An HTTP request. Header names are lower-case.</summary>
public sealed class HttpRequest
{
    /// <summary>Far more than any client sends. Anybody can send requests, and the last thousand are kept.</summary>
    internal const int Longest = 64 * 1024;

    /// <summary>The most bytes before the body. As headers and a query, they can take twenty times as much memory.</summary>
    private const int LongestHead = 16 * 1024;

    private static readonly JsonParser _json = new(JsonParser.Settings.Default.WithIgnoreUnknownFields(true));

    public required string Method { get; init; }

    /// <summary>Without the query, slashes at both ends and the leading "zvk" of the game server's resources.</summary>
    public required string Route { get; init; }

    /// <summary>The target as the request line has it.</summary>
    public required string Target { get; init; }

    public required IReadOnlyDictionary<string, string> Query { get; init; }
    public required IReadOnlyDictionary<string, string> Headers { get; init; }

    /// <summary>The body, unpacked.</summary>
    public required byte[] Body { get; init; }

    /// <summary>Who sent it; "" until their key was found to be good. The header alone proves nothing.</summary>
    public string Player { get; internal set; } = "";

    /// <summary>Verb and route, fit for a log: without the query, which may hold a session key, and without the key in /Auth/.</summary>
    public override string ToString() => $"{Method} /{(Route.StartsWith("Auth/") ? "Auth/…" : Route)}";

    public string Header(string name) => Headers.GetValueOrDefault(name, "");

    /// <summary>The body as a message, whether it came encoded or as JSON.</summary>
    public IMessage Read(MessageDescriptor type) => Header("content-type") == "application/wireformat" || Body.Length == 0
        ? type.Parser.ParseFrom(Body)
        : _json.Parse(Encoding.UTF8.GetString(Body), type);

    /// <summary>Waits for the next request; null when the other side has closed the connection.</summary>
    internal static async Task<HttpRequest?> Read(PipeReader reader, CancellationToken stop)
    {
        if (await ReadHead(reader, stop) is not { } head)
            return null;

        var lines = head.Split("\r\n");
        if (lines[0].Split(' ') is not [var method, var target, _])
            throw new InvalidDataException($"Not a request line: {lines[0]}");
        var headers = new Dictionary<string, string>();
        foreach (var line in lines.Skip(1).TakeWhile(line => line != ""))
        {
            var colon = line.IndexOf(':');
            if (colon < 1)
                throw new InvalidDataException("A header line without a name.");
            headers[line[..colon].ToLowerInvariant()] = line[(colon + 1)..].Trim();
        }

        if (!int.TryParse(headers.GetValueOrDefault("content-length", "0"), out var length) || length is < 0 or > Longest)
            throw new InvalidDataException($"A body of {headers["content-length"]} bytes.");
        var body = await ReadExactly(reader, length, stop);
        var parts = target.Split('?', 2);
        return new HttpRequest
        {
            Method = method,
            Target = target,
            Route = RouteOf(parts[0]),
            Query = ParseQuery(parts.ElementAtOrDefault(1) ?? ""),
            Headers = headers,
            Body = headers.GetValueOrDefault("content-encoding") == "lz4" ? Lz4.Unpack(body) : body,
        };
    }

    internal static string RouteOf(string path)
    {
        var route = Uri.UnescapeDataString(path).Trim('/');
        return route.StartsWith("zvk/", StringComparison.OrdinalIgnoreCase) ? route[4..] : route;
    }

    internal static async Task<byte[]> ReadExactly(PipeReader reader, int length, CancellationToken stop)
    {
        if (length == 0)
            return [];
        var result = await reader.ReadAtLeastAsync(length, stop);
        if (result.Buffer.Length < length)
            throw new EndOfStreamException();
        var bytes = result.Buffer.Slice(0, length).ToArray();
        reader.AdvanceTo(result.Buffer.GetPosition(length));
        return bytes;
    }

    private static async Task<string?> ReadHead(PipeReader reader, CancellationToken stop)
    {
        while (true)
        {
            var result = await reader.ReadAsync(stop);
            if (EndOfHead(result.Buffer) is { } end)
            {
                var head = Encoding.UTF8.GetString(result.Buffer.Slice(0, end));
                reader.AdvanceTo(end);
                return head;
            }
            if (result.IsCompleted && result.Buffer.IsEmpty)
                return null;
            if (result.IsCompleted || result.Buffer.Length > LongestHead)
                throw new InvalidDataException("A request without an end.");
            reader.AdvanceTo(result.Buffer.Start, result.Buffer.End);
        }
    }

    private static SequencePosition? EndOfHead(in ReadOnlySequence<byte> buffer)
    {
        var reader = new SequenceReader<byte>(buffer);
        return reader.TryReadTo(out ReadOnlySequence<byte> _, "\r\n\r\n"u8) ? reader.Position : null;
    }

    private static Dictionary<string, string> ParseQuery(string query)
    {
        var values = new Dictionary<string, string>();
        foreach (var pair in query.Split('&', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = pair.Split('=', 2);
            values[Uri.UnescapeDataString(parts[0])] = Uri.UnescapeDataString(parts.ElementAtOrDefault(1) ?? "");
        }
        return values;
    }
}
