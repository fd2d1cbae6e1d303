/*
 * Checks how a CallbackList runs its callbacks: in which order, how often, and what happens if one
 * changes the list, throws or can't be found. The tests note calls in a shared list of names and
 * read errors from Logged.
 */
namespace Zvk.Tests.Widgets;

public class CallbackListTests : WidgetTest
{
    public sealed class Door : Component
    {
        public int Opened { get; private set; }

        public void Open() => Opened++;
    }

    private readonly CallbackList _list = new();
    private readonly List<string> _calls = [];

    private void First() => _calls.Add("first");
    private void Second() => _calls.Add("second");

    [Fact]
    public void A_method_is_called_once_however_often_it_was_added()
    {
        _list.Add(First);
        _list.Add(First);
        _list.Add(Second, oneShot: true);
        _list.Run();
        _list.Run();
        // Adding First twice counts once, and Second is gone after the first run because it was
        // added for one shot.
        Assert.Equal(["first", "second", "first"], _calls);
    }

    [Fact]
    public void A_callback_can_clear_the_list_and_add_itself_again()
    {
        Action again = null!;
        again = () =>
        {
            _calls.Add("again");
            _list.Clear();
            _list.Add(again, oneShot: true);
        };
        _list.Add(again, oneShot: true);
        _list.Add(() => throw new InvalidOperationException());
        _list.Add(Second);
        _list.Run();
        _list.Run();
        // Clearing during a run doesn't stop that run: the throwing callback and Second still get
        // their turn. The second run finds only what was added after the clearing.
        Assert.Equal(["again", "second", "again"], _calls);
        Assert.Single(Logged);
    }

    [Fact]
    public void A_template_can_name_a_component_and_its_method_as_a_callback()
    {
        var door = new SceneObject("door").Add<Door>();
        _list.entries = [new() { target = door, method = "Open" }, new() { target = door, method = "Close" }];
        // A wrong name must not keep the others from being called.
        _list.Add(First);
        _list.Run();
        Assert.Equal(["first"], _calls);
        Assert.Equal(1, door.Opened);
        Assert.Contains("Close", Assert.Single(Logged));

        door.DestroyNow();
        _list.Run();
        // The entry still names the destroyed door, but its method isn't called again.
        Assert.Equal(1, door.Opened);
    }
}
