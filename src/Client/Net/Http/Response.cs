using System.Collections;
using System.Globalization;
using System.IO.Compression;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Net.Http;

/// <summary>
/// One HTTP reply, read from its connection by the request that it answers. Other threads may look at
/// <see cref="contentLength"/> and <see cref="receivedBytes"/> meanwhile, for progress, and set <see cref="canceled"/>.
/// </summary>
public sealed class Response
{
    /// <summary>Most bytes of a reply or message in memory. Longer ones are refused: they are damaged, or meant to do harm.</summary>
    public const int LongestBody = 256 << 20;

    private const int MaxHeaders = 1000;

    public Request? request;
    public int status = 200;
    public string message = "OK";

    /// <summary>The decompressed body; null when it went to a file.</summary>
    public byte[]? bytes;

    public RestfulResponse? restfulResponse;
    public volatile int contentLength;
    public volatile int receivedBytes;
    public volatile bool canceled;

    /// <summary>The file that receives the body as it arrives. It isn't decompressed.</summary>
    public string? outputPath;

    /// <summary>The connection, after the server has accepted an upgrade to a web socket. Its new owner has to close it.</summary>
    public PooledTcpClient? WebSocketTcpClient { get; private set; }

    public bool IsText => _headers.TryGetValue("content-type", out var type)
        && (type?.StartsWith("text/", StringComparison.Ordinal) == true || type is "application/json" or "application/xml");

    public string? Text => IsText ? Encoding.UTF8.GetString(bytes ?? []) : null;

    private readonly Dictionary<string, string?> _headers = new(StringComparer.Ordinal);

    public string GetHeader(string name) => _headers.GetValueOrDefault(Request.HeaderKey(name)) ?? "";

    public void SetHeader(string name, string? value) => _headers[Request.HeaderKey(name)] = value?.Trim();

    /// <summary>
    /// Reads the whole reply. After an upgrade request it only reads the headers: what follows belongs to the new protocol.
    /// </summary>
    public async Task ReadFromStreamAsync(ConnectionStream stream)
    {
        var statusLine = (await stream.ReadLineAsync().ConfigureAwait(false)).Split(' ', 3);
        if (statusLine.Length < 2 || !int.TryParse(statusLine[1], NumberStyles.Integer, CultureInfo.InvariantCulture, out status))
            throw new HTTPException("Bad Status Code");
        message = statusLine.Length > 2 ? statusLine[2] : "";

        await ReadHeadersAsync(stream).ConfigureAwait(false);
        if (request!.isWebSocket)
            return;

        var file = request.recordPath ?? (string.IsNullOrEmpty(outputPath) ? null : Folders.Own(outputPath));
        await using (Stream output = file is null ? new MemoryStream() : File.Create(file))
        {
            // These replies have no body, whatever the headers say.
            var hasBody = status is not (204 or 304) && !request.method.Equals("HEAD", StringComparison.OrdinalIgnoreCase);
            if (hasBody && GetHeader("transfer-encoding") == "chunked")
                await ReadChunksAsync(stream, output).ConfigureAwait(false);
            else if (hasBody)
                await ReadCountedAsync(stream, output).ConfigureAwait(false);

            CheckCanceled();
            if (output is MemoryStream body)
                bytes = Unpack(body);
        }
        if (bytes is not null && GetHeader("content-type") == "application/wireformat")
            restfulResponse = ProtoHelper.FromData<RestfulResponse>(bytes);
    }

    /// <summary>The JSON of the reply as an untyped table.</summary>
    public IDictionary? ToHashTable() => Json.Decode(restfulResponse is null ? Text : restfulResponse.RawJson) as IDictionary;

    /// <summary>The body as a Lua table; null when scripts can't read it. Main thread only.</summary>
    public LuaTable? ToLuaTable()
    {
        if (LuaManager.Instance is not { } lua)
            return null;
        LuaTable? table = null;
        var reason = $"scripts can't read it as '{GetHeader("content-type")}'";
        try
        {
            table = restfulResponse is { } envelope ? Unwrap(envelope, lua) : Text is { } text ? ProtoHelper.JsonToLuaTable(text) : null;
        }
        catch (LuaException failure)
        {
            // The caller must still learn that there was a reply.
            reason = failure.Message;
        }
        if (table is null && bytes is { Length: > 0 })
            GameDebug.LogWarning("HTTP", $"Unreadable reply from {request!.uri.LogText}: {reason}");
        return table;
    }

