/*
 * Tests the geometry of a room made of boxes, in which the eye looks from +x and −y, and one step
 * up covers the same screen point as a step of −1 in x and +1 in y. That rule explains the shadow
 * cells, the margin of the board and the drawing order. Most tests create boxes with Box and
 * question them directly or through a board; the sorting tests add them to a room and call SortBox
 * on its two lists. The largest one checks the sorted order pixel by pixel against lines of sight
 * that Meets calculates independently.
 */
using System.Numerics;
using Zvk.Client.Ui.Room;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Client.Ui;

/// <summary>Furniture in a room, which is made of boxes: the cells they take, what can stand on what, and what is drawn first.</summary>
public sealed class RoomTests : GameTest
{
    private Picture? _picture;

    public override void Dispose()
    {
        // Runs after a failed test as well, so the picture is there to look at. It is null unless
        // the drawing test made one.
        TestPicture.Save(this, _picture);
        base.Dispose();
    }

    [Fact]
    public void Positions_in_a_room_are_converted_to_the_screen_and_back()
    {
        // The factors are 2 / √5 and 1 / √5. With the scale of 35.777088 used below, a step in x
        // therefore moves 32 across and 16 down.
        Assert.Equal(new(0.8944272f, -0.4472136f, 0), IsometricTools.IsoToCart(1, new(1, 0, 0)));
        Assert.Equal(new(0.8944272f, 0.4472136f, 0), IsometricTools.IsoToCart(1, new(0, 1, 0)));
        Assert.Equal(new(0, 0.8944272f, 0), IsometricTools.IsoToCart(1, new(0, 0, 1)));
        // Two places share one screen point, so a point alone can't tell the height. The way back
        // below has to be given Z = 2 for that reason.
        Assert.Equal(IsometricTools.IsoToCart(1, new(0, 1, 0)), IsometricTools.IsoToCart(1, new(1, 0, 1)));
        Assert.Equal(0, IsometricTools.CartToIso(1, new(3, 4, -1)).Z);

        var position = new Vector3(5, 3, 2);
        var back = IsometricTools.CartToIso(35.777088f, IsometricTools.IsoToCart(35.777088f, position) with { Z = 2 });
        Assert.True(Vector3.Distance(position, back) < 1e-4f);
    }

    [Fact]
    public void Furniture_takes_the_right_cells_also_when_it_is_mirrored()
    {
        // The cells come in pairs: (1,2), (1,3) and (2,3) lie directly behind the box, and each is
        // followed by the cell one step further back, because the box is 2 high.
        Assert.Equal("1,2 0,3 1,3 0,4 2,3 1,4", Text(Box(new(2, 2, 0), new(1, 1, 2)).GetShadows(true)));
        // A box at x = 2.5 lies across two cells and counts for both.
        Assert.Equal("2,3 3,3", Text(Box(new(2.5f, 3, 0), new(1, 1, 1)).GetOcclusion(true)));
        // From a height of 2 the box appears two steps further back: (2 - 2, 2 + 2) = (0,4).
        Assert.Equal("0,4", Text(Box(new(2, 2, 2), new(1, 1, 1)).GetOcclusion(false)));

        var bed = Box(new(3, 4, 0), new(3, 2, 1));
        (bed.occupationAreaData, bed.interactiveSeatsData) = ([Vector2.Zero], [Vector3.Zero]);
        // Without allowFlip this leaves the bounds as they are; they are swapped once both are
        // set.
        bed.flip = true;
        Assert.Equal(new(3, 2, 1), bed.bound);
        (bed.allowFlip, bed.flip) = (true, true);
        Assert.Equal(new(2, 3, 1), bed.bound);
        // Mirroring turns the 3 by 2 bed into 2 by 3 and moves its cell (0,0) to (2 - 1 - 0, 3 - 1
        // - 0) = (1,2). Added to the position (3,4), that gives (4,6).
        Assert.Equal("4,6", Text(bed.GetOccupation()));
        Assert.Equal(new(0, 1, 0), bed.interactiveSeats.Single());

        var twin = bed.Owner.Clone().Get<IsometricBox>()!;
        // The copy has to take over the raw bounds along with the flip. If the swapped bounds
        // became its raw ones, they would be swapped a second time.
        Assert.Equal((bed.bound, bed.boundRaw, "4,6"), (twin.bound, twin.boundRaw, Text(twin.GetOccupation())));
    }

