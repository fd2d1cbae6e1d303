using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// A room and the boxes in it. Finds the order in which they are drawn, and with it whether they can stand like that at all.
/// </summary>
public sealed class IsometricRoot : Component
{
    /// <summary>What two boxes compare to that can't both be where they are.</summary>
    public const int BOX_COMP_ERR_CODE = -2;

    /// <summary>A box with its cells, which all others are compared with.</summary>
    private readonly record struct Standing(IsometricBox Box, Vector3 Position, Vector3 Size, Vector2[] Floor, Vector2[] Shadows);

    /// <summary>An editor draws its grid.</summary>
    public bool debug;

    /// <summary>Cells along x and y, and how high things may stand.</summary>
    public Vector3 size;

    /// <summary>How long the edge of a cell is drawn.</summary>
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

    /// <summary>The box still knows the room: it comes back by <see cref="AddBox"/>.</summary>
    public void RemoveBox(IsometricBox box) => ListOf(box).Remove(box);

    /// <summary>
    /// All boxes in the order in which they are drawn; null when they can't stand like that. Those that would each have to be
    /// drawn before the next, in a circle, are missing at the end.
    /// </summary>
    /// <param name="pBorderList">Is put in order: what covers floor and walls, then what lies and hangs on them.</param>
    public IsometricBox?[]? SortBox(List<IsometricBox> pBorderList, List<IsometricBox> pBoxList)
    {
        IsometricBox[] border = [.. pBorderList.OrderBy(static box => box.term is BoxTerm.Floor or BoxTerm.Wallpaper ? 0 : 1)];
        pBorderList.Clear();
        pBorderList.AddRange(border);
        if (!HangApart(Array.FindAll(border, static box => box.term == BoxTerm.Walldecor)) || !pBoxList.TrueForAll(IsInside))
            return null;

        var sorted = new IsometricBox?[border.Length + pBoxList.Count];
        border.CopyTo(sorted, 0);
        return Sort([.. pBoxList.Select(Look)], sorted.AsSpan(border.Length)) ? sorted : null;
    }

    private List<IsometricBox> ListOf(IsometricBox box) => box.term is >= BoxTerm.Floor and <= BoxTerm.Walldecor ? borderList : boxList;

    private bool IsInside(IsometricBox box)
    {
        var (corner, end) = (box.isoPosition, box.isoPosition + box.bound);
        return corner is { X: >= 0, Y: >= 0 } && end.X <= size.X && end.Y <= size.Y;
    }

    private static Standing Look(IsometricBox box) => new(box, box.isoPosition, box.bound, box.GetOcclusion(true), box.GetShadows(true));

    /// <summary>False when two can't be where they are.</summary>
    private static bool Sort(Standing[] boxes, Span<IsometricBox?> sorted)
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

    /// <summary>1 when a is drawn after b, −1 before it, 0 when it makes no difference.</summary>
    private static int BoxCompare(in Standing a, in Standing b) =>
        IsometricTools.BoxOuter(a.Position, b.Position, a.Size, b.Size) ? BoxCompareUnoverlapped(a, b) : BoxCompareOverlapped(a.Box, b.Box);

    private static int BoxCompareUnoverlapped(in Standing a, in Standing b) =>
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

    /// <summary>Of what hangs on the same wall, only places along it count.</summary>
    private static bool HangApart(IsometricBox[] decor)
    {
        for (var i = 0; i < decor.Length; i++)
        {
            for (var j = i + 1; j < decor.Length; j++)
            {
                var (p, q, sizeP, sizeQ) = (decor[i].isoPosition, decor[j].isoPosition, decor[i].bound, decor[j].bound);
                if (sizeP.X == 0 && sizeQ.X == 0 && Meet(p.Y, sizeP.Y, q.Y, sizeQ.Y) || sizeP.Y == 0 && sizeQ.Y == 0 && Meet(p.X, sizeP.X, q.X, sizeQ.X))
                    return false;
            }
        }
        return true;
    }

    private static bool Meet(float p, float lengthP, float q, float lengthQ) => p == q || (p < q ? q < p + lengthP : p < q + lengthQ);
}
