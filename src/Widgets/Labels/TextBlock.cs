/*
 * Turns a label's text into letters with widths, divides them into lines and trims what doesn't
 * fit. Arrange reads the letters, breaks them as the label's overflow mode asks, cuts, and last
 * takes the printed size from the lines that are left. Lines are index ranges into the shared
 * letter list, so the two must change together. Measure works in the same list and lines, so the
 * label's own layout is gone until Arrange runs again.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>The characters of a label, laid out in lines.</summary>
internal sealed class TextBlock
{
    private const int EllipsisCode = '…';

    private readonly List<Letter> _letters = [];

    /// <summary>
    /// The span points into the list itself, so it must be taken anew after the list has changed.
    /// </summary>
    public ReadOnlySpan<Letter> Letters => CollectionsMarshal.AsSpan(_letters);
    public List<TextLine> Lines { get; } = [];

    /// <summary>The font size in use. It is smaller than the label's if the text had to shrink.</summary>
    public int FontSize { get; private set; }

    public Vector2 Spacing { get; private set; }
    public Vector2 PrintedSize { get; private set; }
    public float LineHeight => FontSize + Spacing.Y;

    public void Arrange(Label label, int width, int height)
    {
        Read(label, label.text);
        Spacing = label.Spacing;
        FontSize = label.fontSize;
        switch (label.overflow)
        {
            case Overflow.ResizeFreely:
                Break(label, float.MaxValue);
                break;
            case Overflow.ShrinkContent:
                // Break works out the widths again from FontSize, so each smaller size is a full
                // new attempt. At size 1 the loop ends even if the text still doesn't fit.
                while (!(Break(label, label.maxWidth) && Fits(label)) && FontSize > 1)
                    FontSize--;
                break;
            default:
                Break(label, width);
                break;
        }
        var maxLines = label.maxLineCount > 0 ? label.maxLineCount : int.MaxValue;
        // The last line needs no spacing below it, so one spacing is added to the height: 50 units
        // with size 20 and spacing 2 give 52 / 22, which is 2 lines. One line stays even if the
        // height is too small for it.
        if (label.overflow == Overflow.ClampContent)
            maxLines = Math.Clamp((int)((height + Spacing.Y) / Math.Max(1, LineHeight)), 1, maxLines);
        Cut(label, maxLines, label.overflow == Overflow.ClampContent && !label.multiLine ? width : float.MaxValue);

        var widest = 0f;
        foreach (var line in Lines)
            widest = MathF.Max(widest, line.Width);
        PrintedSize = _letters.Count == 0 ? Vector2.Zero : new(widest, Lines.Count * LineHeight);
    }

    /// <summary>The width of another text on one line, in the font and style of a label.</summary>
    public float Measure(Label label, string text)
    {
        Read(label, text);
        (Spacing, FontSize) = (label.Spacing, label.fontSize);
        Break(label, float.MaxValue);
        return Lines[0].Width;
    }

    private void Read(Label label, string text)
    {
        _letters.Clear();
        InlineCodes.Read(text, label.inlineCodes, _letters);
        if (label.UsedFont is null && label.symbolStyle != SymbolStyle.None)
            label.bitmapFont?.Replace(text, _letters);
        foreach (ref var letter in CollectionsMarshal.AsSpan(_letters))
        {
            letter.Style |= label.fontStyle;
            if (letter.Code == '\t' || (letter.Code == '\n' && !label.multiLine))
                letter.Code = ' ';
        }
    }

    /// <summary>Divides the text into lines. False when a word didn't fit into a line and had to be cut.</summary>
    private bool Break(Label label, float width)
    {
        var letters = CollectionsMarshal.AsSpan(_letters);
        foreach (ref var letter in letters)
            letter.Advance = Advance(label, letter);
        Lines.Clear();
        return LineBreaker.Break(letters, label.multiLine ? width : float.MaxValue, Spacing.X, Lines);
    }

    private float Advance(Label label, in Letter letter) =>
        label.UsedFont is { } font ? font.Advance(letter.Code) * FontSize : label.bitmapFont!.Advance(letter) * FontSize / label.bitmapFont.size;

    private bool Fits(Label label)
    {
        // A maximum height of 0 means no limit, as does a line count of 0 below. The 0.01 leaves
        // room for rounding errors.
        if (Lines.Count * LineHeight > label.maxHeight + 0.01f && label.maxHeight > 0)
            return false;
        foreach (var line in Lines)
        {
            if (line.Width > label.maxWidth + 0.01f)
                return false;
        }
        return label.maxLineCount == 0 || Lines.Count <= label.maxLineCount;
    }

    /// <summary>Removes the lines that are too many, and the end of the last one if it is too wide.</summary>
    private void Cut(Label label, int maxLines, float width)
    {
        var isCut = Lines.Count > maxLines;
        if (isCut)
            Lines.RemoveRange(maxLines, Lines.Count - maxLines);
        if (Lines.Count == 0)
            return;
        var last = Lines[^1];
        // When lines were removed, the last one goes on even if it fits, to get its ellipsis.
        if (!isCut && last.Width <= width + 0.01f)
            return;
        var ellipsis = new Letter { Code = EllipsisCode, Style = label.fontStyle };
        var hasEllipsis = label.ellipsis && label.UsedFont is not null;
        if (hasEllipsis)
        {
            ellipsis.Advance = Advance(label, ellipsis);
            var box = label.overflow is Overflow.ClampContent or Overflow.ResizeHeight ? label.BoxWidth : float.MaxValue;
            // Leaves room for the ellipsis and the spacing before it: of 100 units, an ellipsis of
            // 10 and a spacing of 1 leave 89.
            width = MathF.Min(width, box) - ellipsis.Advance - Spacing.X;
        }
        var letters = Letters[last.Start..last.End];
        var end = last.Start + LineBreaker.Measure(letters, width, Spacing.X).Count;
        if (hasEllipsis)
        {
            // The ellipsis takes the style of the character before it.
            if (end > last.Start)
                ellipsis = _letters[end - 1] with { Code = ellipsis.Code, Advance = ellipsis.Advance };
            // This also drops the letters of the removed lines, so the ellipsis lands right behind
            // the last line's letters.
            _letters.RemoveRange(end, _letters.Count - end);
            _letters.Add(ellipsis);
            end++;
        }
        Lines[^1] = new(last.Start, end, LineBreaker.Width(Letters[last.Start..end], Spacing.X));
    }
}