    [Fact]
    public void Furniture_can_stand_on_the_marked_cells_of_a_desk()
    {
        var desk = Box(new(1, 1, 0), new(2, 2, 1), BoxTerm.Desk);
        // Cells are relative to the desk, so these are (1,1), (1,2) and (2,1) in the room. The
        // fourth, (2,2), stays unmarked.
        desk.placeAreaData = [new(0, 0), new(0, 1), new(1, 0)];
        Assert.True(desk.CanPlacedOn(new Vector3(2, 1, 1)));
        // The first position is below the top of the desk, the second is on the unmarked cell and
        // the third is beside the desk.
        Assert.All([new Vector3(2, 1, 0), new(2, 2, 1), new(3, 1, 1)], position => Assert.False(desk.CanPlacedOn(position)));
        var cloth = Box(new(1, 1, 1), new(1, 2, 1), BoxTerm.OnDesk);
        Assert.True(desk.CanPlacedOn(cloth));
        cloth.isoPosition = new(2, 1, 1);
        // The whole base must rest on marked cells: moved to x = 2, the cloth would cover (2,1)
        // and also the unmarked (2,2).
        Assert.False(desk.CanPlacedOn(cloth));
        desk.term = BoxTerm.Normal;
        Assert.False(desk.CanPlacedOn(new Vector3(2, 1, 1)));

        var mirrored = Box(Vector3.Zero, new(3, 1, 1), BoxTerm.Desk);
        (mirrored.placeAreaData, mirrored.m_flip) = ([new(2, 0)], true);
        // Mirrored, the marked cell (2,0) at one end of the desk becomes (0,0) at the other.
        Assert.True(mirrored.CanPlacedOn(new Vector3(0, 0, 1)));
    }

    [Fact]
    public void A_character_who_sits_down_takes_the_next_free_seat()
    {
        var (bench, sofa) = (Box(new(2, 2, 0), new(2, 1, 1)), Box(Vector3.Zero, Vector3.One));
        bench.interactiveSeatsData = [new(0, 0, 1), new(1, 0, 1)];
        // The bench is still empty here, so wren gets its first seat, (2,2,0) + (0,0,1). Tobo must
        // ask later, once that seat is taken.
        var (wren, tobo) = (Box(bench.GetInteractiveSeat(), Vector3.One, BoxTerm.Dynamic), Box(Vector3.Zero, Vector3.One, BoxTerm.Dynamic));
        wren.SetParent(sofa);
        wren.SetParent(bench);
        Assert.Empty(sofa.boxChildren);
        tobo.isoPosition = bench.GetInteractiveSeat();
        tobo.SetParent(bench);
        Assert.Equal((0, 1), (wren.GetInteractiveSeatIndex(), tobo.GetInteractiveSeatIndex()));
        // A full bench answers with the zero vector instead of a seat.
        Assert.Equal(Vector3.Zero, bench.GetInteractiveSeat());
        tobo.SetParent(null);
        // Leaving the bench resets the index to -1 and frees the second seat, (2,2,0) + (1,0,1),
        // for the next character.
        Assert.Equal((-1, new(3, 2, 1)), (tobo.GetInteractiveSeatIndex(), bench.GetInteractiveSeat()));
    }

    [Fact]
    public void Floors_and_wallpapers_are_drawn_before_carpets_and_wall_decorations()
    {
        List<IsometricBox> border = [.. new[] { BoxTerm.Carpet, BoxTerm.Floor, BoxTerm.Walldecor, BoxTerm.Wallpaper }.Select(term => Box(default, default, term))];
        Assert.Equal([BoxTerm.Floor, BoxTerm.Wallpaper, BoxTerm.Carpet, BoxTerm.Walldecor], Room().SortBox(border, [])!.Select(box => box!.term));
        // The list that was passed in is itself reordered: its first entry was the carpet.
        Assert.Equal(BoxTerm.Floor, border[0].term);
    }

