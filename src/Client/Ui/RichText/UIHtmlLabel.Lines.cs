using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

// Puts text, pictures and cells on a line from left to right. Its size is known when it ends.
public sealed partial class UIHtmlLabel
{
    private Widget? _line;
    private HtmlVerticalAlignment _lineAlignment;

    /// <summary>The line is empty, apart from the space of an indent.</summary>
    private bool _lineIsBlank;

    /// <summary>How far a space at the end of the line reaches over the right edge. It doesn't count for the line's width.</summary>
    private int _overhang;

    private bool Wraps => overflow == Overflow.ResizeHeight;

    /// <summary>The space before the next widget on the line.</summary>
    private int Spacing => _line!.Owner.Children.Count > 0 ? spacingX : 0;

    /// <summary>The width that is left on the line for the next widget.</summary>
    private int FreeWidth => width - _context.LineOffsetX - Spacing;

    private void NewLine(HtmlLine? htmlLine = null)
    {
        if (_line is not null)
        {
            Log.Error("end the current line first", this);
            return;
        }
        _line = AcquireBox("Line", htmlLine);
        (_lineIsBlank, _overhang, _context.LineOffsetX) = (true, 0, 0);
        if (!_context.IndentStack.TryPeek(out var indent))
            return;
        var spacer = _room.Acquire<Widget>("Indent");
        (spacer.pivot, spacer.width, spacer.height) = (Pivot.BottomLeft, indent.OffsetX, 0);
        Place(spacer, _line, 0);
        _context.LineOffsetX = spacer.width;
    }

    private void EndLine()
    {
        if (_line is not { } line)
        {
            Log.Error("no line to end", this);
            return;
        }
        var alignment = _lineAlignment;
        (_line, _lineAlignment) = (null, VerticalAlignment2HtmlVerticalAlignment(verticalAlignment));
        EndImpliedLine();
        var lineHeight = _lineIsBlank ? _look.fontSize : HighestIn(line);
        _isFull |= overflow == Overflow.ClampContent && _layoutHeight + lineHeight + spacingY > height;
        if (_isFull)
        {
            _room.RecycleWhole(line);
            return;
        }
        AlignVertically(line, lineHeight, alignment);
        (line.width, line.height) = (_context.LineOffsetX - _overhang, lineHeight);
        _layoutWidth = Math.Max(_layoutWidth, line.width);
        _layoutHeight += lineHeight + spacingY;
        Place(line, _layout, 0);
    }

    private void ResolveBreak()
    {
        EndLine();
        NewLine();
    }

    private void ResolveLine(HtmlChunkTag tag)
    {
        if (!tag.IsClosing)
        {
            var opened = ObjectPool<HtmlLine>.Acquire();
            opened.Parse(tag);
            OpenLine(opened);
        }
        else if (_context.LineStack.TryPop(out var closed))
        {
            if (closed.Width != 0)
                (_context.LineOffsetX, _overhang) = (closed.Width, 0);
            _lineAlignment = closed.VerticalAlignment;
            if (closed == _impliedLine)
                _impliedLine = null;
            closed.Dispose();
        }
    }

    private void OpenLine(HtmlLine opened)
    {
        if (!_lineIsBlank)
        {
            EndLine();
        }
        else
        {
            _room.RecycleWhole(_line!);
            (_line, _lineAlignment) = (null, VerticalAlignment2HtmlVerticalAlignment(verticalAlignment));
        }
        _context.LineStack.Push(opened);
        NewLine(opened);
        opened.Apply(_context);
    }

    private void ResolveText(string words, float punctuation)
    {
        if (words == "")
            return;
        if (_cell is not null)
        {
            _context.CellOffsetX = Append(words, _cell, _context.CellOffsetX);
            return;
        }
        if (overflow is not (Overflow.ClampContent or Overflow.ResizeHeight))
        {
            AppendToLine(words);
            return;
        }
        // The text is measured only once, as a whole. Each line takes its part from that.
        _look.text = words;
        for (var from = 0; from < words.Length;)
            from = FillLine(words, from, punctuation);
        _look.text = "";
    }

    /// <summary>
    /// Puts as much of a text on the line as fits, and begins a new line if something is left. Returns the index at which the rest begins.
    /// </summary>
    private int FillLine(string words, int from, float punctuation)
    {
        var (end, breakAt) = Fit(words, from, punctuation);
        if (end == words.Length || !Wraps)
        {
            if (end > from)
                AppendToLine(words[from..end]);
            return words.Length;
        }
        if (breakAt == from && _lineIsBlank)
        {
            // A word that is too long for a whole line is cut anywhere. If not even one character fits, nothing is shown.
            if (end == from)
                return words.Length;
            breakAt = end;
        }
        else if (!_lineIsBlank && LineBreaker.IsClosing(words[breakAt]) && !LineBreaker.IsClosing(words[from]))
        {
            // Otherwise the next line would begin with the punctuation.
            breakAt = from;
        }
        if (breakAt > from)
            AppendToLine(words[from..breakAt]);
        ResolveBreak();
        return words[breakAt] == ' ' ? breakAt + 1 : breakAt;
    }

