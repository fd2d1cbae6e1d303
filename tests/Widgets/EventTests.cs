/*
 * Plays mouse and touch input into a small widget scene and checks which events its objects hear.
 * Button makes the touchable objects and lets their listeners write a line for an event into the
 * shared list, and Heard hands those lines over and empties the list. The order therefore matters:
 * input first, then Heard, so that a check sees what has happened since the last one. Other tests
 * ask through Hit which object lies under the middle of the screen, or read flags and active
 * states directly.
 */
using Zvk.Engine.Input;
using Zvk.Engine.Physics;
using Zvk.Widgets.Events;

namespace Zvk.Tests.Widgets;

public class EventTests : WidgetTest
{
    /// <summary>
    /// Filled by the listeners from Button and emptied by Heard; its order is the order in which
    /// the events arrived.
    /// </summary>
    private readonly List<string> _heard = [];

    [Fact]
    public void A_click_is_a_press_and_a_release_on_the_same_object_without_a_drag()
    {
        Button("A", 0, 0);
        Button("B", 200, 0);

        Press(0, 0);
        Release(0, 0);
        Assert.Equal(["A hover True", "A press True", "A press False", "A click"], Heard());

        // A hand that trembles.
        Press(0, 0);
        // 12 units still count as a click, while the 20 units of
        // A_drag_ends_when_its_object_disappears start a drag, so the limit lies between the two.
        Move(12, 0);
        Release(12, 0);
        Assert.Equal(["A press True", "A press False", "A click"], Heard());

        Press(0, 0);
        Move(200, 0);
        Release(200, 0);
        // The drag takes the place of the click. A loses its hover before the drag starts, and B
        // gets its own hover only after the drop.
        Assert.Equal(["A press True", "A hover False", "A drag start", "A drag 200", "B over", "A press False", "A drag end", "B drop A", "B hover True"], Heard());
    }

    [Fact]
    public void A_touch_finds_the_topmost_object_and_nothing_hidden()
    {
        var low = Button("Low", 0, 0, depth: 1);
        var high = Button("High", 0, 0, depth: 2);
        var screen = new SceneObject("Screen", Root.Owner).Add<Panel>();
        var window = new SceneObject("Window", screen.Owner).Add<Panel>();
        window.depth = 5;
        // Top has widget depth 0 and still wins over High with depth 2, because the depth 5 of its
        // panel counts first.
        var top = Button("Top", 0, 0, window.Owner);

        Assert.Equal(top, Hit());
        window.Transform.LocalPosition = new(0, 0, -100000);
        Assert.Equal(high, Hit());
        // An alpha of 0 hides an object from touches, but 0.002 is enough to be found again.
        high.Get<Widget>()!.alpha = 0;
        Assert.Equal(low, Hit());
        high.Get<Widget>()!.alpha = 0.002f;
        Assert.Equal(high, Hit());

        window.Transform.LocalPosition = default;
        (window.clips, window.clipSize, window.clipCenter) = (true, new(50, 50), new(40, 0));
        // The clip area spans x from 40 - 25 = 15 to 65, so the touch at 0 misses Top.
        Assert.Equal(high, Hit());
        // The offset shifts the area to -5 to 45, which holds the touch again.
        window.clipOffset = new(-20, 0);
        Assert.Equal(top, Hit());
        (screen.clips, screen.clipSize, screen.clipCenter) = (true, new(50, 50), new(40, 0));
        // The window's own area still holds the point; the area of the panel around it, again 15
        // to 65, cuts it off.
        Assert.Equal(high, Hit());
        screen.clips = false;
        top.Get<BoxCollider2D>()!.Enabled = false;
        Assert.Equal(high, Hit());

        // A 3D collider takes part in the same search as the 2D ones, and depth 3 puts it above
        // High.
        var solid = Add<Widget>("Solid", 0, 0, 80, 80, depth: 3);
        solid.Add<BoxCollider>();
        solid.FitCollider();
        Assert.Equal(solid.Owner, Hit());
    }

    [Fact]
    public void Two_fingers_can_press_two_objects_unless_multi_touch_is_off()
    {
        Button("A", 0, 0);
        Button("B", 200, 0);
        // InputFeed takes screen pixels: (960, 540) is the middle of a 1920 by 1080 screen, where
        // A lies, and 1160 is 200 further right, on B.
        InputFeed.Touch(0, TouchPhase.Began, new(960, 540));
        InputFeed.Touch(1, TouchPhase.Began, new(1160, 540));
        Frames();
        InputFeed.Touch(0, TouchPhase.Ended, new(960, 540));
        InputFeed.Touch(1, TouchPhase.Ended, new(1160, 540));
        Frames();
        Assert.Equal(["A click", "B click"], Heard().Where(line => line.EndsWith("click")));

        Events.allowMultiTouch = false;
        InputFeed.Touch(0, TouchPhase.Began, new(960, 540));
        InputFeed.Touch(1, TouchPhase.Began, new(1160, 540));
        Frames();
        Assert.DoesNotContain("B press True", Heard());
    }

