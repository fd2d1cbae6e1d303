/*
 * Redraws the helper lines from scratch in each late frame, between Begin and End of one HelpLines
 * object made as a child. The root's flag decides about the grid and each box's own flag about its
 * edges, so either can show alone. Grid points reach the world through the root's transform, box
 * corners through the box's own.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Ui.Room;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// An aid for editors, next to an <see cref="IsometricRoot"/>: draws the grid of the room, and the edges of boxes whose "debug" is set.
/// </summary>
public sealed class IsometricOutline : Component
{
    private static readonly Color _green = new(0.3f, 0.9f, 0.4f);
    private static readonly Color _faint = new(1, 1, 1, 0.25f);

    private HelpLines _lines = null!;

    protected override void OnCreated() => _lines = new SceneObject("HelpLines", Owner).Add<HelpLines>(static lines =>
        (lines.Width, lines.SortingLayer) = (1.5f, GameLogic.g_SCREEN_EFFECT_FRONT));

    protected override void OnLateFrame()
    {
        _lines.Begin();
        var root = Get<IsometricRoot>()!;
        if (root.debug)
            DrawGrid(root);
        foreach (var box in root.borderList.Concat(root.boxList))
        {
            if (box.debug)
                DrawBox(root, box);
        }
        _lines.End();
    }

    /// <summary>Draws the grid, including the cells above the room in which high boxes appear.</summary>
    private void DrawGrid(IsometricRoot root)
    {
        _lines.Color = _faint;
        var beyond = IsometricTools.ShiftOf(root.size.Z);
        // With a size of 4 by 3 and a shift of 2, x runs from −2 to 4 and y from 0 to 5. Both ends
        // count, since n cells have n + 1 border lines.
        for (var x = -beyond; x <= root.size.X; x++)
            _lines.Line(At(x, 0), At(x, root.size.Y + beyond));
        for (var y = 0; y <= root.size.Y + beyond; y++)
            _lines.Line(At(-beyond, y), At(root.size.X, y));

        Vector3 At(float x, float y) => root.Transform.ToWorld(IsometricTools.IsoToCart(root.unitSize, new(x, y, 0)));
    }

    private void DrawBox(IsometricRoot root, IsometricBox box)
    {
        _lines.Color = _green;
        var x = IsometricTools.BOUND_BASE_DIR_X * root.unitSize * box.bound.X;
        var y = IsometricTools.BOUND_BASE_DIR_Y * root.unitSize * box.bound.Y;
        // Unlike the two sides, the height comes from boundRaw and is also scaled by BOUND_SIZE.Z.
        var z = IsometricTools.BOUND_BASE_DIR_Z * root.unitSize * IsometricTools.BOUND_SIZE.Z * box.boundRaw.Z;
        Vector3[] floor = [Vector3.Zero, x, x + y, y];
        // The remainder leads from the last corner back to the first; four passes of three lines
        // give the box's 12 edges.
        for (var i = 0; i < floor.Length; i++)
        {
            var next = floor[(i + 1) % floor.Length];
            _lines.Line(box.Transform.ToWorld(floor[i]), box.Transform.ToWorld(next));
            _lines.Line(box.Transform.ToWorld(floor[i] + z), box.Transform.ToWorld(next + z));
            _lines.Line(box.Transform.ToWorld(floor[i]), box.Transform.ToWorld(floor[i] + z));
        }
    }
}
