using System.Runtime.InteropServices;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>Textures as they lie in bundles: pixels that need no more work than their upload.</summary>
public static class TextureFile
{
    private enum Format : byte
    {
        /// <summary>Four bytes a pixel, the lowest row first.</summary>
        Rgba = 0,

        /// <summary>The same, to be kept in smaller copies too.</summary>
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

        var pixels = file.Payload[^reader.Left..];
        Texture? texture = null;
        return () =>
        {
            texture ??= new Texture(width, height, format == Format.RgbaWithSmallerCopies) { Name = file.AssetName, Filter = filter, Wrap = wrap };
            if (!texture.Fill(MemoryMarshal.Cast<byte, Color32>(pixels.Span)))
                return null;
            file.Release();
            return texture;
        };
    }
}
