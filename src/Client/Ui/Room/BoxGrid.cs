namespace Zvk.Client.Ui.Room;

/// <summary>For each cell of a grid, the boxes on it, the last one on top.</summary>
/// <param name="left">How many columns lie before column 0.</param>
internal sealed class BoxGrid(int left, int columns, int rows)
{
    private readonly List<IsometricBox>?[] _cells = new List<IsometricBox>?[(left + columns) * rows];

    /// <summary>Null outside.</summary>
    public List<IsometricBox>? At(int x, int y) =>
        x < -left || x >= columns || y < 0 || y >= rows ? null : _cells[(x + left) * rows + y] ??= [];

    public void Purge()
    {
        foreach (var boxes in _cells)
            boxes?.Clear();
    }
}
