using System.Buffers.Binary;
using Zvk.Client.Net.Http;

namespace Zvk.Client.Net.Socket;

/// <summary>One RFC 6455 frame. The client sends its own ones whole and unmasked, as the servers expect them.</summary>
public readonly record struct WebSocketFrame(int Opcode, bool Final, byte[] Payload)
{
    public const int Continuation = 0;
    public const int Text = 1;
    public const int Binary = 2;
    public const int Close = 8;
    public const int Ping = 9;
    public const int Pong = 10;

    private const int FinalBit = 0x80;
    private const int MaskBit = 0x80;
    private const int Length16 = 126;
    private const int Length64 = 127;

    public byte[] ToBytes()
    {
        var header = Payload.Length switch
        {
            < Length16 => 2,
            <= ushort.MaxValue => 4,
            _ => 10,
        };
        var bytes = new byte[header + Payload.Length];
        bytes[0] = (byte)(Opcode | (Final ? FinalBit : 0));
        switch (header)
        {
            case 2:
                bytes[1] = (byte)Payload.Length;
                break;
            case 4:
                bytes[1] = Length16;
                BinaryPrimitives.WriteUInt16BigEndian(bytes.AsSpan(2), (ushort)Payload.Length);
                break;
            default:
                bytes[1] = Length64;
                BinaryPrimitives.WriteInt64BigEndian(bytes.AsSpan(2), Payload.Length);
                break;
        }
        Payload.CopyTo(bytes, header);
        return bytes;
    }

    /// <summary>
    /// Reads the frame at the start of the received bytes, unmasked. Returns its length there, or 0 while it is incomplete.
    /// <paramref name="frame"/> is null for a malformed one, which the caller then skips by that length.
    /// </summary>
    /// <exception cref="InvalidDataException">The frame is too long.</exception>
    public static int Read(ReadOnlySpan<byte> received, out WebSocketFrame? frame)
    {
        frame = null;
        if (received.Length < 2)
            return 0;

        var masked = (received[1] & MaskBit) != 0;
        var shortLength = received[1] & ~MaskBit;
        var maskAt = shortLength switch
        {
            Length16 => 4,
            Length64 => 10,
            _ => 2,
        };
        var payloadAt = maskAt + (masked ? 4 : 0);
        if (received.Length < payloadAt)
            return 0;

        var length = shortLength switch
        {
            Length16 => BinaryPrimitives.ReadUInt16BigEndian(received[2..]),
            Length64 => BinaryPrimitives.ReadUInt64BigEndian(received[2..]),
            _ => (ulong)shortLength,
        };
        if (length > Response.LongestBody)
            throw new InvalidDataException("The server announced a frame that is too long.");
        if (received.Length - payloadAt < (int)length)
            return 0;

        var payload = received.Slice(payloadAt, (int)length).ToArray();
        for (var i = 0; masked && i < payload.Length; i++)
            payload[i] ^= received[maskAt + i % 4];

        var opcode = received[0] & 0x0f;
        var final = (received[0] & FinalBit) != 0;
        var reserved = received[0] & 0x70;
        if (reserved == 0 && (opcode is Continuation or Text or Binary || (opcode is Close or Ping or Pong && final)))
            frame = new WebSocketFrame(opcode, final, payload);
        return payloadAt + payload.Length;
    }
}