    /// <summary>
    /// Kind, position and size of two boxes, a and b, and the order in which they are drawn. It is empty when they can't stand like that.
    /// </summary>
    [Theory]
    [InlineData("in front", BoxTerm.Normal, "3 2 0", "1 1 1", BoxTerm.Normal, "2 3 0", "1 1 1", "ba")]
    [InlineData("beside each other", BoxTerm.Normal, "5 5 0", "1 1 1", BoxTerm.Normal, "1 1 0", "1 1 1", "ab")]
    [InlineData("in each other", BoxTerm.Normal, "2 2 0", "2 2 1", BoxTerm.Normal, "3 3 0", "1 1 1", "")]
    [InlineData("somebody inside", BoxTerm.Dynamic, "3 3 0", "1 1 1", BoxTerm.Normal, "2 2 0", "2 2 1", "ba")]
    [InlineData("on the desk", BoxTerm.OnDesk, "2 2 1", "1 1 1", BoxTerm.Desk, "2 2 0", "2 2 1", "ba")]
    [InlineData("in the desk", BoxTerm.OnDesk, "2 2 0", "1 1 1", BoxTerm.Desk, "2 2 0", "2 2 1", "")]
    [InlineData("off the desk", BoxTerm.OnDesk, "3 3 1", "1 1 1", BoxTerm.Desk, "2 2 0", "2 2 1", "")]
    [InlineData("out of the room", BoxTerm.Normal, "2 2 0", "1 1 1", BoxTerm.Normal, "7 0 0", "2 1 1", "")]
    [InlineData("one picture over the other", BoxTerm.Walldecor, "0 2 3", "0 3 1", BoxTerm.Walldecor, "0 4 1", "0 1 1", "")]
    [InlineData("pictures side by side", BoxTerm.Walldecor, "0 2 3", "0 2 1", BoxTerm.Walldecor, "0 4 3", "0 1 1", "ab")]
    public void Furniture_is_drawn_from_back_to_front(string name, BoxTerm termA, string placeA, string sizeA, BoxTerm termB, string placeB, string sizeB, string order)
    {
        var room = Room();
        var (a, b) = (Box(Vector(placeA), Vector(sizeA), termA), Box(Vector(placeB), Vector(sizeB), termB));
        // Marks three of the four cells of b, which matters where b is a desk. "Off the desk"
        // fails because (3,3) is the fourth.
        b.placeAreaData = [new(0, 0), new(1, 0), new(0, 1)];
        a.AddToRoot(room);
        b.AddToRoot(room);
        // Adding a box that is already in the room must not enter it twice, or the order would
        // contain a second letter.
        a.AddToRoot(room);
        var sorted = room.SortBox(room.borderList, room.boxList);
        // A null from SortBox becomes an empty string, the sign for an impossible arrangement.
        // Otherwise the later letter is drawn over the earlier one: for "in front", a has the
        // larger x and the smaller y, so it is nearer to the eye and comes last.
        Assert.True(order == string.Concat(sorted?.Select(box => box == a ? 'a' : 'b') ?? []), name);
    }

