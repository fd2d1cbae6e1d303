using System.Collections.Concurrent;
using System.IO.Hashing;
using SkiaSharp;

namespace Zvk.Engine.Text;

/// <summary>One font file.</summary>
public sealed class FontFace
{
    private static readonly ConcurrentDictionary<UInt128, FontFace> _faces = [];
    private static int _lastId;

    private readonly SKTypeface _typeface;
    private readonly SKFont _font;
    private readonly float _unit;
    private readonly bool _heavy;
    private FontFace? _heavier;

    private FontFace(ReadOnlySpan<byte> file)
    {
        _typeface = SKTypeface.FromData(SKData.CreateCopy(file)) ?? throw new InvalidDataException("This isn't a font file");
        _unit = _typeface.UnitsPerEm;
        _font = new SKFont(_typeface, _unit) { Hinting = SKFontHinting.None, LinearMetrics = true };
    }

    private FontFace(FontFace other)
    {
        (_typeface, _font, _unit) = (other._typeface, other._font, other._unit);
        _heavy = true;
    }

    /// <summary>
    /// Returns the same object for the same file as long as the program runs, so that the glyphs already drawn stay valid when the game loads
    /// its fonts again. Any thread may call it.
    /// </summary>
    public static FontFace Read(ReadOnlySpan<byte> file)
    {
        var hash = XxHash128.HashToUInt128(file);
        return _faces.TryGetValue(hash, out var face) ? face : _faces.GetOrAdd(hash, new FontFace(file));
    }

    /// <summary>The same font drawn bolder. This too is always the same object.</summary>
    internal FontFace Heavier => _heavier ??= new(this);

    /// <summary>The bytes of the font file, for ImGui, which draws its glyphs itself.</summary>
    internal byte[] ReadFile()
    {
        using var stream = _typeface.OpenStream();
        var file = new byte[stream.Length];
        stream.Read(file, file.Length);
        return file;
    }

    internal int Id { get; } = Interlocked.Increment(ref _lastId);

    /// <summary>The glyph of a character, 0 when the file lacks it.</summary>
    internal int Find(int code) => _font.GetGlyph(code);

    internal float Advance(int glyph)
    {
        ReadOnlySpan<ushort> glyphs = [(ushort)glyph];
        Span<float> widths = stackalloc float[1];
        _font.GetGlyphWidths(glyphs, widths, default);
        return widths[0] / _unit;
    }

    /// <summary>What Skia needs to draw glyphs of this size in pixels, and in this style.</summary>
    internal SKFont Pen(float pixels, FontStyle style) => new(_typeface, pixels)
    {
        Hinting = SKFontHinting.None,
        Edging = SKFontEdging.Antialias,
        Subpixel = true,
        Embolden = _heavy || (style & FontStyle.Bold) != 0,
        SkewX = (style & FontStyle.Italic) != 0 ? -0.2f : 0,
    };
}
