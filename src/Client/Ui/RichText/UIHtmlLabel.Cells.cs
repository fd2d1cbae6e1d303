using System.Numerics;
using Zvk.Engine.Platform;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.RichText;

// Cells stand side by side, beginning at the start of their line tag, so that columns match from line to line. Text in cells never wraps.
public sealed partial class UIHtmlLabel
{
    private static readonly HtmlChunkTag _noTag = new();

    private Widget? _cell;

    /// <summary>Replaces the line tag that is missing around a cell. It ends with the line.</summary>
    private HtmlLine? _impliedLine;

    private void ResolveCell(HtmlChunkTag tag)
    {
        if (!tag.IsClosing)
        {
            if (_context.LineStack.Count == 0)
                OpenImpliedLine();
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
        // The line tag may have ended before the cell. The cell then follows what is on the line.
        var x = _context.LineStack.TryPeek(out var line) ? line.OffsetX : _context.LineOffsetX;
        var free = look.Width == 0 ? 0 : look.Width - _context.CellOffsetX;
        MoveChildren(cell, look.Alignment switch { HtmlAlignment.Right => free, HtmlAlignment.Center => free / 2, _ => 0 });
        (cell.width, cell.height) = (look.Width == 0 ? _context.CellOffsetX : look.Width, HighestIn(cell));
        AlignVertically(cell, cell.height, look.VerticalAlignment);
        Place(cell, _line!, (int)MathF.Round(x));
        x += look.FloatWidth > 1 ? look.FloatWidth : cell.width;
        line?.OffsetX = x;
        (_context.LineOffsetX, _lineIsBlank, _overhang) = ((int)MathF.Round(x), false, 0);
    }

    private void OpenImpliedLine()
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

    private void ResolveImage(HtmlChunkTag tag, float punctuation)
    {
        using var look = ObjectPool<HtmlImage>.Acquire();
        look.Parse(tag);
        var image = _room.Acquire<SpriteWidget>("Image");
        image.pivot = Pivot.BottomLeft;
        var x = 0;
        if (!look.Draw(image, _context) || _cell is null && !FindPlace(image.width, punctuation, out x))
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

    /// <summary>
    /// Finds the x of a picture on this line, or on a new one if it needs more room. Returns false if it fits on neither.
    /// </summary>
    private bool FindPlace(int imageWidth, float punctuation, out int x)
    {
        x = _context.LineOffsetX + Spacing;
        var room = FreeWidth;
        if (!Wraps)
            return overflow != Overflow.ClampContent || imageWidth <= room;
        if (imageWidth + (_lineIsBlank ? 0 : punctuation) <= room)
            return true;
        if (imageWidth > width)
            return false;
        // After an indent the picture may be too wide for any line. It then reaches over the edge.
        if (!_lineIsBlank)
            ResolveBreak();
        x = _context.LineOffsetX;
        return true;
    }

    private static void MoveChildren(Widget cell, int by)
    {
        if (by == 0)
            return;
        foreach (var child in cell.Owner.Children)
            child.Transform.LocalPosition += new Vector3(by, 0, 0);
    }
}
