namespace Zvk.Engine.Assets;

/// <summary>
/// A texture as it lies in a bundle: sRGB pixels with premultiplied alpha, four bytes each, top row first, ready for the upload.
/// </summary>
public sealed record Picture(int Width, int Height, bool Smooth, bool Repeats, ReadOnlyMemory<byte> Pixels)
{
    public const int LargestSide = 8192;
    private const int HeaderLength = 8;

    private enum Format : byte
    {
        Rgba = 0,
    }

    /// <summary>Null for damaged data. The pixels stay where they lie in <paramref name="payload"/>.</summary>
    public static Picture? Read(ReadOnlyMemory<byte> payload)
    {
        var reader = new ByteReader(payload.Span);
        var format = (Format)reader.Byte();
        var smooth = reader.Byte() != 0;
        var repeats = reader.Byte() != 0;
        reader.Byte();
        int width = reader.UInt16(), height = reader.UInt16();
        return format == Format.Rgba && width is > 0 and <= LargestSide && height is > 0 and <= LargestSide && reader.Left == width * height * 4
            ? new(width, height, smooth, repeats, payload[HeaderLength..])
            : null;
    }

    public byte[] Write()
    {
        var writer = new ByteWriter();
        writer.Byte((byte)Format.Rgba);
        writer.Byte(Smooth ? (byte)1 : (byte)0);
        writer.Byte(Repeats ? (byte)1 : (byte)0);
        writer.Byte(0);
        writer.UInt16(Width);
        writer.UInt16(Height);
        writer.Bytes(Pixels.Span);
        return writer.ToArray();
    }
}
