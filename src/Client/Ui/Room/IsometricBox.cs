using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Room;

/// <summary>
/// An object that takes up whole cells of a room: furniture, floors, decoration on walls. Its template gives its size and the
/// cells that its picture covers, all for the unmirrored object.
/// </summary>
public sealed partial class IsometricBox : Component
{
    /// <summary><c>IsometricOutline</c> draws the edges of the box.</summary>
    public bool debug;

    public BoxTerm term;
    public bool allowFlip;
    public bool allowInteractive;
    public bool interactiveFlip;

    /// <summary>The cells of a desk on which others can stand, counted from its corner.</summary>
    public Vector2[] placeAreaData = [];

    /// <summary>The cells of the drawing that the picture covers, counted from <see cref="isoPosition2D"/>.</summary>
    public Vector2[] occupationAreaData = [];

    public Vector3[] interactiveSeatsData = [];

    [Momentary]
    public IsometricBox? boxParent;

    /// <summary>The corner of the box with the smallest coordinates. It lies between two cells while the box moves.</summary>
    public Vector3 m_isoPosition;

    /// <summary>The number of cells along x and y, and the height.</summary>
    public Vector3 m_bound;

    public bool m_flip;

    private List<IsometricBox>? _boxChildren;
    private IsometricRoot? _root;

    public List<IsometricBox> boxChildren => _boxChildren ??= [];
    public IsometricRoot? root => _root;
    public float unitSize => _root!.unitSize;
    public Vector3 boundRaw => m_bound;
    public Vector3 isoPositionRaw => m_isoPosition;

    /// <summary>Mirrors the box, which swaps its width and depth. Ignored unless <see cref="allowFlip"/> is set.</summary>
    [Momentary]
    public bool flip
    {
        get => m_flip;
        set
        {
            if (allowFlip)
                m_flip = value;
        }
    }

    /// <summary>Returns the size after mirroring, but sets the size before mirroring.</summary>
    [Momentary]
    public Vector3 bound
    {
        get => m_flip ? new(m_bound.Y, m_bound.X, m_bound.Z) : m_bound;
        set => m_bound = value;
    }

    /// <summary>The cell on which the box stands.</summary>
    [Momentary]
    public Vector3 isoPosition
    {
        get => new(MathF.Floor(m_isoPosition.X), MathF.Floor(m_isoPosition.Y), MathF.Floor(m_isoPosition.Z));
        set => m_isoPosition = value;
    }

    /// <summary>The cell of the drawing at which the box appears, as if everything lay flat on the floor.</summary>
    public Vector2 isoPosition2D => Raised(isoPosition, IsometricTools.ShiftOf(isoPosition.Z));

    [Momentary]
    public Vector2[] occupationArea
    {
        get => m_flip ? Array.ConvertAll(occupationAreaData, cell => new Vector2(m_bound.Y - cell.Y - 1, m_bound.X - cell.X - 1)) : occupationAreaData;
        set => occupationAreaData = value;
    }

    public Vector3[] interactiveSeats =>
        m_flip ? Array.ConvertAll(interactiveSeatsData, seat => new Vector3(m_bound.Y - seat.Y - 2, m_bound.X - seat.X - 2, seat.Z)) : interactiveSeatsData;

    /// <summary>The cells of the drawing that show the desk's <see cref="placeAreaData"/>. Mirroring swaps their coordinates.</summary>
    public Vector2[] placeArea2D
    {
        get
        {
            var corner = Raised(isoPosition, IsometricTools.ShiftOf(m_bound.Z));
            return Array.ConvertAll(placeAreaData, cell => corner + (m_flip ? new(cell.Y, cell.X) : cell));
        }
    }

    /// <summary>Adds the box to a room. Does nothing if it has a room already, even if that room has removed it.</summary>
    public void AddToRoot(IsometricRoot root)
    {
        if (_root.IsAlive())
            return;
        _root = root;
        root.AddBox(this);
    }

    /// <summary>
    /// The cells on which the box stands: of the room's floor if <paramref name="logic"/> is set, otherwise of the drawing.
    /// </summary>
    public Vector2[] GetOcclusion(bool logic)
    {
        var (width, depth) = Footprint;
        var corner = CornerOf(logic);
        var cells = new Vector2[width * depth];
        for (var i = 0; i < cells.Length; i++)
            cells[i] = corner + new Vector2(i / depth, i % depth);
        return cells;
    }

    /// <summary>The cells that the body of the box hides. They reach up the drawing from each cell along its two far edges.</summary>
    /// <param name="logic">True counts from the floor of the room, false from the base of the box.</param>
    public Vector2[] GetShadows(bool logic)
    {
        var (width, depth) = Footprint;
        var corner = CornerOf(logic);
        var height = Math.Max(0, IsometricTools.ShiftOf(logic ? isoPosition.Z + m_bound.Z : m_bound.Z));
        var cells = new Vector2[(depth + 1 + width) * height];
        for (var i = 0; i < cells.Length; i++)
        {
            var (edge, up) = (i / height, i % height + 1);
            var foot = new Vector2(Math.Max(0, edge - depth), Math.Min(edge, depth) - 1);
            cells[i] = Raised(corner + foot, up);
        }
        return cells;
    }

    /// <summary>The cells of the drawing that its picture covers.</summary>
    public Vector2[] GetOccupation()
    {
        var corner = isoPosition2D;
        return Array.ConvertAll(occupationArea, cell => cell + corner);
    }

    /// <summary>The number of cells under the box. A box between two cells stands on both.</summary>
    private (int Width, int Depth) Footprint =>
        (Math.Max(0, (int)bound.X) + (m_isoPosition.X % 1 > 0 ? 1 : 0), Math.Max(0, (int)bound.Y) + (m_isoPosition.Y % 1 > 0 ? 1 : 0));

    private Vector2 CornerOf(bool logic) => logic ? new(isoPosition.X, isoPosition.Y) : isoPosition2D;

    private static Vector2 Raised(Vector3 cell, int up) => Raised(new Vector2(cell.X, cell.Y), up);
    private static Vector2 Raised(Vector2 cell, int up) => new(cell.X - up, cell.Y + up);
}
