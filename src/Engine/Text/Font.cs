using System.Globalization;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Text;

/// <summary>
/// A chain of font files: each character is drawn by the first file that has it. Widths are unhinted and proportional to the size, so a
/// text breaks into the same lines at every resolution. Each character has one fixed width: there is no kerning or shaping.
/// </summary>
public sealed class Font : Asset
{
    private const int PageBits = 8;

    private readonly FontGlyph[]?[] _glyphs = new FontGlyph[0x110000 >> PageBits][];

    public Font(string name, params ReadOnlySpan<FontFace> faces)
    {
        Name = name;
        Faces = faces.ToArray();
    }

    internal FontFace[] Faces { get; }

    /// <summary>The distance from this character to the next, at size 1.</summary>
    public float Advance(int code) => Find(code).Advance;

    /// <summary>The width of a plain text on one line.</summary>
    public float Measure(string text, int size, float spacing = 0)
    {
        var characters = new List<Letter>(text.Length);
        InlineCodes.Read(text, false, characters);
        var width = 0f;
        foreach (var character in characters)
            width += Advance(character.Code) * size + spacing;
        return characters.Count == 0 ? 0 : width - spacing;
    }

    /// <summary>
    /// Draws the glyphs of these characters in advance, a few in each of the next frames, so that the first text with them needn't wait.
    /// </summary>
    /// <param name="pixels">The font size that they will have on the screen.</param>
    public void RequestCharacters(string characters, float pixels, FontStyle style = FontStyle.Normal)
    {
        GlyphPage.DropRequestsOfDestroyedFonts();
        foreach (var rune in characters.EnumerateRunes())
            GlyphPage.Request(this, rune.Value, pixels, style);
    }

    internal FontGlyph Find(int code)
    {
        var page = _glyphs[code >> PageBits] ??= new FontGlyph[1 << PageBits];
        ref var glyph = ref page[code & (1 << PageBits) - 1];
        if (glyph.Face is null)
            glyph = Search(code);
        return glyph;
    }

    private FontGlyph Search(int code)
    {
        var category = CharUnicodeInfo.GetUnicodeCategory(code);
        // Skin tones and keycaps change the emoji or digit before them. Drawn by themselves, they are squares.
        if (code is < ' ' or >= 0x1F3FB and <= 0x1F3FF or 0x20E3 || category == UnicodeCategory.Format)
            return new(Faces[0], FontGlyph.Nothing, 0);
        foreach (var face in Faces)
        {
            if (face.Find(code) is var id and not FontGlyph.Missing)
                return new(face, id, face.Advance(id));
        }
        // Combining marks and emoji that no file has are left out, instead of showing a box.
        if (category is UnicodeCategory.NonSpacingMark or UnicodeCategory.ModifierSymbol or UnicodeCategory.OtherSymbol)
            return new(Faces[0], FontGlyph.Nothing, 0);
        // Texts from web pages have narrow spaces and line separators, for example, and few fonts do.
        if (category is UnicodeCategory.SpaceSeparator or UnicodeCategory.LineSeparator && code != ' ')
            return Find(' ');
        return new(Faces[0], FontGlyph.Missing, Faces[0].Advance(FontGlyph.Missing));
    }
}

/// <summary>The font file and the glyph in it that draw a character.</summary>
internal readonly record struct FontGlyph(FontFace Face, int Id, float Advance)
{
    /// <summary>The glyph that every font file has for characters it lacks.</summary>
    public const int Missing = 0;

    /// <summary>For characters that print nothing.</summary>
    public const int Nothing = -1;
}