    /// <summary>Draws the boxes in their order: the last one drawn at each pixel has to be the nearest to the eye.</summary>
    [Fact]
    public void None_of_sixty_pieces_of_furniture_covers_what_stands_in_front_of_it()
    {
        var room = Room(new(16, 14, 4));
        // The fixed seed makes the same furniture in each run, so a failing pixel can be found
        // again. Furnish places 48 boxes on the floor and 12 on desks.
        Furnish(room, new Random(22));
        var sorted = room.SortBox(room.borderList, room.boxList)!;
        Assert.DoesNotContain(null, sorted);
        Assert.Equal(60, sorted.Length);

        _picture = new Picture(960, 600);
        for (var y = 0; y < _picture.Height; y++)
        {
            for (var x = 0; x < _picture.Width; x++)
            {
                // Treats the pixel as a point of the floor. The shift of 260 keeps the room inside
                // the picture: its lowest corner, (16,0,0), lies about 240 below zero and so lands
                // near row 20.
                var eye = IsometricTools.CartToIso(33.5f, new(x, y - 260, 0));
                // The index of the last box drawn at this pixel, and the greatest nearness of any
                // box there. They are updated separately, so that they can disagree if the order
                // is wrong.
                var (shown, nearest) = (-1, float.MinValue);
                for (var i = 0; i < sorted.Length; i++)
                {
                    if (!Meets(eye, sorted[i]!, out var near, out var side))
                        continue;
                    (shown, nearest) = (i, Math.Max(near, nearest));
                    _picture[x, y] = Shade(i, side);
                }
                // Pixels without a box pass. Exact equality of the floats is fine, because Meets
                // repeats the same calculation with the same values.
                Assert.True(shown < 0 || Meets(eye, sorted[shown]!, out var front, out _) && front == nearest, $"{x}, {y}");
            }
        }
    }

    [Fact]
    public void The_uppermost_visible_piece_of_furniture_at_a_cell_is_found()
    {
        var board = Make<IsometricBoard>();
        board.Init(new(6, 5, 2));
        // A board of 6 by 5 by 2 has lists for x from -2 to 5 and y from 0 to 6. The two
        // additional cells towards −x and +y match its height, as raised boxes appear shifted that
        // way.
        Assert.Equal([true, true, false, false, false], new[] { (-2, 0), (5, 6), (-3, 0), (6, 0), (0, 7) }.Select(cell => board.GetBoxListByGrid(cell.Item1, cell.Item2, true) is not null));

        var (lower, upper) = (Box(new(1, 1, 0), Vector3.One), Box(new(1, 1, 0), Vector3.One));
        // The offset -9 leads to x = -8, outside the board. Such a cell is logged and skipped,
        // while (1,1) and (1,2) are still entered.
        lower.occupationAreaData = upper.occupationAreaData = [new(0, 0), new(-9, 0), new(0, 1)];
        board.AddBox(lower);
        board.AddBox(upper);
        Assert.Equal(upper, board.GetBoxByGrid(1, 1, false));
        upper.Owner.Active = false;
        // The last argument decides whether inactive boxes count: without them the box underneath
        // is found.
        Assert.Equal((lower, upper), (board.GetBoxByGrid(1, 1, false), board.GetBoxByGrid(1, 1, true)));
        board.RemoveBox(upper);
        Assert.Equal((lower, lower), (board.GetBoxByGrid(1, 1, true), board.GetBoxByGrid(1, 2, true)));
        // One message each for the two additions and the removal, from the cell outside the board.
        Assert.Equal(3, Logged.Count(line => line.Contains("the list is null")));
        board.RemoveBox(upper);
        // Removing a box again is harmless, with one message for each of its two cells on the
        // board.
        Assert.Equal(2, Logged.Count(line => line.Contains("it's not in the list")));
        board.Purge();
        Assert.True(board.IsEmptyAt(1, 1) && board.IsEmptyAt(99, 0));
    }

    [Fact]
    public void Characters_can_walk_over_carpets_but_not_through_furniture()
    {
        var board = new MovableBoard();
        board.Init(new(4, 4, 2));
        board.Recalculate([Box(new(0, 0, 0), Vector3.One), Box(new(1, 0, 0), Vector3.One, BoxTerm.Carpet), Box(new(2, 0, 0), Vector3.One, BoxTerm.Dynamic)]);
        // The five columns hold furniture, a carpet, a character, nothing, and a place outside the
        // board. Dismissing dynamic boxes opens only the third.
        Assert.Equal([false, true, false, true, false], Enumerable.Range(0, 5).Select(x => board.IsMovableAt(x, 0, dismissDynamic: false)));
        Assert.Equal([false, true, true, true, false], Enumerable.Range(0, 5).Select(x => board.IsMovableAt(x, 0, dismissDynamic: true)));
    }