    /// <summary>During a long frame quick clicks are noticed late.</summary>
    [Theory]
    [InlineData(1 / 60f, 15, true)]
    [InlineData(1 / 60f, 30, false)]
    [InlineData(0.5f, 1, true)]
    [InlineData(0.5f, 3, false)]
    public void Two_quick_clicks_are_a_double_click_however_long_a_frame_is(float frame, int framesLater, bool together)
    {
        var second = new List<bool>();
        var button = Button("A", 0, 0);
        EventListener.Get(button)!.onClick += _ => second.Add(EventCamera.isSecondClick);
        InputFeed.MoveMouse(new(960, 540));
        for (var click = 0; click < 2; click++)
        {
            InputFeed.Press(MouseButton.Left);
            InputFeed.Release(MouseButton.Left);
            // The clicks are framesLater + 1 frames apart. At 60 frames a second, 16 frames (0.27
            // s) still make a double click and 31 (0.52 s) don't; with frames of half a second, 1
            // s does and 2 s doesn't.
            Frames(framesLater + 1, frame);
        }
        // The keyboard sends the event alone.
        EventCamera.Notify(button, PointerEvents.Click);
        Assert.Equal([false, together, false], second);
    }

    [Fact]
    public void A_drag_ends_when_its_object_disappears()
    {
        var button = Button("A", 0, 0);
        Press(0, 0);
        Move(20, 0);
        // The object still hears the end of its press, drag and hover, so that a listener can
        // clean up, but no click.
        button.Active = false;
        Release(20, 0);
        Assert.Equal(["A hover True", "A press True", "A drag start", "A drag 20", "A press False", "A drag end", "A hover False"], Heard());
    }

    [Fact]
    public void A_card_can_be_turned_over_while_the_pointer_is_on_it()
    {
        var (front, back) = (Button("Front", 0, 0), Button("Back", 0, 0));
        back.Active = false;
        // Assigning with = drops the logging handlers from Button. Hiding the front takes it from
        // under the pointer; if that counted as leaving, the card would turn back and forth.
        EventListener.Get(front)!.onHover = EventListener.Get(back)!.onHover = (_, over) => (front.Active, back.Active) = (!over, over);
        Move(0, 0);
        Frames(20);
        Assert.Equal((false, true), (front.Active, back.Active));
        Move(500, 0);
        Frames(20);
        Assert.Equal((true, false), (front.Active, back.Active));
    }

    [Fact]
    public void A_press_does_not_click_a_window_that_has_opened_again_before_the_release()
    {
        Button("A", 0, 0);
        Press(0, 0);
        // For one frame, with the button held down, no object listens. That must cancel the press
        // for good, even though A listens again at the release.
        EventCamera.Listens = static (_, _) => false;
        Frames();
        EventCamera.Listens = null;
        Release(0, 0);
        Assert.DoesNotContain("A click", Heard());
        Click(0, 0);
        Assert.Contains("A click", Heard());
    }

    private SceneObject? Hit() => Events.Find(new(960, 540));

    private SceneObject Button(string name, float x, float y, SceneObject? parent = null, int depth = 0)
    {
        var place = Touchable(name, x, y, parent: parent);
        place.Get<Widget>()!.depth = depth;
        // The handlers write the name of the object they are given, not the parameter, so a wrong
        // sender would show up in the log.
        var listener = EventListener.Get(place)!;
        listener.onClick += hit => _heard.Add($"{hit.Name} click");
        listener.onPress += (hit, down) => _heard.Add($"{hit.Name} press {down}");
        listener.onHover += (hit, over) => _heard.Add($"{hit.Name} hover {over}");
        listener.onDragStart += hit => _heard.Add($"{hit.Name} drag start");
        listener.onDrag += (hit, delta) => _heard.Add($"{hit.Name} drag {delta.X:0}");
        listener.onDragOver += hit => _heard.Add($"{hit.Name} over");
        listener.onDragEnd += hit => _heard.Add($"{hit.Name} drag end");
        listener.onDrop += (hit, dragged) => _heard.Add($"{hit.Name} drop {dragged.Name}");
        return place;
    }

    private string[] Heard()
    {
        var heard = _heard.ToArray();
        _heard.Clear();
        return heard;
    }
}
