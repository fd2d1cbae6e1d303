using System.Buffers.Binary;
using K4os.Compression.LZ4;

namespace Zvk.Server;

/// <summary>Packed bodies and payloads: the unpacked size as four bytes, lowest first, then one plain LZ4 block.</summary>
internal static class Lz4
{
    public static byte[] Pack(ReadOnlySpan<byte> bytes)
    {
        var packed = new byte[4 + LZ4Codec.MaximumOutputSize(bytes.Length)];
        BinaryPrimitives.WriteInt32LittleEndian(packed, bytes.Length);
        return packed[..(4 + LZ4Codec.Encode(bytes, packed.AsSpan(4)))];
    }

    /// <summary>Throws when the size is too large or the block does not fill it.</summary>
    public static byte[] Unpack(ReadOnlySpan<byte> packed)
    {
        if (packed.Length < 4 || BinaryPrimitives.ReadUInt32LittleEndian(packed) is var size && size > HttpRequest.Longest)
            throw new InvalidDataException("A packed body that is too long.");
        var bytes = new byte[size];
        if (LZ4Codec.Decode(packed[4..], bytes) != bytes.Length)
            throw new InvalidDataException("A packed body that does not unpack.");
        return bytes;
    }
}