    private static IsometricRoot Room(Vector3? size = null)
    {
        var room = Make<IsometricRoot>();
        room.Init(size ?? new(8, 7, 4));
        return room;
    }

    private static IsometricBox Box(Vector3 position, Vector3 size, BoxTerm term = BoxTerm.Normal)
    {
        // The box belongs to no room or board yet; a test adds it where it needs to.
        var box = Make<IsometricBox>();
        (box.isoPosition, box.bound, box.term) = (position, size, term);
        return box;
    }

    /// <summary>Fills a room with boxes of all shapes, and then puts some on the desks among them.</summary>
    private static void Furnish(IsometricRoot room, Random dice)
    {
        // Boxes that overlap an earlier one are thrown away and the dice rolled again, until 48
        // fit. The limits 17 and 15 suit a room of 16 by 14: Next excludes its upper bound, so a
        // box ends at the wall at the latest.
        while (room.boxList.Count < 48)
        {
            var size = new Vector3(dice.Next(1, 5), dice.Next(1, 4), dice.Next(1, 4));
            var box = Box(new(dice.Next(17 - (int)size.X), dice.Next(15 - (int)size.Y), 0), size, size.Z == 1 ? BoxTerm.Desk : BoxTerm.Normal);
            if (room.boxList.TrueForAll(other => IsometricTools.BoxOuter(box, other)))
                box.AddToRoot(room);
        }
        // FindAll returns a new list, so boxes can be added to the room during the loop.
        foreach (var desk in room.boxList.FindAll(box => box.term == BoxTerm.Desk).Take(12))
        {
            desk.placeAreaData = [Vector2.Zero];
            Box(desk.isoPosition + Vector3.UnitZ, new(1, 1, 2), BoxTerm.OnDesk).AddToRoot(room);
        }
    }

    /// <summary>Follows the line of sight that ends at a point of the floor: the eye is at its upper end, towards +x and −y.</summary>
    private static bool Meets(Vector3 floor, IsometricBox box, out float near, out int side)
    {
        var (low, high) = (box.isoPosition, box.isoPosition + box.bound);
        // Moving t along the line gives (x + t, y - t, t). These are the values of t at which it
        // leaves the box through the top, the +x side and the −y side; the smallest one is the
        // real exit, and its index names the visible side.
        float[] leaves = [high.Z, high.X - floor.X, floor.Y - low.Y];
        near = leaves.Min();
        side = Array.IndexOf(leaves, near);
        // The line must enter before it leaves; touching an edge doesn't count. For a unit box at
        // (1,1,0) and the floor point (0.5, 2.5), it enters at 0.5 and leaves through the top at
        // 1. From (0, 3) both values are 1, so it misses.
        return near > Math.Max(low.Z, Math.Max(low.X - floor.X, floor.Y - high.Y));
    }

    private static Color32 Shade(int number, int side)
    {
        var light = side switch
        {
            0 => 1,
            1 => 0.6f,
            _ => 0.8f,
        };
        // The remainder keeps each channel between 0.45 and 1 before the light is applied, so that
        // no box is too dark, and the three factors vary the colour from one number to the next.
        return new Color((0.45f + number * 0.37f % 0.55f) * light, (0.45f + number * 0.61f % 0.55f) * light, (0.45f + number * 0.83f % 0.55f) * light);
    }

    /// <summary>
    /// Text that doesn't consist of exactly three numbers separated by single spaces gives no
    /// usable vector: another count yields zero.
    /// </summary>
    private static Vector3 Vector(string text) => text.Split(' ').Select(float.Parse).ToArray() is [var x, var y, var z] ? new(x, y, z) : default;

    private static string Text(Vector2[] cells) => string.Join(' ', cells.Select(cell => $"{cell.X},{cell.Y}"));
}
