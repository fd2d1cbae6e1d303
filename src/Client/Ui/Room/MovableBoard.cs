using System.Numerics;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Room;

/// <summary>Knows which cells of the floor are free for somebody who walks through the room.</summary>
public sealed class MovableBoard
{
    private BoxGrid? _grid;

    public void Init(Vector3 size) => _grid = new(0, (int)size.X, (int)size.Y);

    /// <summary>Null outside of the room.</summary>
    public List<IsometricBox>? GetBoxListByGrid(int x, int y) => _grid?.At(x, y);

    public IsometricBox? GetBoxByGrid(int x, int y) => GetBoxListByGrid(x, y)?.LastOrDefault();

    public void Recalculate(List<IsometricBox> list)
    {
        Purge();
        list.ForEach(AddBox);
    }

    /// <param name="dismissDynamic">True ignores boxes that move: they block nobody.</param>
    public bool IsMovableAt(int x, int y, bool dismissDynamic) =>
        GetBoxListByGrid(x, y) is { } boxes && boxes.TrueForAll(box => dismissDynamic && box.term == BoxTerm.Dynamic);

    public void Purge() => _grid?.Purge();

    private void AddBox(IsometricBox box)
    {
        if (box.term is BoxTerm.Floor or BoxTerm.Carpet)
            return;
        foreach (var cell in box.GetOcclusion(true))
        {
            if (GetBoxListByGrid((int)cell.X, (int)cell.Y) is { } boxes)
                boxes.Add(box);
            else
                Log.Error($"[IsometricGame] Error occured when add box {box.Owner.Name}, the list is null, occlusion is {cell}");
        }
    }
}
