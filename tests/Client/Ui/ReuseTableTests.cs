/*
 * Scrolls a list that shows many items with a few reused objects, and checks that the visible
 * items follow each other without gaps. The constructor builds the view, the list and the two
 * callbacks, and _items records which item an object was last filled with. Fill creates the
 * objects and then sets the number of items; ResetPosition and scrolling move them. Shown reads
 * the result from top to bottom, and AssertNoGaps compares it with the heights from HeightOf.
 */
using Zvk.Client.Ui.Lists;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Layout;

namespace Zvk.Tests.Client.Ui;

/// <summary>A list in a view 500 high. Item 0 is 40 high; the others differ.</summary>
public sealed class ReuseTableTests : GameTest
{
    private const int Gap = 8;

    private readonly ScrollView _view;
    private readonly ReuseTable _table;
    private readonly Dictionary<SceneObject, int> _items = [];

    public ReuseTableTests()
    {
        var panel = Make<Panel>();
        // The view stays inactive until Fill, so that the callbacks and the padding are set before
        // the list wakes up.
        panel.Owner.Active = false;
        (panel.clips, panel.clipSize) = (true, new(400, 500));
        _view = panel.Add<ScrollView>();
        _table = new SceneObject("Items", panel.Owner).Add<ReuseTable>();
        // The padding applies above and below an item, so two neighbours are twice this, Gap,
        // apart.
        _table.padding = new(0, Gap / 2);
        _table.onGetChildWidget = static child => child.Owner.Get<Widget>();
        // Runs whenever an object gets another item. The height changes with it, so the list has
        // to measure objects after filling them.
        _table.onInitializeItem = (child, _, item) =>
        {
            _items[child] = item;
            child.Get<Widget>()!.height = HeightOf(item);
        };
    }

    /// <summary>The visible items from top to bottom, each with the position of its upper edge in the list.</summary>
    private IEnumerable<(int Item, float Y)> Shown =>
        _table.Owner.Children.Where(child => child.Active).Select(child => (_items[child], child.Transform.LocalPosition.Y)).OrderByDescending(item => item.Y);

    [Fact]
    public void A_short_list_starts_at_the_top_whatever_its_pivot_was()
    {
        Fill(5, 3);
        // The steps from item to item are 48, 85 and 122, so the upper edges lie at 0, -48 and
        // -133. With the pivot at the bottom the list is laid out upwards from 0 instead, at 255,
        // 207 and 122.
        Assert.Equal([(0, 0), (1, -Below(0)), (2, -Below(0) - Below(1))], Shown);
        // Hidden objects are filled as well.
        Assert.Equal([0, 1, 2, 3, 4], _table.Owner.Children.Select(child => _items[child]));
        _view.contentPivot = Pivot.Bottom;
        _table.WrapStaticData();
        Assert.Equal([(0, Below(0) + Below(1) + Below(2)), (1, Below(1) + Below(2)), (2, Below(2))], Shown);
        _table.ResetPosition();
        Assert.Equal((Pivot.Top, 0f), (_view.contentPivot, Shown.First().Y));

        _table.SetDataCount(0);
        // A count of 0 hides the list but leaves dataCount at its last value.
        Assert.Equal((false, 3), (_table.Owner.Active, _table.dataCount));
    }

    [Fact]
    public void A_long_list_opens_at_its_end_and_reuses_its_objects_one_by_one()
    {
        Fill(12, 100);
        _table.ResetPosition();
        // More items than fit make the list open at its end: 12 objects show the items 88 to 99.
        Assert.Equal(Enumerable.Range(88, 12), Shown.Select(item => item.Item));
        Assert.True(_table.isRepositedBottom);
        AssertNoGaps();
        for (var i = 0; i < 40; i++)
        {
            _view.Move(new(0, -60, 0));
            AssertNoGaps();
        }
        Assert.False(_table.isRepositedBottom);
        while (Shown.Last().Item < 99)
        {
            _view.Move(new(0, 60, 0));
            AssertNoGaps();
        }
    }

