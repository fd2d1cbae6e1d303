using System.Buffers.Binary;
using K4os.Compression.LZ4;

namespace Zvk.Client.Net.Http;

/// <summary>LZ4 blocks as the servers exchange them: the raw size in four little-endian bytes, then the block.</summary>
public static class Lz4Block
{
    private const int HeaderLength = 4;

    /// <summary>No block can expand further. A larger announced size is wrong, and must not cost memory.</summary>
    private const int MaxRatio = 255;

    public static byte[] Compress(ReadOnlySpan<byte> data)
    {
        var packed = new byte[HeaderLength + LZ4Codec.MaximumOutputSize(data.Length)];
        BinaryPrimitives.WriteInt32LittleEndian(packed, data.Length);
        var length = LZ4Codec.Encode(data, packed.AsSpan(HeaderLength), LZ4Level.L03_HC);
        return packed[..(HeaderLength + length)];
    }

    /// <summary>Null for anything that is not a whole block.</summary>
    public static byte[]? Decompress(ReadOnlySpan<byte> packed)
    {
        if (packed.Length <= HeaderLength)
            return null;

        var length = BinaryPrimitives.ReadUInt32LittleEndian(packed);
        var block = packed[HeaderLength..];
        if (length > Math.Min((long)block.Length * MaxRatio, Response.LongestBody))
            return null;

        var data = new byte[length];
        return LZ4Codec.Decode(block, data) == data.Length ? data : null;
    }
}
