using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

// A line gathers words, pictures and cells from left to right. When it ends it knows its size.
public sealed partial class UIHtmlLabel
{
    private Widget? _line;
    private HtmlVerticalAlignment _lineAlignment;

    /// <summary>Nothing stands on the line yet but the room for an indent.</summary>
    private bool _lineIsBlank;

    /// <summary>How far a space at the line's end hangs over the edge.</summary>
    private int _overhang;

    private bool Wraps => overflow == Overflow.ResizeHeight;

    /// <summary>Units to keep clear before the next thing on the line.</summary>
    private int Gap => _line!.Owner.Children.Count > 0 ? spacingX : 0;

    /// <summary>Units of the line that the next thing may take.</summary>
    private int Room => width - _context.LineOffsetX - Gap;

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
        var high = _lineIsBlank ? _look.fontSize : HighestIn(line);
        _isFull |= overflow == Overflow.ClampContent && _layoutHeight + high + spacingY > height;
        if (_isFull)
        {
            _room.RecycleWhole(line);
            return;
        }
        Lift(line, high, alignment);
        (line.width, line.height) = (_context.LineOffsetX - _overhang, high);
        _layoutWidth = Math.Max(_layoutWidth, line.width);
        _layoutHeight += high + spacingY;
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
            _line = null;
        }
        _context.LineStack.Push(opened);
        NewLine(opened);
        opened.Apply(_context);
    }

    private void ResolveText(string words, float marks)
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
        // Measured once as a whole, and each line is cut from that.
        _look.text = words;
        for (var from = 0; from < words.Length;)
            from = FillLine(words, from, marks);
        _look.text = "";
    }

    /// <summary>Puts as much of the words on the line as it takes, and begins a new one if that wasn't all. Tells where the rest begins.</summary>
    private int FillLine(string words, int from, float marks)
    {
        var (end, cut) = Fit(words, from, marks);
        if (end == words.Length || !Wraps)
        {
            if (end > from)
                AppendToLine(words[from..end]);
            return words.Length;
        }
        if (cut == from && _lineIsBlank)
        {
            // Alone on its line, a word that is still too long is cut anywhere. Where no letter fits, none is shown.
            if (end == from)
                return words.Length;
            cut = end;
        }
        else if (!_lineIsBlank && LineBreaker.IsClosing(words[cut]) && !LineBreaker.IsClosing(words[from]))
        {
            // Else the next line would begin with the mark.
            cut = from;
        }
        if (cut > from)
            AppendToLine(words[from..cut]);
        ResolveBreak();
        return words[cut] == ' ' ? cut + 1 : cut;
    }

    /// <summary>How far the words fit on the line, and where they may break.</summary>
    /// <param name="marks">The width of marks that follow the words, as "," may follow a bold one: no line begins with them.</param>
    private (int End, int Cut) Fit(string words, int from, float marks)
    {
        var room = Room;
        var (end, cut) = _look.MeasureFit(from, room);
        if (!Wraps)
            return (end, cut);
        // The space behind the last word hangs over the edge.
        if (words.AsSpan(end).Trim(' ').IsEmpty)
            end = words.Length;
        if (_context.CommentStack.TryPeek(out var note))
            return end == words.Length && !_lineIsBlank && note.WidthAbove(_look) > room ? (from, from) : (end, from);
        if (end < words.Length || marks == 0)
            return (end, cut);
        var (tightEnd, tightCut) = _look.MeasureFit(from, room - marks);
        return tightEnd == words.Length || tightCut == from && _lineIsBlank ? (end, cut) : (tightEnd, tightCut);
    }

    private void AppendToLine(string words)
    {
        _context.LineOffsetX = Append(words, _line!, _context.LineOffsetX + Gap);
        _lineIsBlank = false;
        _overhang = Wraps && words.EndsWith(' ') ? Math.Max(0, _context.LineOffsetX - width) : 0;
    }

    /// <summary>A run of words in the look of this moment. Gives the place behind it.</summary>
    private int Append(string words, Widget parent, int x)
    {
        var label = AcquireLabel();
        if (_context.DecoratorStack.TryPeek(out var decorator))
            decorator.Apply(ref words);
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

    /// <summary>A widget that holds a line or a cell.</summary>
    private Widget AcquireBox(string name, HtmlCell? look)
    {
        var box = look is { HasBackground: true } ? _room.Acquire<SpriteWidget>(name) : _room.Acquire<Widget>(name);
        box.pivot = Pivot.BottomLeft;
        // Behind the words.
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

    /// <summary>Lower things stand on the floor of a line or cell, hang from its top, or halfway.</summary>
    private static void Lift(Widget box, int high, HtmlVerticalAlignment alignment)
    {
        var part = 1 - (int)alignment / 2f;
        foreach (var child in box.Owner.Children)
        {
            var widget = child.Get<Widget>()!;
            var by = MathF.Round(part * (high - widget.height));
            if (by != 0)
                child.Transform.LocalPosition += new Vector3(0, by, 0);
            // Words with a note stand in a box as high as both, and must keep to the note.
            if (widget is Label { overflow: Overflow.ClampContent } noted)
                noted.verticalAlignment = VerticalAlignment.Top + (int)alignment;
        }
    }
}
