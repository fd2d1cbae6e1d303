/*
 * Redraws its lines in each late frame from the current state of the room, so nothing has to
 * report a change. The grid and the boxes both go through Draw, which takes the next renderer from
 * a shared list and creates one only when the list is used up. The count of used lines therefore
 * has to return to zero before drawing, and the rest is switched off afterwards.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// An aid for editors, next to an <see cref="IsometricRoot"/>: draws the grid of the room, and the edges of boxes whose "debug" is set.
/// </summary>
public sealed class IsometricOutline : Component
{
    private const float Width = 1.5f;
    private static readonly Color _green = new(0.3f, 0.9f, 0.4f);
    private static readonly Color _faint = new(1, 1, 1, 0.25f);

    private readonly List<LineRenderer> _lines = [];
    /// <summary>
    /// How many entries of the list this frame has taken; those from this index on are free.
    /// </summary>
    private int _used;

    protected override void OnLateFrame()
    {
        _used = 0;
        var root = Get<IsometricRoot>()!;
        if (root.debug)
            DrawGrid(root);
        foreach (var box in root.borderList.Concat(root.boxList))
        {
            if (box.debug)
                DrawBox(root, box);
        }
        // Hides what an earlier frame drew and this one did not need: after 30 lines and then 18,
        // entries 18 to 29 go dark but stay for reuse.
        for (var i = _used; i < _lines.Count; i++)
            _lines[i].Enabled = false;
    }

    /// <summary>Draws the grid, including the cells above the room in which high boxes appear.</summary>
    private void DrawGrid(IsometricRoot root)
    {
        // Columns extend to the left and rows upward by this shift. With a room of 8 by 7 and a
        // shift of 2, x runs from −2 to 8 and y from 0 to 9.
        var beyond = IsometricTools.ShiftOf(root.size.Z);
        for (var x = -beyond; x <= root.size.X; x++)
            Draw(_faint, At(x, 0), At(x, root.size.Y + beyond));
        for (var y = 0; y <= root.size.Y + beyond; y++)
            Draw(_faint, At(-beyond, y), At(root.size.X, y));

        Vector3 At(float x, float y) => root.Transform.ToWorld(IsometricTools.IsoToCart(root.unitSize, new(x, y, 0)));
    }

    private void DrawBox(IsometricRoot root, IsometricBox box)
    {
        // The size after mirroring is used, so a mirrored box of 2 by 1 is outlined as 1 by 2.
        // Height is the same either way.
        var x = IsometricTools.BOUND_BASE_DIR_X * root.unitSize * box.bound.X;
        var y = IsometricTools.BOUND_BASE_DIR_Y * root.unitSize * box.bound.Y;
        var z = IsometricTools.BOUND_BASE_DIR_Z * root.unitSize * IsometricTools.BOUND_SIZE.Z * box.boundRaw.Z;
        Vector3[] floor = [Vector3.Zero, x, x + y, y];
        for (var i = 0; i < floor.Length; i++)
        {
            // The remainder joins the last corner to the first. Each pass draws one floor edge,
            // the top edge above it and one upright, twelve lines per box.
            var next = floor[(i + 1) % floor.Length];
            Draw(_green, box.Transform.ToWorld(floor[i]), box.Transform.ToWorld(next));
            Draw(_green, box.Transform.ToWorld(floor[i] + z), box.Transform.ToWorld(next + z));
            Draw(_green, box.Transform.ToWorld(floor[i]), box.Transform.ToWorld(floor[i] + z));
        }
    }

    private void Draw(Color color, Vector3 from, Vector3 to)
    {
        if (_used == _lines.Count)
            _lines.Add(new SceneObject("Line", Owner).Add<LineRenderer>(static line => (line.Width, line.SortingOrder) = (Width, 1)));
        var line = _lines[_used++];
        (line.Enabled, line.Positions, line.Colors) = (true, [from, to], new(color));
    }
}
