using SkiaSharp;

namespace Zvk.Tests;

/// <summary>
/// Makes animated WebP files of 64 by 32 pixels with eight columns. Each picture changes only one column, so a picture that is shown
/// without those before it looks wrong.
/// </summary>
public static class SmallFilm
{
    public const int Width = 64;
    public const int Height = 32;

    /// <summary>Seconds that each picture is shown.</summary>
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

    /// <summary>The colour that a column has in a picture, counted from 0: that of the last picture that painted the column.</summary>
    public static SKColor ColorOf(int picture, int column) =>
        ColorOf(Enumerable.Range(1, picture).LastOrDefault(painted => painted % Columns == column));

    private static SKColor ColorOf(int picture) => new((byte)(picture * 37), (byte)(picture * 101), 200);

    /// <summary>A WebP picture without the header of its file.</summary>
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
