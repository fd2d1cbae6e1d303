using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Lists;

// Lays out all children at once: from one end of the list, or around one of its items.
public partial class ReuseTable
{
    /// <summary>Lays the children out from the end that the scroll view's pivot names.</summary>
    public virtual void WrapStaticData()
    {
        _awaited = null;
        SwitchChildren();
        if (_view is not { canMoveVertically: true } || _view.contentPivot.Row() == 1)
            return;
        if (_view.contentPivot.Row() == 2)
            LayOutUpward();
        else
            LayOutDownward();
        (_first, _last) = (0, Count - 1);
    }

    /// <summary>
    /// Shows an item in a child, which keeps its position, and the neighbouring items around it. How many depends on what is in
    /// view, so an inactive list is laid out again once it is active.
    /// </summary>
    public void WrapDataMinDistance(Transform center, int centerIndexOfDataCount)
    {
        _awaited = IsActive ? null : (center, centerIndexOfDataCount);
        SwitchChildren();
        if (!center.Owner.Active || _panel is null)
            return;
        var middle = center.Owner.SiblingIndex;
        Show(middle, centerIndexOfDataCount);
        var below = FillBelow(middle, centerIndexOfDataCount, dataCount - 1, stopsOutOfView: true);
        var ring = isFullAndNeedReuse ? Count : dataCount;
        _last = (middle + below) % ring;
        var above = FillAbove(middle, centerIndexOfDataCount);
        _index = centerIndexOfDataCount - above;
        _first = (middle - above + ring) % ring;
        // At the beginning of the list fewer children are needed above: the rest goes on below.
        if (_index == 0 && below + above + 1 < ring)
            _last = (_last + FillBelow(_last, centerIndexOfDataCount + below, dataCount - 1, stopsOutOfView: false)) % ring;
        _view?.InvalidateBounds();
    }

    private void LayOutDownward()
    {
        var y = 0f;
        for (var i = 0; i < Count; i++)
        {
            if (i > 0)
                y -= 2 * padding.Y + Height(i - 1);
            Put(i, y);
            Show(i, i);
        }
        _index = 0;
    }

    private void LayOutUpward()
    {
        var lowest = Count - 1;
        for (; lowest >= 0 && !Owner.Children[lowest].Active; lowest--)
            Place(lowest).LocalPosition = Vector3.Zero;
        var y = 0f;
        for (var i = lowest; i >= 0; i--)
        {
            Show(i, dataCount - 1 - (lowest - i));
            y += 2 * padding.Y + Height(i);
            Put(i, y);
        }
        _index = Math.Max(0, dataCount - Count);
    }

    /// <summary>
    /// Fills the children after <paramref name="from"/> with the items after <paramref name="item"/>. Returns how many it has filled.
    /// </summary>
    private int FillBelow(int from, int item, int lastItem, bool stopsOutOfView)
    {
        var filled = 0;
        var (y, height) = (Y(from), Height(from));
        for (var child = Next(from); item < lastItem && child != from && (stopsOutOfView || child != _first); child = Next(child))
        {
            if (!Owner.Children[child].Active)
                continue;
            y -= 2 * padding.Y + height;
            Put(child, y);
            Show(child, ++item);
            height = Height(child);
            filled++;
            if (stopsOutOfView && !IsVisible(child))
                break;
        }
        return filled;
    }

    private int FillAbove(int from, int item)
    {
        var filled = 0;
        var y = Y(from);
        for (var child = Previous(from); item > 0 && child != _last; child = Previous(child))
        {
            if (!Owner.Children[child].Active)
                continue;
            Show(child, --item);
            y += 2 * padding.Y + Height(child);
            Put(child, y);
            filled++;
        }
        return filled;
    }
}
