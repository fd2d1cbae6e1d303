/*
 * Converts between bytes and a single WebSocket frame. Reading goes strictly in wire order, as the
 * first two bytes tell how many length and mask bytes come before the payload. Fragments are not
 * joined here: kind and final flag are handed on as they came.
 */
using System.Buffers.Binary;
using System.IO.Pipelines;

namespace Zvk.Server;

/// <summary>
/// One WebSocket frame. The game's clients send them unmasked, other clients masked: both can be read. The server never masks its own.
/// </summary>
internal readonly record struct Frame(int Kind, byte[] Payload, bool Final = true)
{
    public const int Continuation = 0;
    public const int Binary = 2;
    /// <summary>
    /// Kinds from here on have bit 0x08 set, by which Read holds them to 125 bytes.
    /// </summary>
    public const int Close = 8;
    public const int Ping = 9;
    public const int Pong = 10;

    public static async Task<Frame> Read(PipeReader reader, CancellationToken stop)
    {
        var head = await HttpRequest.ReadExactly(reader, 2, stop);
        // Bytes 7E 01 00 give 256. The eight-byte form is read as signed, so a set top bit turns
        // negative and is refused below.
        var length = (head[1] & 0x7f) switch
        {
            126 => BinaryPrimitives.ReadUInt16BigEndian(await HttpRequest.ReadExactly(reader, 2, stop)),
            127 => BinaryPrimitives.ReadInt64BigEndian(await HttpRequest.ReadExactly(reader, 8, stop)),
            var small => small,
        };
        // Pings and their like are short, since each is answered with the same bytes.
        if (length < 0 || length > ((head[0] & 0x08) == 0 ? HttpRequest.Longest : 125))
            throw new InvalidDataException($"A frame of {length} bytes.");
        var masked = (head[1] & 0x80) != 0;
        // Empty for an unmasked frame, so it must not be indexed then.
        var mask = await HttpRequest.ReadExactly(reader, masked ? 4 : 0, stop);
        var payload = await HttpRequest.ReadExactly(reader, (int)length, stop);
        if (masked)
        {
            for (var i = 0; i < payload.Length; i++)
                payload[i] ^= mask[i % 4];
        }
        // 0x82 gives Binary and final; the three bits between are dropped.
        return new Frame(head[0] & 0x0f, payload, (head[0] & 0x80) != 0);
    }

    public byte[] ToBytes()
    {
        // 125 bytes need no extra length bytes, 126 need two, 65536 need eight.
        var extra = Payload.Length < 126 ? 0 : Payload.Length <= ushort.MaxValue ? 2 : 8;
        var bytes = new byte[2 + extra + Payload.Length];
        bytes[0] = (byte)(Kind | (Final ? 0x80 : 0));
        bytes[1] = (byte)(extra == 0 ? Payload.Length : extra == 2 ? 126 : 127);
        if (extra == 2)
            BinaryPrimitives.WriteUInt16BigEndian(bytes.AsSpan(2), (ushort)Payload.Length);
        else if (extra == 8)
            BinaryPrimitives.WriteInt64BigEndian(bytes.AsSpan(2), Payload.Length);
        Payload.CopyTo(bytes, 2 + extra);
        return bytes;
    }
}