    /// <summary>Finds the end of what fits on the line, and the last index before it at which the text may break.</summary>
    /// <param name="punctuation">The width of the "," after a bold word, for example: no line may begin with it.</param>
    private (int End, int Break) Fit(string words, int from, float punctuation)
    {
        var room = FreeWidth;
        var (end, breakAt) = _look.MeasureFit(from, room);
        if (!Wraps)
            return (end, breakAt);
        // A space after the last word may reach over the edge.
        if (words.AsSpan(end).Trim(' ').IsEmpty)
            end = words.Length;
        if (_context.CommentStack.TryPeek(out var note))
            return end == words.Length && !_lineIsBlank && note.WidthAbove(_look) > room ? (from, from) : (end, from);
        if (end < words.Length || punctuation == 0)
            return (end, breakAt);
        var (tightEnd, tightBreakAt) = _look.MeasureFit(from, room - punctuation);
        return tightEnd == words.Length || tightBreakAt == from && _lineIsBlank ? (end, breakAt) : (tightEnd, tightBreakAt);
    }

    private void AppendToLine(string words)
    {
        _context.LineOffsetX = Append(words, _line!, _context.LineOffsetX + Spacing);
        _lineIsBlank = false;
        _overhang = Wraps && words.EndsWith(' ') ? Math.Max(0, _context.LineOffsetX - width) : 0;
    }

    /// <summary>Adds a label with a piece of text in the present style. Returns the x after it.</summary>
    private int Append(string words, Widget parent, int x)
    {
        var label = AcquireLabel();
        if (_context.DecoratorStack.TryPeek(out var decorator))
        {
            // A decorator works by codes, such as [u]. If those of the text shouldn't count, an empty code after each bracket breaks them.
            if (!inlineCodes)
                words = words.Replace("[", "[[-]");
            label.inlineCodes = true;
            decorator.Apply(ref words);
        }
        label.text = words;
        if (_context.LinkStack.TryPeek(out var link))
            link.Apply(label.Owner);
        Place(label, parent, x);
        if (_context.CommentStack.TryPeek(out var comment))
        {
            var note = AcquireLabel();
            comment.Apply(note, label);
            Place(note, parent, x, note.Transform.LocalPosition.Y);
        }
        return x + label.width;
    }

    private Label AcquireLabel()
    {
        var label = _room.Acquire<Label>("Label");
        InitializeLabel(label, _look);
        (label.inlineCodes, label.maxLineCount, label.pivot, label.spacingY) = (inlineCodes, 0, Pivot.BottomLeft, 0);
        (label.alignment, label.verticalAlignment) = (HorizontalAlignment.Left, VerticalAlignment.Center);
        (label.overflow, label.padding) = (Overflow.ResizeFreely, 0);
        return label;
    }

    /// <summary>Creates the widget that holds a line or a cell.</summary>
    private Widget AcquireBox(string name, HtmlCell? look)
    {
        var box = look is { HasBackground: true } ? _room.Acquire<SpriteWidget>(name) : _room.Acquire<Widget>(name);
        box.pivot = Pivot.BottomLeft;
        // The background is drawn behind the text.
        if (box is SpriteWidget sprite)
            look!.Background.Show(sprite, _look.depth - 1);
        return box;
    }

    private static void Place(Widget widget, Widget parent, int x, float y = 0)
    {
        widget.Owner.SetParent(parent.Owner, keepWorldPose: false);
        widget.Transform.LocalPosition = new(x, y, 0);
    }

    private static int HighestIn(Widget box)
    {
        var highest = MinimumSize;
        foreach (var child in box.Owner.Children)
            highest = Math.Max(highest, child.Get<Widget>()!.height);
        return highest;
    }

    /// <summary>Moves the widgets of a line or cell to its top, middle or bottom.</summary>
    private static void AlignVertically(Widget box, int boxHeight, HtmlVerticalAlignment alignment)
    {
        var part = 1 - (int)alignment / 2f;
        foreach (var child in box.Owner.Children)
        {
            var widget = child.Get<Widget>()!;
            var by = MathF.Round(part * (boxHeight - widget.height));
            if (by != 0)
                child.Transform.LocalPosition += new Vector3(0, by, 0);
            // The label of a text with a note is as high as both, and its text has to stay below the note.
            if (widget is Label { overflow: Overflow.ClampContent } noted)
                noted.verticalAlignment = VerticalAlignment.Top + (int)alignment;
        }
    }
}
