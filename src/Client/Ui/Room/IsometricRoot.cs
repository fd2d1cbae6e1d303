using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// A room and the boxes in it. Finds the order in which they have to be drawn, and whether their positions are allowed at all.
/// </summary>
public sealed class IsometricRoot : Component
{
    /// <summary>The result of comparing two boxes that can't both stand where they are.</summary>
    public const int BOX_COMP_ERR_CODE = -2;

    /// <summary>A box with its cells, computed once for all comparisons.</summary>
    private readonly record struct BoxCells(IsometricBox Box, Vector3 Position, Vector3 Size, Vector2[] Floor, Vector2[] Shadows);

    /// <summary><c>IsometricOutline</c> draws the grid of the room.</summary>
    public bool debug;

    /// <summary>The number of cells along x and y, and the height of the room.</summary>
    public Vector3 size;

    /// <summary>The length of a cell's edge in the drawing.</summary>
    public float unitSize = 1;

    /// <summary>Floors, carpets, and what is on the walls.</summary>
    public List<IsometricBox> borderList { get; private set; } = [];

    public List<IsometricBox> boxList { get; private set; } = [];

    public void Init(Vector3 size)
    {
        this.size = size;
        borderList = [];
        boxList = [];
    }

    public void AddBox(IsometricBox box) => ListOf(box).Add(box);

    /// <summary>Removes a box, which keeps its reference to the room. <see cref="AddBox"/> brings it back.</summary>
    public void RemoveBox(IsometricBox box) => ListOf(box).Remove(box);

    /// <summary>
    /// Returns all boxes in drawing order, or null if their positions are not allowed. Boxes that would each have to be drawn
    /// before the next, in a circle, are missing at the end.
    /// </summary>
    /// <param name="pBorderList">Is sorted as well: first floors and wallpapers, then carpets and decoration.</param>
    public IsometricBox?[]? SortBox(List<IsometricBox> pBorderList, List<IsometricBox> pBoxList)
    {
        IsometricBox[] border = [.. pBorderList.OrderBy(static box => box.term is BoxTerm.Floor or BoxTerm.Wallpaper ? 0 : 1)];
        pBorderList.Clear();
        pBorderList.AddRange(border);
        if (!AreApartOnWalls(Array.FindAll(border, static box => box.term == BoxTerm.Walldecor)) || !pBoxList.TrueForAll(IsInside))
            return null;

        var sorted = new IsometricBox?[border.Length + pBoxList.Count];
        border.CopyTo(sorted, 0);
        return Sort([.. pBoxList.Select(Measure)], sorted.AsSpan(border.Length)) ? sorted : null;
    }

    private List<IsometricBox> ListOf(IsometricBox box) => box.term is >= BoxTerm.Floor and <= BoxTerm.Walldecor ? borderList : boxList;

    private bool IsInside(IsometricBox box)
    {
        var (corner, end) = (box.isoPosition, box.isoPosition + box.bound);
        return corner is { X: >= 0, Y: >= 0 } && end.X <= size.X && end.Y <= size.Y;
    }

    private static BoxCells Measure(IsometricBox box) => new(box, box.isoPosition, box.bound, box.GetOcclusion(true), box.GetShadows(true));

    /// <summary>Sorts boxes by drawing order. Returns false if two of them can't both stand where they are.</summary>
    private static bool Sort(BoxCells[] boxes, Span<IsometricBox?> sorted)
    {
        var inFront = new bool[boxes.Length, boxes.Length];
        var waitsFor = new int[boxes.Length];
        var next = new Queue<int>();
        for (var a = 0; a < boxes.Length; a++)
        {
            for (var b = a + 1; b < boxes.Length; b++)
            {
                var order = BoxCompare(boxes[a], boxes[b]);
                if (order == BOX_COMP_ERR_CODE)
                    return false;
                if (order == 0)
                    continue;
                var (front, back) = order > 0 ? (a, b) : (b, a);
                inFront[front, back] = true;
                waitsFor[front]++;
            }
            if (waitsFor[a] == 0)
                next.Enqueue(a);
        }
        for (var count = 0; next.TryDequeue(out var drawn); count++)
        {
            sorted[count] = boxes[drawn].Box;
            for (var i = 0; i < boxes.Length; i++)
            {
                if (inFront[i, drawn] && --waitsFor[i] == 0)
                    next.Enqueue(i);
            }
        }
        return true;
    }

    /// <summary>Returns 1 if a has to be drawn after b, −1 if before, 0 if it makes no difference.</summary>
    private static int BoxCompare(in BoxCells a, in BoxCells b) =>
        IsometricTools.BoxOuter(a.Position, b.Position, a.Size, b.Size) ? BoxCompareUnoverlapped(a, b) : BoxCompareOverlapped(a.Box, b.Box);

    private static int BoxCompareUnoverlapped(in BoxCells a, in BoxCells b) =>
        IsometricTools.GridsOverlapped(a.Shadows, b.Floor) ? 1
        : IsometricTools.GridsOverlapped(b.Shadows, a.Floor) ? -1
        : 0;

    private static int BoxCompareOverlapped(IsometricBox a, IsometricBox b) => (a.term, b.term) switch
    {
        (BoxTerm.Dynamic, _) when IsometricTools.BoxInner(a, b) => 1,
        (_, BoxTerm.Dynamic) when IsometricTools.BoxInner(b, a) => -1,
        (BoxTerm.OnDesk, BoxTerm.Desk) when b.CanPlacedOn(a) => 1,
        (BoxTerm.Desk, BoxTerm.OnDesk) when a.CanPlacedOn(b) => -1,
        _ => BOX_COMP_ERR_CODE,
    };

    /// <summary>Returns false if two pieces of decoration on the same wall overlap. Only their positions along the wall count.</summary>
    private static bool AreApartOnWalls(IsometricBox[] decor)
    {
        for (var i = 0; i < decor.Length; i++)
        {
            for (var j = i + 1; j < decor.Length; j++)
            {
                var (p, q, sizeP, sizeQ) = (decor[i].isoPosition, decor[j].isoPosition, decor[i].bound, decor[j].bound);
                if (sizeP.X == 0 && sizeQ.X == 0 && Overlap(p.Y, sizeP.Y, q.Y, sizeQ.Y) || sizeP.Y == 0 && sizeQ.Y == 0 && Overlap(p.X, sizeP.X, q.X, sizeQ.X))
                    return false;
            }
        }
        return true;
    }

    private static bool Overlap(float p, float lengthP, float q, float lengthQ) => p == q || (p < q ? q < p + lengthP : p < q + lengthQ);
}
