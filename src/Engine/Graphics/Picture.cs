using System.Runtime.InteropServices;
using SkiaSharp;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Pixels in memory, row 0 at the bottom, colours multiplied by their alpha. Any thread may decode and encode one.
/// </summary>
public sealed class Picture
{
    /// <summary>The largest width and height of pictures that are loaded.</summary>
    public const int LargestSide = 8192;

    public Picture(int width, int height)
    {
        Width = width;
        Height = height;
        // Checked, since an overflow could make an array that is too small for what the graphics card writes into it.
        Pixels = new Color32[checked((int)((uint)width * (ulong)(uint)height))];
    }

    public int Width { get; }
    public int Height { get; }
    public Color32[] Pixels { get; }

    public Color32 this[int x, int y]
    {
        get => Pixels[y * Width + x];
        set => Pixels[y * Width + x] = value;
    }

    /// <summary>Reads a PNG, JPG, WebP or GIF file; null when it is none, or larger than any texture may be.</summary>
    public static Picture? Decode(ReadOnlySpan<byte> file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || codec.Info.Width > LargestSide || codec.Info.Height > LargestSide)
            return null;
        // Colours with a profile are converted to sRGB. Without one they are sRGB: the gamma that some programs add to a PNG would darken it.
        var space = file.IndexOf("iCCP"u8) > 0 || file.IndexOf("ICC_PROFILE"u8) > 0 ? SKColorSpace.CreateSrgb() : null;
        var info = new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Premul, space);
        var picture = new Picture(info.Width, info.Height);
        unsafe
        {
            fixed (Color32* pixels = picture.Pixels)
            {
                if (codec.GetPixels(info, (nint)pixels) is not (SKCodecResult.Success or SKCodecResult.IncompleteInput))
                    return null;
            }
        }
        picture.Flip();
        return picture;
    }

    public byte[] EncodePng() => Encode(SKEncodedImageFormat.Png, 100);

    public byte[] EncodeJpg(int quality = 75) => Encode(SKEncodedImageFormat.Jpeg, quality);

    private byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        var upright = new Picture(Width, Height);
        Pixels.CopyTo(upright.Pixels, 0);
        upright.Flip();
        var info = new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var image = SKImage.FromPixelCopy(info, MemoryMarshal.AsBytes(upright.Pixels.AsSpan()));
        using var data = image.Encode(format, quality);
        return data.ToArray();
    }

    /// <summary>Turns the picture upside down, since files begin with the top row.</summary>
    private void Flip()
    {
        for (var y = 0; y < Height / 2; y++)
        {
            var below = Pixels.AsSpan(y * Width, Width);
            var above = Pixels.AsSpan((Height - 1 - y) * Width, Width);
            for (var x = 0; x < Width; x++)
                (below[x], above[x]) = (above[x], below[x]);
        }
    }
}
