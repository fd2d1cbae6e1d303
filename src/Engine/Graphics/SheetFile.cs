using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>A picture on a page. Several frames may show the same.</summary>
/// <param name="Numbers">A byte a pixel, the lowest row first.</param>
public sealed record SheetImage(int Page, int X, int Y, int Width, int Height, byte[] Numbers);

/// <param name="PivotX">In pixels from the picture's left edge; it may lie outside.</param>
/// <param name="PivotY">From its lower one.</param>
public readonly record struct SheetFrame(string Name, int Image, int PivotX, int PivotY);

/// <summary>
/// Sheets as they lie in bundles. Their pixels are packed as tight as they get: a third less than bundles do it themselves, and no slower
/// to read.
/// </summary>
public static class SheetFile
{
    /// <summary>A number is a byte.</summary>
    private const int Colors = 256;

    /// <summary>Drawings pack to a tenth; whatever claims to become more than this is damaged.</summary>
    private const long LargestGrowth = 255;
    private const int AlwaysAllowed = 16 * 1024 * 1024;
    private const int Quality = 9;
    private const int WindowBits = 22;

    /// <param name="palette">256 wide; the lowest row is the first look.</param>
    public static byte[] Write(Picture palette, IReadOnlyList<(int Width, int Height)> pages, IReadOnlyList<SheetImage> images, IReadOnlyList<SheetFrame> frames)
    {
        var writer = new ByteWriter();
        writer.UInt16(palette.Height);
        writer.UInt16(pages.Count);
        writer.UInt16(images.Count);
        writer.UInt16(frames.Count);
        foreach (var (width, height) in pages)
        {
            writer.UInt16(width);
            writer.UInt16(height);
        }
        foreach (var image in images)
        {
            foreach (var number in (ReadOnlySpan<int>)[image.Page, image.X, image.Y, image.Width, image.Height])
                writer.UInt16(number);
        }
        foreach (var frame in frames)
        {
            writer.String(frame.Name);
            writer.UInt16(frame.Image);
            writer.Int32(frame.PivotX);
            writer.Int32(frame.PivotY);
        }
        writer.Bytes(MemoryMarshal.AsBytes(palette.Pixels.AsSpan()));
        var all = new ByteWriter();
        foreach (var image in images)
            all.Bytes(image.Numbers);
        var numbers = all.ToArray();
        var packed = new byte[BrotliEncoder.GetMaxCompressedLength(numbers.Length)];
        BrotliEncoder.TryCompress(numbers, packed, out var length, Quality, WindowBits);
        writer.Bytes(packed.AsSpan(0, length));
        return writer.ToArray();
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        int looks = reader.UInt16(), pageCount = reader.UInt16(), imageCount = reader.UInt16(), frameCount = reader.UInt16();
        var pages = new (int Width, int Height)[reader.Count((uint)pageCount, 4)];
        foreach (ref var page in pages.AsSpan())
            page = (reader.UInt16(), reader.UInt16());
        var places = new (int Page, int X, int Y, int Width, int Height)[reader.Count((uint)imageCount, 10)];
        foreach (ref var place in places.AsSpan())
            place = (reader.UInt16(), reader.UInt16(), reader.UInt16(), reader.UInt16(), reader.UInt16());
        var frames = new SheetFrame[reader.Count((uint)frameCount, 12)];
        foreach (ref var frame in frames.AsSpan())
            frame = new(reader.String(), reader.UInt16(), (int)reader.UInt32(), (int)reader.UInt32());
        var palette = MemoryMarshal.Cast<byte, Color32>(reader.Take((uint)(looks * Colors * 4))).ToArray();
        var total = places.Sum(static place => (long)place.Width * place.Height);
        if (reader.Failed || palette.Length == 0 || !Array.TrueForAll(pages, IsPage) || !Array.TrueForAll(places, IsOnPage)
            || !Array.TrueForAll(frames, frame => frame.Image < places.Length) || total > Math.Max(reader.Left * LargestGrowth, AlwaysAllowed))
            return null;

        var numbers = file.Reserve((int)total);
        if (!BrotliDecoder.TryDecompress(file.Payload.Span[^reader.Left..], numbers.Span, out var length) || length != total)
            return null;
        var parts = Array.ConvertAll(pages, static _ => new List<SheetPage.Part>());
        var from = 0;
        foreach (var (page, x, y, width, height) in places)
        {
            parts[page].Add(new(x, y, width, height, numbers.Slice(from, width * height)));
            from += width * height;
        }
        SheetPage[]? textures = null;
        return () =>
        {
            textures ??= [.. pages.Select((page, i) => new SheetPage(page.Width, page.Height, $"{file.AssetName} {i}", parts[i]))];
            if (!Array.TrueForAll(textures, static page => page.FillSlice()))
                return null;
            return new Sheet(file.AssetName, MakePalette(palette, looks), frames.Select(frame => MakeFrame(frame, places[frame.Image], textures)));
        };

        static bool IsPage((int Width, int Height) page) => page.Width is > 0 and <= Picture.LargestSide && page.Height is > 0 and <= Picture.LargestSide;
        bool IsOnPage((int Page, int X, int Y, int Width, int Height) place) =>
            place.Page < pages.Length && place.Width > 0 && place.Height > 0 && place.X + place.Width <= pages[place.Page].Width && place.Y + place.Height <= pages[place.Page].Height;
    }

    private static Texture MakePalette(Color32[] colors, int looks)
    {
        var palette = new Texture(Colors, looks, "Palette") { Filter = TextureFilter.Nearest };
        colors.CopyTo(palette.Picture!.Pixels, 0);
        return palette;
    }

    private static Sprite MakeFrame(SheetFrame frame, (int Page, int X, int Y, int Width, int Height) place, SheetPage[] pages) =>
        new(pages[place.Page], new(place.X, place.Y, place.Width, place.Height), new Vector2(frame.PivotX, frame.PivotY) / new Vector2(place.Width, place.Height), frame.Name);
}
