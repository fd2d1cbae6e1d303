using Zvk.Client.Core.Logging;
using Zvk.Engine.Graphics;

namespace Zvk.Client.Content;

/// <summary>Reads the first image of a GIF file.</summary>
public static class GifDecoder
{
    private const string Tag = "Internal";

    private const byte Extension = 0x21;
    private const byte GraphicControl = 0xF9;
    private const byte ImageDescriptor = 0x2C;
    private const byte Trailer = 0x3B;

    private const int ScreenFlags = 10;
    private const int ScreenEnd = 13;

    /// <summary>
    /// The first image: its place in the whole picture, from the upper left corner, and the colour around it. For its colour table: where
    /// in the file the flags lie, and where the table ends.
    /// </summary>
    private sealed record Image(int Left, int Top, int Width, int Height, Color32 Background, int TableFlags, int TableEnd);

    /// <summary>The first image, on the background colour of the file. Null when the file isn't a GIF, or is damaged.</summary>
    public static Texture? DecodeFirst(byte[] bytes)
    {
        try
        {
            if (!bytes.AsSpan().StartsWith("GIF8"u8))
            {
                GameDebug.Log(Tag, "GIF file data set error.");
                return null;
            }
            if (ReadFirst(bytes) is not { } image)
            {
                GameDebug.Log(Tag, "GIF file no frames.");
                return null;
            }
            if (Picture.Decode(FillTable(bytes, image)) is not { } picture)
                return null;
            FillAround(image, picture);
            return new(picture);
        }
        catch (Exception error) when (error is IndexOutOfRangeException or ArgumentOutOfRangeException)
        {
            GameDebug.Log(Tag, $"GIF decode failed: {error.Message}");
            return null;
        }
    }

    /// <summary>Puts the background colour around the image, which the decoder leaves transparent.</summary>
    private static void FillAround(Image image, Picture picture)
    {
        for (var y = 0; y < picture.Height; y++)
        {
            // Row 0 of a picture is the lowest.
            var row = picture.Pixels.AsSpan((picture.Height - 1 - y) * picture.Width, picture.Width);
            var isBeside = y < image.Top || y >= image.Top + image.Height;
            row[..(isBeside ? row.Length : Math.Min(image.Left, row.Length))].Fill(image.Background);
            row[Math.Min(image.Left + image.Width, row.Length)..].Fill(image.Background);
        }
    }

    /// <summary>The same file with a colour table of full size: pixels whose colour is missing get the background colour.</summary>
    private static byte[] FillTable(byte[] file, Image image)
    {
        var (flags, end, color) = (image.TableFlags, image.TableEnd, image.Background);
        if ((file[flags] & 0x80) == 0)
            return file;
        var missing = Enumerable.Repeat<byte[]>([color.R, color.G, color.B], 256 - (2 << (file[flags] & 7)));
        byte[] filled = [.. file[..end], .. missing.SelectMany(static bytes => bytes), .. file[end..]];
        filled[flags] |= 7;
        return filled;
    }

    private static Image? ReadFirst(byte[] file)
    {
        var (screenTable, screenEnd) = ReadTable(file, file[ScreenFlags], ScreenEnd);
        var next = screenEnd;
        int? transparent = null;
        while (file[next] != Trailer)
        {
            if (file[next] == ImageDescriptor)
            {
                var (ownTable, ownEnd) = ReadTable(file, file[next + 9], next + 10);
                var (table, flags, end) = ownTable.Length > 0 ? (ownTable, next + 9, ownEnd) : (screenTable, ScreenFlags, screenEnd);
                return new(Number(file, next + 1), Number(file, next + 3), Number(file, next + 5), Number(file, next + 7), Background(file, table, transparent), flags, end);
            }
            if (file[next] != Extension)
                return null;
            if (file[next + 1] == GraphicControl && (file[next + 3] & 1) != 0)
                transparent = file[next + 6];
            for (next += 2; file[next] != 0; next += file[next] + 1)
            {
            }
            next++;
        }
        return null;
    }

    /// <summary>The colour table that begins there, empty if the flags say that there is none, and where it ends.</summary>
    private static (byte[] Table, int End) ReadTable(byte[] file, byte flags, int start)
    {
        var length = (flags & 0x80) == 0 ? 0 : 3 * (2 << (flags & 7));
        return (file[start..(start + length)], start + length);
    }

    private static Color32 Background(byte[] file, byte[] table, int? transparent)
    {
        var index = file[11];
        if (index == transparent)
            return default;
        var offset = index * 3;
        return offset < table.Length ? new(table[offset], table[offset + 1], table[offset + 2]) : new(0, 0, 0);
    }

    private static int Number(byte[] file, int offset) => file[offset] | file[offset + 1] << 8;
}
