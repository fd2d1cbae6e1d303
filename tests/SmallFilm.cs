using SkiaSharp;

namespace Zvk.Tests;

/// <summary>
/// An animated WebP file of 64 by 32 pixels, eight columns wide. Each picture paints one column anew and leaves the others as they were, so
/// one that is shown without those before it is seen to be wrong.
/// </summary>
public static class SmallFilm
{
    public const int Width = 64;
    public const int Height = 32;

    /// <summary>Of each picture, in seconds.</summary>
    public const float Duration = 0.1f;

    public const int Columns = 8;

    public static byte[] Make(int pictures, float duration = Duration)
    {
        var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("RIFF    WEBPVP8X"u8);
        writer.Write(10);
        writer.Write(2); // animated
        WriteSmall(writer, Width - 1);
        WriteSmall(writer, Height - 1);
        writer.Write("ANIM"u8);
        writer.Write(6);
        writer.Write(new byte[6]);
        for (var i = 0; i < pictures; i++)
        {
            var width = i == 0 ? Width : Width / Columns;
            var picture = Encode(width, ColorOf(i));
            writer.Write("ANMF"u8);
            writer.Write(16 + picture.Length);
            WriteSmall(writer, i == 0 ? 0 : i % Columns * width / 2);
            WriteSmall(writer, 0);
            WriteSmall(writer, width - 1);
            WriteSmall(writer, Height - 1);
            WriteSmall(writer, (int)(duration * 1000));
            writer.Write((byte)0);
            writer.Write(picture);
        }
        file.Position = 4;
        writer.Write((int)file.Length - 8);
        return file.ToArray();
    }

    /// <summary>What a column shows in some picture, from 0 on: the colour of the last one that painted it.</summary>
    public static SKColor ColorOf(int picture, int column) =>
        ColorOf(Enumerable.Range(1, picture).LastOrDefault(painted => painted % Columns == column));

    private static SKColor ColorOf(int picture) => new((byte)(picture * 37), (byte)(picture * 101), 200);

    /// <summary>The one part of a picture's file that holds it.</summary>
    private static byte[] Encode(int width, SKColor color)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        bitmap.Erase(color);
        using var pixmap = bitmap.PeekPixels();
        using var data = pixmap.Encode(new SKWebpEncoderOptions(SKWebpEncoderCompression.Lossless, 100));
        return data!.ToArray()[12..];
    }

    private static void WriteSmall(BinaryWriter writer, int value)
    {
        writer.Write((ushort)value);
        writer.Write((byte)(value >> 16));
    }
}
