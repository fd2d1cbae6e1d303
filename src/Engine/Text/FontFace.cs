using System.Collections.Concurrent;
using System.IO.Hashing;
using SkiaSharp;

namespace Zvk.Engine.Text;

/// <summary>One font file.</summary>
public sealed class FontFace
{
    private static readonly ConcurrentDictionary<UInt128, FontFace> _known = [];
    private static int _lastId;

    private readonly SKTypeface _typeface;
    private readonly SKFont _font;
    private readonly float _unit;
    private readonly bool _heavy;
    private FontFace? _heavier;

    private FontFace(ReadOnlySpan<byte> file)
    {
        _typeface = SKTypeface.FromData(SKData.CreateCopy(file)) ?? throw new InvalidDataException("This is no font file");
        _unit = _typeface.UnitsPerEm;
        _font = new SKFont(_typeface, _unit) { Hinting = SKFontHinting.None, LinearMetrics = true };
    }

    private FontFace(FontFace other)
    {
        (_typeface, _font, _unit) = (other._typeface, other._font, other._unit);
        _heavy = true;
    }

    /// <summary>
    /// The same file gives the same face as long as the program runs: when the game loads its fonts anew, what was drawn
    /// with them is still good. Any thread.
    /// </summary>
    public static FontFace Read(ReadOnlySpan<byte> file)
    {
        var print = XxHash128.HashToUInt128(file);
        return _known.TryGetValue(print, out var face) ? face : _known.GetOrAdd(print, new FontFace(file));
    }

    /// <summary>The same font drawn heavier. It is one face as well, however often the game loads its fonts.</summary>
    internal FontFace Heavier => _heavier ??= new(this);

    /// <summary>The whole font file again, for a library that draws letters itself.</summary>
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

    /// <summary>A pen of that height in pixels, for the glyph drawer.</summary>
    internal SKFont Pen(float pixels, FontStyle style) => new(_typeface, pixels)
    {
        Hinting = SKFontHinting.None,
        Edging = SKFontEdging.Antialias,
        Subpixel = true,
        Embolden = _heavy || (style & FontStyle.Bold) != 0,
        SkewX = (style & FontStyle.Italic) != 0 ? -0.2f : 0,
    };
}
