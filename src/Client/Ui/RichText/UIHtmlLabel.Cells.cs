using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

// Cells stand side by side from the beginning of their line mark on, so columns meet from line to line. Nothing wraps in them.
public sealed partial class UIHtmlLabel
{
    private static readonly HtmlChunkTag _noTag = new();

    private Widget? _cell;

    /// <summary>Stands for the line mark that an author left out around a cell. It ends with the line.</summary>
    private HtmlLine? _impliedLine;

    private void ResolveCell(HtmlChunkTag tag)
    {
        if (!tag.IsClosing)
        {
            if (_context.LineStack.Count == 0)
                ImplyLine();
            var opened = ObjectPool<HtmlCell>.Acquire();
            opened.Parse(tag);
            NewCell(opened);
            opened.Apply(_context);
        }
        else if (_context.CellStack.Count > 0)
        {
            EndCell();
            _context.CellStack.Pop().Dispose();
        }
    }

    private void NewCell(HtmlCell opened)
    {
        if (_cell is not null)
        {
            Log.Warning("end the current cell first", this);
            EndCell();
        }
        _context.CellStack.Push(opened);
        _cell = AcquireBox("Cell", opened);
        _context.CellOffsetX = 0;
    }

    private void EndCell()
    {
        if (_cell is not { } cell || !_context.CellStack.TryPeek(out var look))
        {
            Log.Error("no cell to end", this);
            return;
        }
        _cell = null;
        // Its line mark may have ended before it: then it stands behind what is there.
        var x = _context.LineStack.TryPeek(out var line) ? line.OffsetX : _context.LineOffsetX;
        var free = look.Width == 0 ? 0 : look.Width - _context.CellOffsetX;
        Shift(cell, look.Alignment switch { HtmlAlignment.Right => free, HtmlAlignment.Center => free / 2, _ => 0 });
        (cell.width, cell.height) = (look.Width == 0 ? _context.CellOffsetX : look.Width, HighestIn(cell));
        Lift(cell, cell.height, look.VerticalAlignment);
        Place(cell, _line!, (int)MathF.Round(x));
        x += look.FloatWidth > 1 ? look.FloatWidth : cell.width;
        line?.OffsetX = x;
        (_context.LineOffsetX, _lineIsBlank, _overhang) = ((int)MathF.Round(x), false, 0);
    }

    private void ImplyLine()
    {
        var implied = ObjectPool<HtmlLine>.Acquire();
        implied.Parse(_noTag);
        OpenLine(implied);
        _impliedLine = implied;
    }

    private void EndImpliedLine()
    {
        if (_impliedLine is not null && _context.LineStack.TryPeek(out var line) && line == _impliedLine)
            _context.LineStack.Pop().Dispose();
        _impliedLine = null;
    }

    private void ResolveImage(HtmlChunkTag tag, float marks)
    {
        using var look = ObjectPool<HtmlImage>.Acquire();
        look.Parse(tag);
        var image = _room.Acquire<SpriteWidget>("Image");
        image.pivot = Pivot.BottomLeft;
        var x = 0;
        if (!look.Draw(image, _context) || _cell is null && !FindRoom(image.width, marks, out x))
        {
            _room.Recycle(image);
            return;
        }
        if (_context.LinkStack.TryPeek(out var link))
            link.Apply(image.Owner);
        if (_cell is not null)
        {
            Place(image, _cell, _context.CellOffsetX);
            _context.CellOffsetX += image.width;
            return;
        }
        Place(image, _line!, x);
        (_context.LineOffsetX, _lineIsBlank, _overhang) = (x + image.width, false, 0);
    }

    /// <summary>Where on this line or the next a picture goes; false when it fits on neither.</summary>
    private bool FindRoom(int wide, float marks, out int x)
    {
        x = _context.LineOffsetX + Gap;
        var room = Room;
        if (!Wraps)
            return overflow != Overflow.ClampContent || wide <= room;
        if (wide + (_lineIsBlank ? 0 : marks) <= room)
            return true;
        if (wide > width)
            return false;
        // Behind an indent it may be too wide for any line: it stands out then.
        if (!_lineIsBlank)
            ResolveBreak();
        x = _context.LineOffsetX;
        return true;
    }

    private static void Shift(Widget cell, int by)
    {
        if (by == 0)
            return;
        foreach (var child in cell.Owner.Children)
            child.Transform.LocalPosition += new Vector3(by, 0, 0);
    }
}
