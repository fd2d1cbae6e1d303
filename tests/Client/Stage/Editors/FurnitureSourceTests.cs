/*
 * Checks that WithCells writes a list of cells into the text of a furniture template and leaves
 * the other lines as they are.
 */
using Zvk.Client.Stage.Editors;

namespace Zvk.Tests.Client.Stage.Editors;

public class FurnitureSourceTests
{
    /// <summary>
    /// The block below Picture has the same name but lies deeper, so it must stay empty. Old cells
    /// are replaced, no line end is added to a last line without one, and \r\n is kept for new
    /// lines.
    /// </summary>
    [Theory]
    [InlineData("a template without cells", "bed < Piece\n  Picture\n    [IsometricBox]\n      cells:\n", "bed < Piece\n  [IsometricBox]\n    cells:\n      - 1 -2\n  Picture\n    [IsometricBox]\n      cells:\n")]
    [InlineData("cells in the last line", "bed\n  [IsometricBox]\n    cells:\n      - 0 0", "bed\n  [IsometricBox]\n    cells:\n      - 1 -2")]
    [InlineData("line ends of Windows", "bed\r\n  [IsometricBox]\r\n    debug: no\r\n", "bed\r\n  [IsometricBox]\r\n    debug: no\r\n    cells:\r\n      - 1 -2\r\n")]
    public void The_cells_of_a_piece_of_furniture_are_written_into_its_template(string name, string before, string after) =>
        Assert.True(FurnitureSource.WithCells(before, "cells", [new(1, -2)]) == after, name);
}
