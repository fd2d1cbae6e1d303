namespace Zvk.Engine.Text;

/// <summary>Packs small pictures in rows. A row takes pictures of its own height or slightly less.</summary>
public sealed class Shelves(int width)
{
    private readonly List<Shelf> _shelves = [];
    private int _top;

    public void Clear()
    {
        _shelves.Clear();
        _top = 0;
    }

    public bool TryPlace(int itemWidth, int itemHeight, int limit, out int x, out int y)
    {
        for (var i = _shelves.Count - 1; i >= 0; i--)
        {
            var shelf = _shelves[i];
            if (shelf.Height < itemHeight || shelf.Height > itemHeight * 5 / 4 + 2 || shelf.Used + itemWidth > width)
                continue;
            (x, y) = (shelf.Used, shelf.Y);
            _shelves[i] = shelf with { Used = shelf.Used + itemWidth };
            return true;
        }
        (x, y) = (0, _top);
        // Rounded up, so that glyphs that are slightly higher fit as well.
        var height = (itemHeight + 3) & ~3;
        if (_top + height > limit)
            return false;
        _shelves.Add(new(_top, height, itemWidth));
        _top += height;
        return true;
    }

    private readonly record struct Shelf(int Y, int Height, int Used);
}
