using System.IO.Compression;
using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>A picture on a page. Several frames may show the same one.</summary>
/// <param name="Numbers">The colour number of each pixel, the lowest row first.</param>
public sealed record SheetImage(int Page, int X, int Y, int Width, int Height, byte[] Numbers);

/// <param name="PivotX">In pixels from the picture's left edge; it may lie outside.</param>
/// <param name="PivotY">In pixels from the picture's lower edge.</param>
public readonly record struct SheetFrame(string Name, int Image, int PivotX, int PivotY);

/// <summary>
/// Reads and writes sheets in bundles. The pixels are compressed here: they get a third smaller than with the bundle's own compression, and
/// are as fast to read.
/// </summary>
public static class SheetFile
{
    /// <summary>How many colours a palette has: one for each value of a byte.</summary>
    private const int Colors = 256;

    /// <summary>
    /// Drawings are compressed to about a tenth. A file that claims to expand by more than this factor is damaged, unless the result is
    /// small.
    /// </summary>
    private const long LargestGrowth = 255;
    private const int SmallResult = 16 * 1024 * 1024;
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
        var compressed = new byte[BrotliEncoder.GetMaxCompressedLength(numbers.Length)];
        BrotliEncoder.TryCompress(numbers, compressed, out var length, Quality, WindowBits);
        writer.Bytes(compressed.AsSpan(0, length));
        return writer.ToArray();
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        int looks = reader.UInt16(), pageCount = reader.UInt16(), imageCount = reader.UInt16(), frameCount = reader.UInt16();
        var pages = new (int Width, int Height)[reader.Count((uint)pageCount, 4)];
        foreach (ref var page in pages.AsSpan())
            page = (reader.UInt16(), reader.UInt16());
        var areas = new (int Page, int X, int Y, int Width, int Height)[reader.Count((uint)imageCount, 10)];
        foreach (ref var area in areas.AsSpan())
            area = (reader.UInt16(), reader.UInt16(), reader.UInt16(), reader.UInt16(), reader.UInt16());
        var frames = new SheetFrame[reader.Count((uint)frameCount, 12)];
        foreach (ref var frame in frames.AsSpan())
            frame = new(reader.String(), reader.UInt16(), (int)reader.UInt32(), (int)reader.UInt32());
        var palette = MemoryMarshal.Cast<byte, Color32>(reader.Take((uint)(looks * Colors * 4))).ToArray();
        var total = areas.Sum(static area => (long)area.Width * area.Height);
        if (reader.Failed || palette.Length == 0 || !Array.TrueForAll(pages, IsPage) || !Array.TrueForAll(areas, IsOnPage)
            || !Array.TrueForAll(frames, frame => frame.Image < areas.Length) || total > Math.Max(reader.Left * LargestGrowth, SmallResult))
            return null;

        var numbers = file.Reserve((int)total);
        if (!BrotliDecoder.TryDecompress(file.Payload.Span[^reader.Left..], numbers.Span, out var length) || length != total)
            return null;
        var parts = Array.ConvertAll(pages, static _ => new List<SheetPage.Part>());
        var from = 0;
        foreach (var (page, x, y, width, height) in areas)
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
            return new Sheet(file.AssetName, MakePalette(palette, looks), frames.Select(frame => MakeFrame(frame, areas[frame.Image], textures)));
        };

        static bool IsPage((int Width, int Height) page) => page.Width is > 0 and <= Picture.LargestSide && page.Height is > 0 and <= Picture.LargestSide;
        bool IsOnPage((int Page, int X, int Y, int Width, int Height) area) =>
            area.Page < pages.Length && area.Width > 0 && area.Height > 0 && area.X + area.Width <= pages[area.Page].Width && area.Y + area.Height <= pages[area.Page].Height;
    }

    private static Texture MakePalette(Color32[] colors, int looks)
    {
        var palette = new Texture(Colors, looks, "Palette") { Filter = TextureFilter.Nearest };
        colors.CopyTo(palette.Picture!.Pixels, 0);
        return palette;
    }

    private static Sprite MakeFrame(SheetFrame frame, (int Page, int X, int Y, int Width, int Height) area, SheetPage[] pages) =>
        new(pages[area.Page], new(area.X, area.Y, area.Width, area.Height), new Vector2(frame.PivotX, frame.PivotY) / new Vector2(area.Width, area.Height), frame.Name);
}
