using System.Diagnostics;
using System.Runtime.InteropServices;
using SkiaSharp;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Text;

/// <summary>Where a glyph is on the page, and where its picture is drawn relative to the pen, y up. All in pixels.</summary>
public readonly record struct GlyphSpot(short X, short Y, short Width, short Height, short Left, short Top)
{
    public bool IsEmpty => Width == 0;
}

/// <summary>
/// The atlas of glyphs from which all text on the screen is drawn. When it is full, it is cleared and filled again. <see cref="Revision"/>
/// changes then, and the vertices of every text must be made again.
/// </summary>
public static unsafe class GlyphPage
{
    /// <summary>The largest font size in pixels. A few larger glyphs would fill the page: whoever needs them enlarges these.</summary>
    public const float LargestGlyph = 256;

    private const int Width = 2048;
    private const int Height = 4096;

    // Empty pixels between glyphs, so that smooth sampling of one never reaches the next.
    private const int Gap = 1;

    private const int SolidSize = 4;

    // How long a frame may draw glyphs in advance: one takes about 0.06 ms.
    private static readonly TimeSpan _timePerFrame = TimeSpan.FromMilliseconds(2);

    private static readonly Dictionary<ulong, GlyphSpot> _spots = [];
    private static readonly Dictionary<ulong, SKFont> _pens = [];
    private static readonly Shelves _shelves = new(Width);
    private static readonly SKPaint _paint = new() { Color = SKColors.White, IsAntialias = true };
    private static readonly Queue<(Font Font, int Code, float Pixels, FontStyle Style)> _requests = new();
    private static readonly byte* _pixels = (byte*)NativeMemory.AllocZeroed(Width * Height);
    private static readonly SKSurface _surface = SKSurface.Create(new SKImageInfo(Width, Height, SKColorType.Alpha8, SKAlphaType.Premul), (nint)_pixels, Width);
    private static readonly GlyphTexture _texture = new(Width, Height, _pixels);
    private static int _dirtyFrom = int.MaxValue;
    private static int _dirtyTo;
    private static bool _isTextMade;

    static GlyphPage() => PlaceSolid();

    public static Texture Texture => _texture;

    /// <summary>The texture position of an opaque spot, for lines under and through text.</summary>
    public static Rect SolidUv => new(SolidSize / 2f / Width, SolidSize / 2f / Height, 0, 0);

    /// <summary>Changes whenever glyphs have moved on the page.</summary>
    public static int Revision { get; private set; } = 1;

    /// <summary>
    /// The glyph of a character. If it isn't on the page yet, it is drawn now. Font sizes are rounded to quarters of a pixel, so that scaled
    /// text is sharp.
    /// </summary>
    public static GlyphSpot Find(Font font, int code, float pixels, FontStyle style)
    {
        var glyph = font.Find(code);
        if (glyph.Id == FontGlyph.Nothing)
            return default;
        _isTextMade = true;
        var quarters = Math.Clamp((int)MathF.Round(pixels * 4), 4, (int)(4 * LargestGlyph));
        var pen = (ulong)glyph.Face.Id << 32 | (uint)quarters << 2 | (uint)style;
        var key = pen << 16 | (ushort)glyph.Id;
        if (!_spots.TryGetValue(key, out var spot))
            _spots[key] = spot = Draw(glyph, PenOf(pen, glyph.Face, quarters / 4f, style));
        return spot;
    }

    /// <summary>A glyph's rectangle in the coordinates of <see cref="Texture"/>, from its lower left corner.</summary>
    public static Rect UvOf(GlyphSpot spot) =>
        new((float)spot.X / Width, (float)(spot.Y + spot.Height) / Height, (float)spot.Width / Width, -(float)spot.Height / Height);

    /// <summary>
    /// Draws glyphs that were requested in advance, as many as the frame has time for. Must be called before the frame's texts get their
    /// vertices, since it may move glyphs.
    /// </summary>
    public static void DrawAhead()
    {
        var (start, isTextMade) = (Stopwatch.GetTimestamp(), _isTextMade);
        while (_requests.Count > 0 && Stopwatch.GetElapsedTime(start) < _timePerFrame)
        {
            var (font, code, pixels, style) = _requests.Dequeue();
            if (!font.IsDestroyed)
                Find(font, code, pixels, style);
        }
        _isTextMade = isTextMade;
    }

    /// <summary>
    /// Uploads new glyphs to the graphics card. Those drawn in advance wait until a text gets its vertices: the card may have to finish its
    /// last picture before it accepts them.
    /// </summary>
    public static void Apply()
    {
        if (!_isTextMade)
            return;
        _isTextMade = false;
        if (_dirtyTo > _dirtyFrom)
            _texture.Apply(_dirtyFrom, _dirtyTo);
        (_dirtyFrom, _dirtyTo) = (int.MaxValue, 0);
    }

    /// <summary>Drops the requests for glyphs of destroyed fonts: in a program that never draws, they would pile up.</summary>
    internal static void DropRequestsOfDestroyedFonts()
    {
        for (var count = _requests.Count; count > 0; count--)
        {
            if (_requests.Dequeue() is { Font.IsDestroyed: false } request)
                _requests.Enqueue(request);
        }
    }

    internal static void Request(Font font, int code, float pixels, FontStyle style) => _requests.Enqueue((font, code, pixels, style));

    private static SKFont PenOf(ulong key, FontFace face, float pixels, FontStyle style)
    {
        ref var pen = ref CollectionsMarshal.GetValueRefOrAddDefault(_pens, key, out _);
        return pen ??= face.Pen(pixels, style);
    }

    private static GlyphSpot Draw(FontGlyph glyph, SKFont pen)
    {
        ReadOnlySpan<ushort> glyphs = [(ushort)glyph.Id];
        Span<SKRect> bounds = stackalloc SKRect[1];
        pen.GetGlyphWidths(glyphs, default, bounds);
        if (bounds[0].IsEmpty)
            return default;
        var left = (int)MathF.Floor(bounds[0].Left) - Gap;
        var top = (int)MathF.Floor(bounds[0].Top) - Gap;
        var width = (int)MathF.Ceiling(bounds[0].Right) + Gap - left;
        var height = (int)MathF.Ceiling(bounds[0].Bottom) + Gap - top;

        var (x, y) = Place(width, height);
        using var run = new SKTextBlobBuilder();
        run.AddRun(glyphs, pen, new SKPoint(x - left, y - top));
        using var blob = run.Build();
        _surface.Canvas.DrawText(blob, 0, 0, _paint);
        _dirtyFrom = Math.Min(_dirtyFrom, y);
        _dirtyTo = Math.Max(_dirtyTo, y + height);
        return new((short)x, (short)y, (short)width, (short)height, (short)left, (short)-top);
    }

    private static (int X, int Y) Place(int width, int height)
    {
        if (!_shelves.TryPlace(width, height, Height, out var x, out var y))
        {
            ClearPage();
            _shelves.TryPlace(width, height, Height, out x, out y);
        }
        return (x, y);
    }

    private static void ClearPage()
    {
        Log.Info("The glyph page is full: it is cleared, and all texts are drawn again");
        _spots.Clear();
        _shelves.Clear();
        new Span<byte>(_pixels, Width * Height).Clear();
        PlaceSolid();
        Revision++;
        (_dirtyFrom, _dirtyTo) = (0, Height);
    }

    private static void PlaceSolid()
    {
        _shelves.TryPlace(SolidSize + Gap, SolidSize + Gap, Height, out _, out _);
        for (var row = 0; row < SolidSize; row++)
            new Span<byte>(_pixels + row * Width, SolidSize).Fill(255);
    }
}
