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
/// The atlas of glyphs from which all text on the screen is drawn. When it is full it grows, and at its largest size it is cleared and
/// filled again. Each time <see cref="Revision"/> changes, and the vertices of every text must be made again.
/// </summary>
public static unsafe class GlyphPage
{
    public const int Width = 2048;

    private const int FirstHeight = 1024;
    private const int LastHeight = 4096;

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
    private static byte* _pixels;
    private static SKSurface? _surface;
    private static GlyphTexture? _texture;
    private static int _height;
    private static int _dirtyFrom = int.MaxValue;
    private static int _dirtyTo;
    private static bool _isTextMade;

    public static Texture Texture
    {
        get
        {
            if (_texture is null)
                Grow();
            return _texture!;
        }
    }

    /// <summary>The texture position of an opaque spot, for lines under and through text.</summary>
    public static Rect SolidUv => new(SolidSize / 2f / Width, SolidSize / 2f / _height, 0, 0);

    /// <summary>Changes whenever glyphs have moved on the page, or the page its size.</summary>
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
        var quarters = Math.Clamp((int)MathF.Round(pixels * 4), 4, 4 * 256);
        var pen = (ulong)glyph.Face.Id << 32 | (uint)quarters << 2 | (uint)style;
        var key = pen << 16 | (ushort)glyph.Id;
        if (!_spots.TryGetValue(key, out var spot))
            _spots[key] = spot = Draw(glyph, PenOf(pen, glyph.Face, quarters / 4f, style));
        return spot;
    }

    /// <summary>A glyph's rectangle in the coordinates of <see cref="Texture"/>, from its lower left corner.</summary>
    public static Rect UvOf(GlyphSpot spot) =>
        new((float)spot.X / Width, (float)(spot.Y + spot.Height) / _height, (float)spot.Width / Width, -(float)spot.Height / _height);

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
            _texture!.Apply(_dirtyFrom, _dirtyTo);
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
        _surface!.Canvas.DrawText(blob, 0, 0, _paint);
        _dirtyFrom = Math.Min(_dirtyFrom, y);
        _dirtyTo = Math.Max(_dirtyTo, y + height);
        return new((short)x, (short)y, (short)width, (short)height, (short)left, (short)-top);
    }

    private static (int X, int Y) Place(int width, int height)
    {
        while (true)
        {
            if (_shelves.TryPlace(width, height, _height, out var x, out var y))
                return (x, y);
            if (_height < LastHeight)
                Grow();
            else
                ClearPage();
        }
    }

    private static void Grow()
    {
        var height = _height == 0 ? FirstHeight : _height * 2;
        _surface?.Dispose();
        _pixels = (byte*)NativeMemory.Realloc(_pixels, (nuint)(Width * height));
        new Span<byte>(_pixels + Width * _height, Width * (height - _height)).Clear();
        var first = _height == 0;
        _height = height;
        _texture?.Destroy();
        _texture = new GlyphTexture(Width, height, _pixels);
        _surface = SKSurface.Create(new SKImageInfo(Width, height, SKColorType.Alpha8, SKAlphaType.Premul), (nint)_pixels, Width);
        if (first)
            PlaceSolid();
        MarkAllMoved();
    }

    private static void ClearPage()
    {
        Log.Info("The glyph page is full: it is cleared, and all texts are drawn again");
        _spots.Clear();
        _shelves.Clear();
        new Span<byte>(_pixels, Width * _height).Clear();
        PlaceSolid();
        MarkAllMoved();
    }

    private static void PlaceSolid()
    {
        _shelves.TryPlace(SolidSize + Gap, SolidSize + Gap, _height, out _, out _);
        for (var row = 0; row < SolidSize; row++)
            new Span<byte>(_pixels + row * Width, SolidSize).Fill(255);
    }

    private static void MarkAllMoved()
    {
        Revision++;
        _dirtyFrom = 0;
        _dirtyTo = _height;
    }
}
