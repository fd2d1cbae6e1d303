namespace Zvk.Client.Ui.Room;

/// <summary>Lists the boxes on each cell of a grid, in the order in which they were added.</summary>
/// <param name="left">How many columns lie before column 0.</param>
internal sealed class BoxGrid(int left, int columns, int rows)
{
    private readonly List<IsometricBox>?[] _cells = new List<IsometricBox>?[(left + columns) * rows];

    /// <summary>Returns null outside of the grid.</summary>
    public List<IsometricBox>? At(int x, int y) =>
        x < -left || x >= columns || y < 0 || y >= rows ? null : _cells[(x + left) * rows + y] ??= [];

    public void Purge()
    {
        foreach (var boxes in _cells)
            boxes?.Clear();
    }
}