    [Fact]
    public void An_item_that_could_not_be_filled_does_not_affect_the_others()
    {
        var fill = _table.onInitializeItem!;
        _table.onInitializeItem = (child, index, item) =>
        {
            fill(child, index, item);
            // Thrown after the height is set, so the neighbours can still be placed correctly.
            // Item 95 is among those filled when the list opens, so the error comes before any
            // scrolling.
            if (item == 95)
                throw new InvalidOperationException("Nobody wrote item 95");
        };
        Fill(12, 100);
        _table.ResetPosition();
        for (var i = 0; i < 40; i++)
        {
            AssertNoGaps();
            _view.Move(new(0, -60, 0));
        }
        Assert.Contains("Nobody wrote item 95", Logged[0], StringComparison.Ordinal);
    }

    /// <summary>Scrolls at random with the wheel and by throwing the list, also at ten frames a second.</summary>
    [Theory]
    [InlineData(50, 1 / 60f)]
    [InlineData(5000, 1 / 60f)]
    [InlineData(5000, 0.1f)]
    public void However_a_list_is_scrolled_it_has_no_gaps_and_shows_no_item_twice(int items, float seconds)
    {
        // The seed is fixed, so a failing run can be repeated.
        var dice = new Random(items);
        Fill(14, items);
        _table.ResetPosition();
        Frames(1, seconds);
        for (var round = 0; round < 150; round++)
        {
            if (round % 3 == 0)
            {
                _view.OnScroll(dice.Next(-30, 30));
            }
            else
            {
                _view.OnPress(true);
                // Each drag is half the one before, rounded towards zero, as in 100, 50, 25, 12,
                // 6, 3, 1. The loop therefore ends for negative ways too.
                for (var way = dice.Next(-200, 200); way != 0; way /= 2)
                {
                    _view.OnDrag(new(0, way));
                    Frames(1, seconds);
                }
                _view.OnPress(false);
            }
            // The list goes on moving after it is let go, so the gaps are checked after each frame
            // and not just at the end.
            for (var i = 0; i < 10; i++)
            {
                Frames(1, seconds);
                AssertNoGaps();
            }
        }
        _view.ScrollTo(0, 0);
        // The limit keeps the test from running forever if item 0 is never reached.
        for (var i = 0; i < 3000 && Shown.First().Item > 0; i++)
            _view.Move(new(0, -2000, 0));
        Frames(200, seconds);
        AssertNoGaps();
        Assert.Equal(0, Shown.First().Item);
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void A_thrown_list_comes_to_rest_at_its_first_or_last_item(int side)
    {
        Fill(14, 60);
        _table.ResetPosition();
        // The list opens at its end. Moving it by -4400 brings it near the start, by -700 it stays
        // near the end, so that the throw runs into the border.
        _view.Move(new(0, side > 0 ? -4400 : -700, 0));
        _view.OnPress(true);
        for (var i = 0; i < 5; i++)
        {
            _view.OnDrag(new(0, -60 * side));
            Frames(1, 1 / 60f);
        }
        _view.OnPress(false);
        Frames(300, 1 / 60f);
        var (item, y) = side > 0 ? Shown.First() : Shown.Last();
        Assert.Equal(side > 0 ? 0 : 59, item);
        // The view reaches from 250 to -250. The first item must rest with its upper edge at 250.
        // Item 59 is 63 high, so its upper edge must be at -187 for its lower one to touch -250.
        Assert.Equal(side > 0 ? 250 : HeightOf(59) - 250, _view.Transform.LocalPosition.Y + y, 1f);
    }

    /// <summary>A player who reads in the middle of a list stays there when its data change.</summary>
    [Theory]
    [InlineData(0, 0, 11)]
    [InlineData(3, 0, 11)]
    [InlineData(60, 54, 65)]
    [InlineData(99, 88, 99)]
    public void New_data_of_a_list_are_laid_out_around_the_item_in_view(int item, int first, int last)
    {
        Fill(12, 100);
        _table.ResetPosition();
        var middle = _table.Owner.Children[7].Transform;
        var y = middle.LocalPosition.Y;
        _table.WrapDataMinDistance(middle, item);
        // The object passed in takes the item and keeps its place, and the other items are
        // arranged around it.
        Assert.Equal((item, y), Shown.Single(shown => shown.Y == y));
        var shown = Shown.ToArray();
        Assert.Equal(Enumerable.Range(shown[0].Item, 12), shown.Select(each => each.Item));
        Assert.InRange(item, shown[0].Item, shown[^1].Item);
        // The bounds allow six items of leeway, as it is not fixed how many objects lie on either
        // side of the chosen one.
        Assert.True(shown[0].Item >= first - 6 && shown[^1].Item <= last + 6);
        for (var i = 1; i < shown.Length; i++)
            Assert.Equal(shown[i - 1].Y - Below(shown[i - 1].Item), shown[i].Y, 0.01f);
    }

    [Fact]
    public void A_hidden_list_that_got_new_data_is_complete_when_it_appears()
    {
        Fill(12, 100, isInSight: false);
        _table.ResetPosition();
        // The view is inactive during all of this, so the list has to be laid out without a frame.
        // Activating it must not move the chosen item to another object.
        _table.WrapDataMinDistance(_table.Owner.Children[7].Transform, 50);
        _view.Owner.Active = true;
        Frames(1);
        AssertNoGaps();
        Assert.Equal(50, _items[_table.Owner.Children[7]]);
        _view.Move(new(0, 130, 0));
        AssertNoGaps();
    }

    [Fact]
    public void A_list_is_filled_while_its_window_fades_in()
    {
        _view.Get<Panel>()!.alpha = 0;
        Fill(3, 3);
        _table.ResetPosition();
        // Three items take up 255 of 500, so the list starts at the top, at 250, even with an
        // alpha of 0.
        Assert.Equal((Pivot.Top, 250f), (_view.contentPivot, _view.Transform.LocalPosition.Y + Shown.First().Y));
    }

    /// <summary>
    /// The remainder is taken before the sum, so heights range from 40 to 129. Item 1 is 77 high,
    /// item 2 is 114 and item 3, with 111 % 90 = 21, is 61.
    /// </summary>
    private static int HeightOf(int item) => 40 + item * 37 % 90;

    private static int Below(int item) => HeightOf(item) + Gap;

    private void Fill(int objects, int items, bool isInSight = true)
    {
        _view.Owner.Active = isInSight;
        // The pivot at the top makes the local Y of an object its upper edge, which Shown and the
        // checks rely on. The objects must exist before the count is set, as they are what the
        // list fills.
        for (var i = 0; i < objects; i++)
            new SceneObject($"Item {i}", _table.Owner).Add<Widget>(widget => widget.pivot = Pivot.Top);
        _table.SetDataCount(items);
    }

    private void AssertNoGaps()
    {
        var shown = Shown.ToArray();
        for (var i = 1; i < shown.Length; i++)
        {
            Assert.Equal(shown[i - 1].Item + 1, shown[i].Item);
            Assert.Equal(shown[i - 1].Y - Below(shown[i - 1].Item), shown[i].Y, 0.5f);
        }
        var scrolled = _view.Transform.LocalPosition.Y;
        // Space at the border of the view is allowed only beyond the first or last item. Otherwise
        // the outermost items must reach the edges at 250 and -250, give or take one gap. If
        // nothing is visible, the index fails and so does the test.
        if (shown[0].Item > 0)
            Assert.True(shown[0].Y + scrolled >= 250 - Gap, $"Gap above item {shown[0].Item}");
        if (shown[^1].Item < _table.dataCount - 1)
            Assert.True(shown[^1].Y + scrolled - HeightOf(shown[^1].Item) <= -250 + Gap, $"Gap below item {shown[^1].Item}");
    }
}
