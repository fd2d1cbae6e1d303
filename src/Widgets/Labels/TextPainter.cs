/*
 * Adds a label's rectangles to its geometry from back to front: selection, effect copies, text,
 * then caret and composing line. It needs a block that is already arranged, and takes each
 * letter's place from TextPlaces. With a real font, glyphs and bars share the glyph page's
 * texture. With a sprite font the texture is the atlas, so no bars are drawn: there is no
 * selection, caret or underline.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>Fills a label's geometry: first the copies for its shadow or outline, then the text.</summary>
internal static class TextPainter
{
    // These are shares of the font size. An East Asian character stands on the lower edge of its box, which lies this far below the
    // baseline.
    private const float BaselineHeight = 0.12f;

    /// <summary>
    /// Measured from the baseline down to the line's upper edge: at size 50 the underline lies
    /// between 4 and 7.5 units below the baseline.
    /// </summary>
    private const float UnderlineDrop = 0.08f;
    private const float StrikeHeight = 0.3f;
    private const float LineThickness = 0.07f;

    private static readonly Vector2[] _shadow = [new(1, -1)];
    private static readonly Vector2[] _outline = [new(1, -1), new(1, 1), new(-1, 1), new(-1, -1)];
    /// <summary>
    /// The straight copies use 1.414, the length of a diagonal (1, 1), so that all eight lie
    /// equally far from the text.
    /// </summary>
    private static readonly Vector2[] _outline8 = [.. _outline, new(1.414f, 0), new(-1.414f, 0), new(0, 1.414f), new(0, -1.414f)];

    public static void Fill(Label label, Geometry geometry)
    {
        var pen = new Pen(label, geometry);
        geometry.Texture = pen.Font is null ? label.bitmapFont?.atlas.Alive()?.texture : GlyphPage.Texture;
        if (geometry.Texture is null)
            return;
        var copies = label.effectStyle switch
        {
            LabelEffect.Shadow => _shadow,
            LabelEffect.Outline => _outline,
            LabelEffect.Outline8 => _outline8,
            _ => [],
        };
        pen.Overlay(behind: true);
        foreach (var copy in copies)
            pen.Write(copy * label.effectDistance, label.effectColor);
        pen.Write(Vector2.Zero, null);
        pen.Overlay(behind: false);
    }

    private readonly ref struct Pen(Label label, Geometry geometry)
    {
        public readonly Font? Font = label.UsedFont;

        /// <summary>
        /// Pixels per unit of the label's space. With keepCrisp the label's own scale counts too,
        /// so at 2 pixels per unit and a scale of 1.5, glyphs are made for 3.
        /// </summary>
        private readonly float _pixelsPerUnit = WidgetRoot.PixelsPerUnit * (label.keepCrisp ? ScaleOf(label) : 1);

        public void Write(Vector2 offset, Color? color)
        {
            var block = label.Block;
            for (var i = 0; i < block.Lines.Count; i++)
            {
                var line = block.Lines[i];
                var length = line.End - line.Start;
                // This is a shared buffer with one entry more than the line has letters. Nothing
                // in this loop may ask for another line's letters while it is in use.
                var starts = TextPlaces.Letters(label, line);
                var (top, height) = TextPlaces.Line(label, i);
                // Centres the font size in the line's height: with a height of 30 and a size of
                // 20, 5 units stay free above and below.
                var bottom = top - (height + block.FontSize) / 2;
                var letters = block.Letters[line.Start..line.End];
                var middle = starts[0];
                // The limit counts from the start of the whole text, not of the line.
                for (var j = 0; j < length && line.Start + j < label.visibleLetters; j++)
                {
                    // An accent that is a character of its own has no width. It is drawn in the middle of the letter before it.
                    var isAccent = letters[j].Advance == 0;
                    if (!isAccent)
                        middle = (starts[j] + starts[j + 1]) / 2;
                    Write(letters[j], new(isAccent ? middle : starts[j], bottom), starts[j + 1], offset, color);
                }
            }
        }

        /// <summary>Draws the selection behind the text, or the caret and the line under composed text in front of it.</summary>
        public void Overlay(bool behind)
        {
            if (label.Selection is not { } selection || Font is null)
                return;
            if (behind && selection.Start != selection.End)
            {
                for (var i = 0; i < label.Block.Lines.Count; i++)
                {
                    if (TextPlaces.Span(label, i, selection.Start, selection.End) is var (from, to) && to > from)
                        Bar(new(from, LineBottom(i), to - from, label.Block.FontSize), selection.Color);
                }
            }
            for (var i = 0; !behind && i < label.Block.Lines.Count; i++)
            {
                // Span gives null for an empty range, so nothing is drawn when no text is being
                // composed.
                if (TextPlaces.Span(label, i, selection.ComposedFrom, selection.ComposedTo) is var (from, to))
                    Bar(new(from, LineBottom(i), to - from, MathF.Max(2, label.Block.FontSize * LineThickness)), selection.CaretColor);
            }
            if (!behind && selection.ShowsCaret)
            {
                var (line, x) = TextPlaces.Caret(label, selection.Caret);
                // The caret is 2 units wide, but never thinner than a pixel: at 0.25 pixels per
                // unit it takes 4 units.
                Bar(new(x - 1, LineBottom(line), MathF.Max(2, 1 / _pixelsPerUnit), label.Block.FontSize), selection.CaretColor);
            }
        }

        private static float ScaleOf(Label label) => MathF.Max(0.01f, MathF.Abs(label.Transform.LocalScale.Y));

        private float LineBottom(int line)
        {
            // Must match the bottom that Write works out for its letters, or the bars would not
            // line up with them.
            var (top, height) = TextPlaces.Line(label, line);
            return top - (height + label.Block.FontSize) / 2;
        }

        private void Write(in Letter letter, Vector2 corner, float end, Vector2 offset, Color? color)
        {
            var size = label.Block.FontSize;
            // An effect's colour wins over a letter's own, and that over the label's, which is
            // used with an alpha of 1.
            var paint = color ?? letter.Color ?? label.color with { A = 1 };
            // The offset is added only after rounding, so that the glyphs of a copy lie exactly
            // the effect's distance away.
            var baseline = Snap(corner.Y + size * BaselineHeight);
            if (Font is null)
            {
                WritePicture(letter, corner + offset, paint, color is null);
                return;
            }
            // Glyph pixels per unit. Text larger than the largest glyph gets a lower scale, and
            // its glyph is stretched to the full size.
            var scale = MathF.Min(_pixelsPerUnit, GlyphPage.LargestGlyph / size);
            var glyph = GlyphPage.Find(Font, letter.Code, size * scale, letter.Style);
            if (!glyph.IsEmpty)
            {
                var (width, height) = (glyph.Width / scale, glyph.Height / scale);
                var left = letter.Advance > 0 ? glyph.Left : -glyph.Width / 2;
                var box = new Rect(Snap(corner.X) + left / scale, baseline + glyph.Top / scale - height, width, height);
                // Heights are taken without the offset, from the bottom of the line, so a low
                // letter shows only the lower part of the gradient.
                var (top, bottom) = Shade(paint, color is null, box.Top - corner.Y, box.Y - corner.Y);
                geometry.Add(box with { X = box.X + offset.X, Y = box.Y + offset.Y }, GlyphPage.UvOf(glyph), top, bottom);
            }
            // Drawn even when the glyph is empty, and up to the next letter's start, so the line
            // has no gaps at spaces or letter spacing.
            if (letter.Underlined)
                Bar(new(corner.X + offset.X, baseline + offset.Y - size * (UnderlineDrop + LineThickness), end - corner.X, size * LineThickness), paint);
            if (letter.Struck)
                Bar(new(corner.X + offset.X, baseline + offset.Y + size * StrikeHeight, end - corner.X, size * LineThickness), paint);
        }

        private void WritePicture(in Letter letter, Vector2 corner, Color paint, bool shaded)
        {
            var font = label.bitmapFont!;
            if (font.Picture(letter) is not { } picture)
                return;
            // Sprites keep their own colours in this style, but their effect copies still take the
            // effect's colour.
            if (label.symbolStyle == SymbolStyle.Normal && shaded)
                paint = Color.White;
            // At size 24, a font with a native size of 32 and a pixel size of 1 draws a sprite 40
            // pixels wide at 30 units.
            var scale = (float)label.Block.FontSize / font.size * font.atlas!.pixelSize;
            var box = new Rect(corner.X, corner.Y, picture.width * scale, picture.height * scale);
            var (top, bottom) = Shade(paint, shaded, box.Height, 0);
            geometry.Add(box, geometry.UvOf(picture.Place), top, bottom);
        }

        /// <summary>Adds a filled rectangle, at least a pixel high and aligned to pixels.</summary>
        private void Bar(Rect box, Color color)
        {
            // A thin bar could round to nothing: at 2 pixels per unit, a height of 0.2 rounds to 0
            // and becomes 0.5, one pixel.
            var height = MathF.Max(1 / _pixelsPerUnit, Snap(box.Height));
            geometry.Add(box with { Y = Snap(box.Y), Height = height }, GlyphPage.SolidUv, color);
        }

        /// <summary>The text's colours at two heights above the bottom of the line, with the label's gradient if it is shaded.</summary>
        private (Color32 Top, Color32 Bottom) Shade(Color paint, bool shaded, float top, float bottom)
        {
            if (!shaded || !label.applyGradient)
                return (paint, paint);
            // The gradient spans one font size: at size 20, an edge 15 units above the bottom gets
            // three quarters of the way to the top colour.
            var size = label.Block.FontSize;
            return (paint * Color.Lerp(label.gradientBottom, label.gradientTop, top / size),
                paint * Color.Lerp(label.gradientBottom, label.gradientTop, bottom / size));
        }

        /// <summary>Rounds a coordinate to a whole pixel: glyphs are sharp only there.</summary>
        private float Snap(float coordinate) => MathF.Round(coordinate * _pixelsPerUnit) / _pixelsPerUnit;
    }
}
