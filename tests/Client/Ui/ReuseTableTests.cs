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
        panel.Owner.Active = false;
        (panel.clips, panel.clipSize) = (true, new(400, 500));
        _view = panel.Add<ScrollView>();
        _table = new SceneObject("Items", panel.Owner).Add<ReuseTable>();
        _table.padding = new(0, Gap / 2);
        _table.onGetChildWidget = static child => child.Owner.Get<Widget>();
        _table.onInitializeItem = (place, _, item) =>
        {
            _items[place] = item;
            place.Get<Widget>()!.height = HeightOf(item);
        };
    }

    /// <summary>What shows, from above: its item, and where its upper edge stands from the top of the list.</summary>
    private IEnumerable<(int Item, float Y)> Shown =>
        _table.Owner.Children.Where(child => child.Active).Select(child => (_items[child], child.Transform.LocalPosition.Y)).OrderByDescending(item => item.Y);

    [Fact]
    public void A_short_list_hangs_from_the_top_whatever_its_pivot_was()
    {
        Fill(5, 3);
        Assert.Equal([(0, 0), (1, -Below(0)), (2, -Below(0) - Below(1))], Shown);
        // Hidden ones are filled all the same.
        Assert.Equal([0, 1, 2, 3, 4], _table.Owner.Children.Select(child => _items[child]));
        _view.contentPivot = Pivot.Bottom;
        _table.WrapStaticData();
        Assert.Equal([(0, Below(0) + Below(1) + Below(2)), (1, Below(1) + Below(2)), (2, Below(2))], Shown);
        _table.ResetPosition();
        Assert.Equal((Pivot.Top, 0f), (_view.contentPivot, Shown.First().Y));

        _table.SetDataCount(0);
        Assert.Equal((false, 3), (_table.Owner.Active, _table.dataCount));
    }

    [Fact]
    public void A_long_list_shows_its_end_and_recycles_one_by_one()
    {
        Fill(12, 100);
        _table.ResetPosition();
        Assert.Equal(Enumerable.Range(88, 12), Shown.Select(item => item.Item));
        Assert.True(_table.isRepositedBottom);
        AssertWhole();
        for (var i = 0; i < 40; i++)
        {
            _view.Move(new(0, -60, 0));
            AssertWhole();
        }
        Assert.False(_table.isRepositedBottom);
        while (Shown.Last().Item < 99)
        {
            _view.Move(new(0, 60, 0));
            AssertWhole();
        }
    }

    [Fact]
    public void An_item_that_could_not_be_filled_spoils_no_other()
    {
        var fill = _table.onInitializeItem!;
        _table.onInitializeItem = (place, child, item) =>
        {
            fill(place, child, item);
            if (item == 95)
                throw new InvalidOperationException("Nobody wrote item 95");
        };
        Fill(12, 100);
        _table.ResetPosition();
        for (var i = 0; i < 40; i++)
        {
            AssertWhole();
            _view.Move(new(0, -60, 0));
        }
        Assert.Contains("Nobody wrote item 95", Logged[0], StringComparison.Ordinal);
    }

    /// <summary>Throws, the wheel and jumps, also at ten frames a second.</summary>
    [Theory]
    [InlineData(50, 1 / 60f)]
    [InlineData(5000, 1 / 60f)]
    [InlineData(5000, 0.1f)]
    public void However_it_is_thrown_no_gap_opens_and_no_item_comes_twice(int items, float seconds)
    {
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
                for (var way = dice.Next(-200, 200); way != 0; way /= 2)
                {
                    _view.OnDrag(new(0, way));
                    Frames(1, seconds);
                }
                _view.OnPress(false);
            }
            for (var i = 0; i < 10; i++)
            {
                Frames(1, seconds);
                AssertWhole();
            }
        }
        _view.ScrollTo(0, 0);
        for (var i = 0; i < 3000 && Shown.First().Item > 0; i++)
            _view.Move(new(0, -2000, 0));
        Frames(200, seconds);
        AssertWhole();
        Assert.Equal(0, Shown.First().Item);
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void A_throw_comes_to_rest_where_the_list_really_ends(int side)
    {
        Fill(14, 60);
        _table.ResetPosition();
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
        Assert.Equal(side > 0 ? 250 : HeightOf(59) - 250, _view.Transform.LocalPosition.Y + y, 1f);
    }

    /// <summary>Whoever reads in the middle stays there, whatever happens to the data.</summary>
    [Theory]
    [InlineData(0, 0, 11)]
    [InlineData(3, 0, 11)]
    [InlineData(60, 54, 65)]
    [InlineData(99, 88, 99)]
    public void Items_are_laid_around_one_of_them(int item, int first, int last)
    {
        Fill(12, 100);
        _table.ResetPosition();
        var middle = _table.Owner.Children[7].Transform;
        var y = middle.LocalPosition.Y;
        _table.WrapDataMinDistance(middle, item);
        Assert.Equal((item, y), Shown.Single(shown => shown.Y == y));
        var shown = Shown.ToArray();
        Assert.Equal(Enumerable.Range(shown[0].Item, 12), shown.Select(one => one.Item));
        Assert.InRange(item, shown[0].Item, shown[^1].Item);
        Assert.True(shown[0].Item >= first - 6 && shown[^1].Item <= last + 6);
        for (var i = 1; i < shown.Length; i++)
            Assert.Equal(shown[i - 1].Y - Below(shown[i - 1].Item), shown[i].Y, 0.01f);
    }

    [Fact]
    public void What_was_laid_around_an_item_out_of_sight_is_whole_when_it_shows()
    {
        Fill(12, 100, isInSight: false);
        _table.ResetPosition();
        _table.WrapDataMinDistance(_table.Owner.Children[7].Transform, 50);
        _view.Owner.Active = true;
        Frames(1);
        AssertWhole();
        Assert.Equal(50, _items[_table.Owner.Children[7]]);
        _view.Move(new(0, 130, 0));
        AssertWhole();
    }

    [Fact]
    public void A_list_is_filled_while_its_window_fades_in()
    {
        _view.Get<Panel>()!.alpha = 0;
        Fill(12, 3);
        _table.ResetPosition();
        Assert.Equal((Pivot.Top, 250f), (_view.contentPivot, _view.Transform.LocalPosition.Y + Shown.First().Y));
    }

    private static int HeightOf(int item) => 40 + item * 37 % 90;

    private static int Below(int item) => HeightOf(item) + Gap;

    private void Fill(int objects, int items, bool isInSight = true)
    {
        _view.Owner.Active = isInSight;
        for (var i = 0; i < objects; i++)
            new SceneObject($"Item {i}", _table.Owner).Add<Widget>(widget => widget.pivot = Pivot.Top);
        _table.SetDataCount(items);
    }

    private void AssertWhole()
    {
        var shown = Shown.ToArray();
        for (var i = 1; i < shown.Length; i++)
        {
            Assert.Equal(shown[i - 1].Item + 1, shown[i].Item);
            Assert.Equal(shown[i - 1].Y - Below(shown[i - 1].Item), shown[i].Y, 0.5f);
        }
        var scrolled = _view.Transform.LocalPosition.Y;
        if (shown[0].Item > 0)
            Assert.True(shown[0].Y + scrolled >= 250 - Gap, $"Gap above item {shown[0].Item}");
        if (shown[^1].Item < _table.dataCount - 1)
            Assert.True(shown[^1].Y + scrolled - HeightOf(shown[^1].Item) <= -250 + Gap, $"Gap below item {shown[^1].Item}");
    }
}
