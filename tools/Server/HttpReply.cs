using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// An HTTP reply. Clients drop it if its headers aren't exact: the content type has no parameters, the encoding is one word, and a length
/// is always there.
/// </summary>
public sealed record HttpReply(int Status, string ContentType, byte[] Body)
{
    /// <summary>Bodies of this length and more are compressed if the request accepts it.</summary>
    private const int PackedFrom = 100;

    private const int PieceSize = 64 * 1024;

    /// <summary>A file to send in place of the body. It is read piece by piece and never compressed.</summary>
    public string? File { get; init; }

    public string? Location { get; init; }

    /// <summary>The whole reply byte for byte. After it the connection is used for something other than HTTP.</summary>
    private byte[]? Raw { get; init; }

    public static HttpReply Text(string text, string type = "text/plain") => new(200, type, Encoding.UTF8.GetBytes(text));
    public static HttpReply Json(string json, int status = 200) => new(status, "application/json", Encoding.UTF8.GetBytes(json));

    /// <summary>A refusal that the game shows: 507 as a dialog, 509 as a banner.</summary>
    public static HttpReply Refusal(ErrorMessageBox code, int status = 507) =>
        Json(JsonSerializer.Serialize(new { notify = new { code = NameOf(code) } }), status);

    /// <summary>Sends the player back to the sign-in.</summary>
    public static HttpReply Kick(ErrorMessageBox code) => Json(JsonSerializer.Serialize(new { kick = new { code = NameOf(code) } }), 510);

    public static HttpReply Error(int status, string text) => Json(JsonSerializer.Serialize(new { error = new { msg = text } }), status);
    public static HttpReply NotFound(string route) => Error(404, $"Nothing at {route}");

    /// <summary>One record, in the typed envelope or as plain JSON, whatever the request accepts.</summary>
    public static HttpReply Record(HttpRequest request, IMessage record) => AcceptsEnvelope(request)
        ? Envelope(new RestfulResponse
        {
            Type = RestfulResponse.Types.ResponseType.Message,
            Message = new Message { Type = record.Descriptor.FullName, Data = record.ToByteString() },
        })
        : Json(JsonFormatter.Default.Format(record));

    /// <summary>Records of one type. Plain JSON has no place for the paging.</summary>
    public static HttpReply List(HttpRequest request, MessageDescriptor type, IReadOnlyList<IMessage> records, PageInfo? page = null) => AcceptsEnvelope(request)
        ? Envelope(new RestfulResponse
        {
            Type = RestfulResponse.Types.ResponseType.RepeatedMessage,
            RepeatedMessage = new RestfulResponse.Types.RepeatedMessage { Type = type.FullName, Datas = { records.Select(record => record.ToByteString()) } },
            PageInfo = page,
        })
        : Json($"[{string.Join(", ", records.Select(record => JsonFormatter.Default.Format(record)))}]");

    /// <summary>JSON that no message describes.</summary>
    public static HttpReply RawJson(HttpRequest request, string json) => AcceptsEnvelope(request)
        ? Envelope(new RestfulResponse { Type = RestfulResponse.Types.ResponseType.RawJson, RawJson = json })
        : Json(json);

    /// <summary>Turns the connection into a WebSocket.</summary>
    internal static HttpReply Upgrade(HttpRequest request)
    {
        var accept = Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes(request.Header("sec-websocket-key") + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")));
        return new HttpReply(101, "", [])
        {
            Raw = Encoding.ASCII.GetBytes($"HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}\r\n\r\n"),
        };
    }

    private static HttpReply Envelope(RestfulResponse response) => new(200, "application/wireformat", response.ToByteArray());
    private static bool AcceptsEnvelope(HttpRequest request) => request.Header("accept").Contains("application/wireformat");

    /// <summary>The name that the schema gives an error code. The game looks up its text by it.</summary>
    private static string NameOf(ErrorMessageBox code) => ErrorReflection.Descriptor.FindTypeByName<EnumDescriptor>(nameof(ErrorMessageBox)).FindValueByNumber((int)code).Name;

    /// <summary>Writes the reply, spoilt as the faults say. False when the connection has to be closed.</summary>
    internal async Task<bool> Write(Stream stream, HttpRequest request, Dictionary<Fault, (int Number, string Address)> faults, CancellationToken stop)
    {
        if (Raw is not null)
        {
            await stream.WriteAsync(Raw, stop);
            return false;
        }

        var packs = File is null && Body.Length >= PackedFrom && request.Header("accept-encoding").Contains("lz4");
        await using var source = File is null ? new MemoryStream(packs ? Lz4.Pack(Body) : Body) : (Stream)System.IO.File.OpenRead(File);
        var head = new StringBuilder($"HTTP/1.1 {Status} {(System.Net.HttpStatusCode)Status}\r\n");
        if (ContentType != "")
            head.Append($"Content-Type: {ContentType}\r\n");
        if (packs)
            head.Append("Content-Encoding: lz4\r\n");
        if (Location is not null)
            head.Append($"Location: {Location}\r\n");
        head.Append($"Content-Length: {source.Length + faults.GetValueOrDefault(Fault.WrongLength).Number}\r\n\r\n");
        await stream.WriteAsync(Encoding.ASCII.GetBytes(head.ToString()), stop);
        if (request.Method == "HEAD")
            return true;

        var cut = faults.TryGetValue(Fault.Cut, out var fault) || faults.TryGetValue(Fault.Stall, out fault);
        var left = cut ? Math.Min(fault.Number, source.Length) : source.Length;
        var piece = new byte[Math.Min(left, PieceSize)];
        var wrong = faults.ContainsKey(Fault.WrongBytes);
        while (left > 0)
        {
            var count = await source.ReadAsync(piece.AsMemory(0, (int)Math.Min(left, piece.Length)), stop);
            if (count == 0)
                throw new EndOfStreamException($"{File} became shorter while it was sent.");
            if (wrong)
                piece[0] ^= 0xff;
            wrong = false;
            left -= count;
            await stream.WriteAsync(piece.AsMemory(0, count), stop);
        }
        return !cut && !faults.ContainsKey(Fault.WrongLength);
    }
}