    /// <summary>The connection when the server agreed to the upgrade, else null.</summary>
    public PooledTcpClient? CreateWebSocket(PooledTcpClient client)
    {
        var agreed = GetHeader("upgrade").Equals("websocket", StringComparison.OrdinalIgnoreCase)
            && GetHeader("connection").Equals("upgrade", StringComparison.OrdinalIgnoreCase);
        return WebSocketTcpClient = agreed ? client : null;
    }

    private static LuaTable? Unwrap(RestfulResponse envelope, LuaManager lua)
    {
        switch (envelope.Type)
        {
            case RestfulResponse.Types.ResponseType.RawJson:
                return ProtoHelper.JsonToLuaTable(envelope.RawJson);
            case RestfulResponse.Types.ResponseType.Message:
                return envelope.Message is { } message ? lua.ProtobufDecode!(message.Type, ProtoHelper.ToByteArrayUnsafe(message.Data)) : null;
            case RestfulResponse.Types.ResponseType.RepeatedMessage:
                var list = lua.NewTable();
                for (var i = 0; i < envelope.RepeatedMessage?.Datas.Count; i++)
                    list[i + 1] = lua.ProtobufDecode!(envelope.RepeatedMessage.Type, ProtoHelper.ToByteArrayUnsafe(envelope.RepeatedMessage.Datas[i]));
                return list;
            default:
                return null;
        }
    }

    private async ValueTask ReadHeadersAsync(ConnectionStream stream)
    {
        for (var count = 0; count < MaxHeaders; count++)
        {
            CheckCanceled();
            var line = await stream.ReadLineAsync().ConfigureAwait(false);
            var colon = line.IndexOf(':', StringComparison.Ordinal);
            if (colon < 0)
                return;
            SetHeader(line[..colon], line[(colon + 1)..]);
        }
        throw new HTTPException("The server sent too many headers.");
    }

    private async ValueTask ReadChunksAsync(ConnectionStream stream, Stream output)
    {
        while (true)
        {
            CheckCanceled();
            var line = await stream.ReadLineAsync().ConfigureAwait(false);
            if (!int.TryParse(line, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var size) || size < 0)
                throw new HTTPException("Bad chunk size");
            if (size == 0)
                break;
            await ReadPieceAsync(stream, output, size).ConfigureAwait(false);
            await stream.ReadLineAsync().ConfigureAwait(false);
        }

        // Skips the trailers. They end with an empty line, or with the stream.
        while ((!stream.Received.IsEmpty || await stream.ReceiveAsync().ConfigureAwait(false)) && await stream.ReadLineAsync().ConfigureAwait(false) != "")
        {
        }
    }

    private async ValueTask ReadCountedAsync(ConnectionStream stream, Stream output)
    {
        if (!int.TryParse(GetHeader("content-length"), NumberStyles.Integer, CultureInfo.InvariantCulture, out var length))
        {
            await ReadPieceAsync(stream, output, long.MaxValue).ConfigureAwait(false);
            return;
        }
        contentLength = length;
        await ReadPieceAsync(stream, output, length).ConfigureAwait(false);
        if (length > 0 && receivedBytes != length)
            throw new HTTPException("Response length does not match content length");
    }

    /// <summary>Reads that many bytes of the body, or fewer when the stream ends.</summary>
    private async ValueTask ReadPieceAsync(ConnectionStream stream, Stream output, long length)
    {
        while (length > 0)
        {
            if (stream.Received.IsEmpty && !await stream.ReceiveAsync().ConfigureAwait(false))
                return;
            CheckCanceled();
            var count = (int)Math.Min(length, stream.Received.Length);
            if (output is MemoryStream && output.Length + count > LongestBody)
                throw TooLong();
            output.Write(stream.Received[..count]);
            stream.Consume(count);
            receivedBytes += count;
            length -= count;
        }
    }

    private void CheckCanceled()
    {
        if (canceled)
            throw new HTTPException("Operation canceled");
    }

    private static HTTPException TooLong() => new($"The reply has more than {LongestBody >> 20} MB.");

    private static byte[] Inflate(MemoryStream body)
    {
        body.Position = 0;
        using var inflated = new MemoryStream();
        using var gzip = new GZipStream(body, CompressionMode.Decompress);
        var piece = new byte[1 << 16];
        while (gzip.Read(piece) is > 0 and var count)
        {
            if (inflated.Length + count > LongestBody)
                throw TooLong();
            inflated.Write(piece, 0, count);
        }
        return inflated.ToArray();
    }

    private byte[]? Unpack(MemoryStream body)
    {
        switch (GetHeader("content-encoding"))
        {
            case "gzip":
                return Inflate(body);
            case "lz4":
                return Lz4Block.Decompress(body.GetBuffer().AsSpan(0, (int)body.Length));
            default:
                return body.ToArray();
        }
    }
}
