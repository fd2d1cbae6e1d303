using System.Globalization;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Text;

/// <summary>
/// A chain of font files: the first that has a character draws it. Widths are unhinted and grow evenly with the size,
/// so a text breaks alike at every resolution. One advance a character: no kerning, no shaping.
/// </summary>
public sealed class Font : Asset
{
    private const int PageBits = 8;

    private readonly FontGlyph[]?[] _known = new FontGlyph[0x110000 >> PageBits][];

    public Font(string name, params ReadOnlySpan<FontFace> faces)
    {
        Name = name;
        Faces = faces.ToArray();
    }

    internal FontFace[] Faces { get; }

    /// <summary>The way to the next character at size 1.</summary>
    public float Advance(int code) => Find(code).Advance;

    /// <summary>How wide a plain text prints on one line.</summary>
    public float Measure(string text, int size, float spacing = 0)
    {
        var letters = new List<Letter>(text.Length);
        InlineCodes.Read(text, false, letters);
        var width = 0f;
        foreach (var letter in letters)
            width += Advance(letter.Code) * size + spacing;
        return letters.Count == 0 ? 0 : width - spacing;
    }

    /// <summary>
    /// Has the glyphs of a text drawn in the frames to come, a few in each, so that the first text with them shows at once.
    /// </summary>
    /// <param name="pixels">The height they will have on the screen.</param>
    public void RequestCharacters(string characters, float pixels, FontStyle style = FontStyle.Normal)
    {
        GlyphPage.DropAbandoned();
        foreach (var rune in characters.EnumerateRunes())
            GlyphPage.AskFor(this, rune.Value, pixels, style);
    }

    internal FontGlyph Find(int code)
    {
        var page = _known[code >> PageBits] ??= new FontGlyph[1 << PageBits];
        ref var glyph = ref page[code & (1 << PageBits) - 1];
        if (glyph.Face is null)
            glyph = Search(code);
        return glyph;
    }

    private FontGlyph Search(int code)
    {
        var category = CharUnicodeInfo.GetUnicodeCategory(code);
        if (code < ' ' || category == UnicodeCategory.Format)
            return new(Faces[0], FontGlyph.Nothing, 0);
        foreach (var face in Faces)
        {
            if (face.Find(code) is var id and not FontGlyph.Missing)
                return new(face, id, face.Advance(id));
        }
        // What only changes the sign before it, and pictures that nobody has drawn, leave no trace.
        if (category is UnicodeCategory.NonSpacingMark or UnicodeCategory.ModifierSymbol or UnicodeCategory.OtherSymbol)
            return new(Faces[0], FontGlyph.Nothing, 0);
        return new(Faces[0], FontGlyph.Missing, Faces[0].Advance(FontGlyph.Missing));
    }
}

/// <summary>What draws a character.</summary>
internal readonly record struct FontGlyph(FontFace Face, int Id, float Advance)
{
    /// <summary>The face's own sign for a character it lacks.</summary>
    public const int Missing = 0;

    /// <summary>For characters that print nothing.</summary>
    public const int Nothing = -1;
}
