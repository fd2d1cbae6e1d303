using System.Numerics;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// Converts between a room's grid and the plane on which it is drawn. In the grid x runs to the lower right, y to the upper right,
/// and z up. A box that stands one unit higher is drawn at the next cell to the upper left.
/// </summary>
public static class IsometricTools
{
    /// <summary>The number of cells by which a picture is shifted for each unit of height.</summary>
    public const float GRID_HEIGHT_OVERLAP = 1;

    /// <summary>For cells of size 1: a length in the grid, divided by this, gives the length in the drawing.</summary>
    public static readonly float UNIT_SIZE_RATIO = MathF.Sqrt(10) / 4;

    /// <summary>For cells of size 1: the lengths in the drawing of a cell's two edges and of one unit of height.</summary>
    public static readonly Vector3 BOUND_SIZE = new(1, 1, 2 / MathF.Sqrt(5));

    public static readonly Vector3 BOUND_BASE_DIR_X = Vector3.Normalize(new(2, -1, 0));
    public static readonly Vector3 BOUND_BASE_DIR_Y = Vector3.Normalize(new(2, 1, 0));
    public static readonly Vector3 BOUND_BASE_DIR_Z = Vector3.UnitY;

    /// <summary>A matrix with two rows of two numbers, from the grid to the drawing.</summary>
    public static readonly Vector4 MAT_ISO_TO_CART = new(0.70710677f, 0.70710677f, -0.35355338f, 0.35355338f);

    public static readonly Vector4 MAT_CART_TO_ISO = new(0.70710677f, -1.4142135f, 0.70710677f, 1.4142135f);

    public static Vector3 GetBoundSize(float unitSize) => BOUND_SIZE * unitSize;

    public static Vector2 IsoToCartImpl(Vector2 p) => Apply(MAT_ISO_TO_CART, p);

    public static Vector2 CartToIsoImpl(Vector2 p) => Apply(MAT_CART_TO_ISO, p);

    // Keep the order of the multiplications: cells are compared exactly, to the last bit.
    public static Vector3 IsoToCart(float unitSize, Vector3 p)
    {
        var v = IsoToCartImpl(new(p.X, p.Y));
        var k = unitSize / UNIT_SIZE_RATIO;
        return new(v.X * k, v.Y * k + p.Z * BOUND_SIZE.Z * unitSize, 0);
    }

    /// <param name="p">A point of the drawing, with the height that it is meant to have. Heights below the floor count as 0.</param>
    public static Vector3 CartToIso(float unitSize, Vector3 p)
    {
        var v = CartToIsoImpl(new(p.X, p.Y)) * (UNIT_SIZE_RATIO / unitSize);
        return p.Z > 0 ? new(v.X + p.Z * GRID_HEIGHT_OVERLAP, v.Y - p.Z * GRID_HEIGHT_OVERLAP, p.Z) : new(v, 0);
    }

    /// <summary>Returns where a cell of a box is after mirroring the box.</summary>
    public static Vector3 FlipBoxPoint(Vector3 bound, Vector3 p) => new(bound.X - p.Y - 1, bound.Y - p.X - 1, p.Z);

    /// <summary>Whether the base of a lies within that of b.</summary>
    public static bool BoxInner(IsometricBox a, IsometricBox b) => BoxInner(a.isoPosition, b.isoPosition, a.bound, b.bound);

    /// <summary>Whether the bases of the two don't overlap. They may touch.</summary>
    public static bool BoxOuter(IsometricBox a, IsometricBox b) => BoxOuter(a.isoPosition, b.isoPosition, a.bound, b.bound);

    /// <summary>Whether the bases of the two overlap, and that of a doesn't lie within that of b.</summary>
    public static bool BoxOverlapped(IsometricBox a, IsometricBox b) => BoxOverlapped(a.isoPosition, b.isoPosition, a.bound, b.bound);

    public static bool BoxInner(Vector3 posA, Vector3 posB, Vector3 bdA, Vector3 bdB) =>
        posA.X >= posB.X && posA.Y >= posB.Y && posA.X + bdA.X <= posB.X + bdB.X && posA.Y + bdA.Y <= posB.Y + bdB.Y;

    public static bool BoxOuter(Vector3 posA, Vector3 posB, Vector3 bdA, Vector3 bdB) =>
        posA.X + bdA.X <= posB.X || posA.Y + bdA.Y <= posB.Y || posA.X >= posB.X + bdB.X || posA.Y >= posB.Y + bdB.Y;

    public static bool BoxOverlapped(Vector3 posA, Vector3 posB, Vector3 bdA, Vector3 bdB) =>
        !BoxInner(posA, posB, bdA, bdB) && !BoxOuter(posA, posB, bdA, bdB);

    public static bool OcclusionOverlapped(IsometricBox a, IsometricBox b) => GridsOverlapped(a.GetOcclusion(true), b.GetOcclusion(true));

    /// <summary>Whether some cell is in both lists. False if one of them is null.</summary>
    public static bool GridsOverlapped(Vector2[]? grid1, Vector2[]? grid2)
    {
        if (grid1 is null || grid2 is null)
            return false;
        foreach (var cell in grid1)
        {
            foreach (var other in grid2)
            {
                if (cell == other)
                    return true;
            }
        }
        return false;
    }

    /// <summary>The number of cells by which a box at this height is shifted in the drawing, rounded up.</summary>
    internal static int ShiftOf(float height) => (int)MathF.Ceiling(GRID_HEIGHT_OVERLAP * height);

    private static Vector2 Apply(Vector4 rows, Vector2 p) => new(p.X * rows.X + p.Y * rows.Y, p.X * rows.Z + p.Y * rows.W);
}
