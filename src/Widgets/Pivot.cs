using System.Numerics;

namespace Zvk.Widgets;

/// <summary>The point of a widget that lies at its object's position. The values go row by row from the top.</summary>
public enum Pivot
{
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
}

public static class Pivots
{
    /// <summary>0 left, 1 centre, 2 right.</summary>
    public static int Column(this Pivot pivot) => (int)pivot % 3;

    /// <summary>0 top, 1 centre, 2 bottom.</summary>
    public static int Row(this Pivot pivot) => (int)pivot / 3;

    /// <summary>The pivot as a share of width and height: (0, 0) is the lower left corner, (1, 1) the upper right.</summary>
    public static Vector2 Part(this Pivot pivot) => new(pivot.Column() / 2f, 1 - pivot.Row() / 2f);
}
