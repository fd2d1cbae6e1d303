using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Ui.Room;

/// <summary>Knows which boxes cover each cell of the drawing, so that a tap finds the box under the finger.</summary>
public sealed class IsometricBoard : Component
{
    private BoxGrid? _grid;

    /// <summary>Creates the cells. High boxes are drawn farther up, so there are more cells than in the room.</summary>
    public void Init(Vector3 size)
    {
        var beyond = IsometricTools.ShiftOf(size.Z);
        _grid = new(beyond, (int)size.X, (int)size.Y + beyond);
    }

    /// <summary>Null outside of the grid. If inactive boxes are included, this is the board's own list, otherwise a copy.</summary>
    public List<IsometricBox>? GetBoxListByGrid(int x, int y, bool includeInactive)
    {
        var boxes = _grid?.At(x, y);
        return includeInactive ? boxes : boxes?.FindAll(static box => box.Owner.Active);
    }

    /// <summary>The box that was added last.</summary>
    public IsometricBox? GetBoxByGrid(int x, int y, bool includeInactive) => GetBoxListByGrid(x, y, includeInactive)?.LastOrDefault();

    public bool IsEmptyAt(int x, int y) => GetBoxListByGrid(x, y, includeInactive: true) is not { Count: > 0 };

    public void AddBox(IsometricBox box)
    {
        foreach (var cell in box.GetOccupation())
        {
            if (_grid?.At((int)cell.X, (int)cell.Y) is { } boxes)
                boxes.Add(box);
            else
                Log.Error($"[IsometricGame] Error occured when add box {box.Owner.Name}, the list is null, occupation is {cell}");
        }
    }

    public void RemoveBox(IsometricBox box)
    {
        foreach (var cell in box.GetOccupation())
        {
            if (_grid?.At((int)cell.X, (int)cell.Y) is not { } boxes)
                Log.Error($"[IsometricGame] Error occured when removing box {box.Owner.Name}, the list is null, position is {cell}");
            else if (!boxes.Remove(box))
                Log.Error($"[IsometricGame] Error occured when removing box {box.Owner.Name}, it's not in the list, position is {cell}");
        }
    }

    public void Purge() => _grid?.Purge();
}
