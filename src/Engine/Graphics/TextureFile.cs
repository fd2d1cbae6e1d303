using System.Runtime.InteropServices;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>Reads and writes textures in bundles, as pixels that only need to be uploaded.</summary>
public static class TextureFile
{
    private enum Format : byte
    {
        /// <summary>Four bytes per pixel, the lowest row first.</summary>
        Rgba = 0,

        /// <summary>The same, with mipmaps, which are calculated while the texture is loaded.</summary>
        RgbaWithSmallerCopies = 1,
    }

    public static byte[] Write(Picture picture, TextureFilter filter = TextureFilter.Smooth, TextureWrap wrap = TextureWrap.Clamp, bool smallerCopies = false)
    {
        var writer = new ByteWriter();
        writer.Byte((byte)(smallerCopies ? Format.RgbaWithSmallerCopies : Format.Rgba));
        writer.Byte((byte)filter);
        writer.Byte((byte)wrap);
        writer.UInt16(picture.Width);
        writer.UInt16(picture.Height);
        writer.Bytes(MemoryMarshal.AsBytes(picture.Pixels.AsSpan()));
        return writer.ToArray();
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        var format = (Format)reader.Byte();
        var filter = (TextureFilter)reader.Byte();
        var wrap = (TextureWrap)reader.Byte();
        int width = reader.UInt16(), height = reader.UInt16();
        if (format > Format.RgbaWithSmallerCopies || width is 0 or > Picture.LargestSide || height is 0 or > Picture.LargestSide || reader.Left != width * height * 4)
            return null;

        var hasMipmaps = format == Format.RgbaWithSmallerCopies;
        ReadOnlyMemory<byte>[] levels = [file.Payload[^reader.Left..], .. hasMipmaps ? MakeMipmaps(file.Payload[^reader.Left..], width, height) : []];
        Texture? texture = null;
        return () =>
        {
            texture ??= new Texture(width, height, hasMipmaps) { Name = file.AssetName, Filter = filter, Wrap = wrap };
            return texture.Fill(levels) ? texture : null;
        };
    }

    /// <summary>
    /// Calculates the mipmaps, in half, quarter … size down to one pixel. Done here on a worker thread, since the graphics card would hold up
    /// a frame.
    /// </summary>
    private static IEnumerable<ReadOnlyMemory<byte>> MakeMipmaps(ReadOnlyMemory<byte> pixels, int width, int height)
    {
        while (width > 1 || height > 1)
        {
            pixels = Shrink(MemoryMarshal.Cast<byte, uint>(pixels.Span), width, height);
            (width, height) = (Math.Max(1, width / 2), Math.Max(1, height / 2));
            yield return pixels;
        }
    }

    /// <summary>Halves width and height: each new pixel is the mean of four old ones.</summary>
    private static byte[] Shrink(ReadOnlySpan<uint> pixels, int width, int height)
    {
        var bytes = GC.AllocateUninitializedArray<byte>(Math.Max(1, width / 2) * Math.Max(1, height / 2) * sizeof(uint));
        var shrunk = MemoryMarshal.Cast<byte, uint>(bytes.AsSpan());
        var (right, up) = (width > 1 ? 1 : 0, height > 1 ? width : 0);
        for (var (y, to) = (0, 0); to < shrunk.Length; y += 2)
        {
            for (var from = y * width; from + right < (y + 1) * width; from += 2)
                shrunk[to++] = Mean(pixels[from], pixels[from + right], pixels[from + up], pixels[from + up + right]);
        }
        return bytes;
    }

    /// <summary>Calculates the mean of four pixels, two colour channels at a time.</summary>
    private static uint Mean(uint a, uint b, uint c, uint d)
    {
        const uint Channels = 0x00FF00FF, Half = 0x00020002;
        var even = (a & Channels) + (b & Channels) + (c & Channels) + (d & Channels) + Half;
        var odd = (a >> 8 & Channels) + (b >> 8 & Channels) + (c >> 8 & Channels) + (d >> 8 & Channels) + Half;
        return even >> 2 & Channels | (odd >> 2 & Channels) << 8;
    }
}
