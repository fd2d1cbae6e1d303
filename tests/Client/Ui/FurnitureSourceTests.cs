/*
 * Checks that WithCells writes a cell list into the template's own IsometricBox: it adds the box
 * if only a child has one, replaces old cells, and keeps a missing last line break or Windows line
 * ends as they were.
 */
using Zvk.Client.Ui.Room;

namespace Zvk.Tests.Client.Ui;

public class FurnitureSourceTests
{
    [Theory]
    [InlineData("one that had none", "bed < Piece\n  Picture\n    [IsometricBox]\n      cells:\n", "bed < Piece\n  [IsometricBox]\n    cells:\n      - 1 -2\n  Picture\n    [IsometricBox]\n      cells:\n")]
    [InlineData("the last line", "bed\n  [IsometricBox]\n    cells:\n      - 0 0", "bed\n  [IsometricBox]\n    cells:\n      - 1 -2")]
    [InlineData("another system's lines", "bed\r\n  [IsometricBox]\r\n    debug: no\r\n", "bed\r\n  [IsometricBox]\r\n    debug: no\r\n    cells:\r\n      - 1 -2\r\n")]
    public void Cells_find_their_place_in_a_template(string why, string before, string after) =>
        Assert.True(FurnitureSource.WithCells(before, "cells", [new(1, -2)]) == after, why);
}
