/*
 * Builds a small scene for each component, drives it with fake input or with frames of a chosen
 * length, and checks the state afterwards. Many tests are chains: a step starts from what the one
 * before has left, so steps can't be swapped or dropped without working out the later numbers
 * again. Frames lets animations, layouts and springs run, and its count is chosen so that they
 * have come to rest or, in a few places, are still on their way. Input positions and local
 * positions both count from the middle of the screen.
 */
using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Physics;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Screens;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

/// <summary>One scene for each of the small components that windows are put together from.</summary>
public class SmallWidgetTests : WidgetTest
{
    [Fact]
    public void A_missing_picture_of_an_atlas_is_logged_once()
    {
        var sign = Add<SpriteWidget>("Sign", 0, 0, 10, 10);
        (sign.atlas, sign.spriteName) = (GameFiles.LoadAtlas("Interface"), "icons/gone");
        Frames();
        // A new size makes the sprite look its picture up again, which must not log the message a
        // second time.
        sign.width = 20;
        Frames();
        Assert.Contains("icons/gone", Assert.Single(Logged), StringComparison.Ordinal);
        // Scripts write nil when their tables have no picture.
        sign.spriteName = null!;
        Frames();
        Assert.Single(Logged);
    }

    [Fact]
    public void Typewriters_and_frame_animations_play_to_their_end()
    {
        var label = Write("Lamp.灯", 0, 0);
        var width = label.width;
        var typewriter = label.Add<Typewriter>();
        (typewriter.charactersPerSecond, typewriter.pauseAfterSentence) = (10, 1);
        Frames(3, 0.1f);
        // Three tenths of a second at ten characters a second show three letters. The label keeps
        // its full width from the start, so nothing shifts while the text appears.
        Assert.Equal((3, width), (label.visibleLetters, label.width));
        Frames(5, 0.1f);
        // Eight letters would be due by now, but the full stop is the fifth and holds the text for
        // a second.
        Assert.Equal(5, label.visibleLetters);
        Frames(15, 0.1f);
        // The remaining pause takes about ten frames and the last character one, so the typewriter
        // has switched itself off.
        Assert.False(typewriter.isActive);

        var atlas = GameFiles.LoadAtlas("Interface");
        var digit = Add<SpriteWidget>("Digit", 0, 0, 10, 10);
        digit.atlas = atlas;
        var animation = digit.Add<AtlasAnimation>();
        (animation.prefix, animation.framesPerSecond, animation.loop) = ("digits/", 10, false);
        Frames(5, 0.1f);
        // Half a second at ten pictures a second leads from digits/0 to digits/5.
        Assert.Equal("digits/5", digit.spriteName);
        Frames(10, 0.1f);
        Assert.Equal(("digits/9", false), (digit.spriteName, animation.isPlaying));

        // Ten pictures, and half a second on the last one.
        (animation.loop, animation.rest) = (true, 0.5f);
        animation.ResetToBeginning();
        Frames(14, 0.1f);
        // A round takes 1 s for the ten pictures and 0.5 s of rest. After 1.4 s the last picture
        // is still resting, and after 1.7 s the second round has reached digits/2.
        Assert.Equal("digits/9", digit.spriteName);
        Frames(3, 0.1f);
        Assert.Equal("digits/2", digit.spriteName);
    }

    [Fact]
    public void Springs_reach_their_target_and_pressed_buttons_return_to_their_form()
    {
        var place = Touchable("Button", 0, 0);
        var arrived = 0;
        // The counter shows that the spring not only arrives but reports it exactly once.
        SpringPosition.Begin(place, new(100, 0, 0)).onFinished.Add(() => arrived++);
        Frames(120);
        Assert.Equal((new Vector3(100, 0, 0), 1), (place.Transform.LocalPosition, arrived));

        place.Add<ButtonScale>().pressed = new(2, 2, 2);
        place.Add<ButtonOffset>();
        // Presses that follow each other before the effects have ended must not shift the form the
        // button returns to. If an effect took the half-changed scale or position as its start,
        // the errors would add up.
        for (var i = 0; i < 3; i++)
        {
            Press(100, 0);
            Frames(2);
            Release(100, 0);
        }
        Press(100, 0);
        Frames(30);
        Assert.Equal((new Vector3(2), new Vector3(100, -4, 0)), (place.Transform.LocalScale, place.Transform.LocalPosition));
        Release(100, 0);
        // The pointer leaves as well, so that no hover effect remains in the final form.
        Move(500, 0);
        Frames(30);
        Assert.Equal((Vector3.One, new Vector3(100, 0, 0)), (place.Transform.LocalScale, place.Transform.LocalPosition));
    }

    [Fact]
    public void Tables_and_grids_lay_their_children_out()
    {
        var table = new SceneObject("Table", Root.Owner).Add<Table>();
        (table.columns, table.padding) = (2, new(5));
        foreach (var (width, height) in new[] { (100, 20), (50, 60), (40, 30) })
            Add<Widget>("Cell", 0, 0, width, height, table.Owner, Pivot.TopLeft);
        Frames();
        // The columns are 100 and 50 wide and the first row is 60 high. With 5 around each cell
        // the second column starts at 5 + 100 + 5 + 5 = 115 and the second row at -(5 + 60 + 5 +
        // 5) = -75.
        Assert.Equal([new(5, -5, 0), new(115, -5, 0), new(5, -75, 0)], table.Owner.Children.Select(child => child.Transform.LocalPosition));

        var grid = new SceneObject("Grid", Root.Owner).Add<Grid>();
        (grid.cellWidth, grid.cellHeight, grid.maxPerLine, grid.pivot) = (10, 20, 2, Pivot.Center);
        for (var i = 0; i < 4; i++)
            _ = new SceneObject("Cell", grid.Owner);
        // An inactive child gets no cell. Otherwise there would be three rows, and the centred
        // grid would move up.
        _ = new SceneObject("Gone", grid.Owner) { Active = false };
        Frames();
        // Cells of 10 by 20 in two columns and two rows, centred, lie 5 to the sides and 10 up and
        // down.
        Assert.Equal([new(-5, 10, 0), new(5, 10, 0), new(-5, -10, 0), new(5, -10, 0)], grid.GetChildList().Select(child => child.Transform.LocalPosition));
    }

    [Fact]
    public void After_a_drag_the_nearest_page_moves_to_the_middle_of_the_view()
    {
        var view = View(100, 100, ScrollMovement.Horizontal);
        var list = new SceneObject("Pages", view.Owner);
        for (var i = 0; i < 4; i++)
        {
            var page = Touchable($"Page {i}", i * 100, 0, 100, list);
            page.Add<DragScrollView>();
            page.Add<CenterOnClick>();
        }
        var center = list.Add<CenterOnChild>();
        var heard = new List<string>();
        center.onCenter = page => heard.Add(page.Name);
        // Without any input the first page is centred and reported, which is why "Page 0" comes
        // first in the list below.
        Frames(60);
        Press(20, 0);
        // Drags the content 70 to the left. The view then stands at -70, nearer to page 1 at -100
        // than to page 0.
        Move(-50, 0);
        Release(-50, 0);
        Frames(120);
        Assert.Equal(-100, view.Transform.LocalPosition.X, 0.1f);
        Assert.Equal(["Page 0", "Page 1"], heard);

        // A tap on the way doesn't leave the view between two pages.
        Press(20, 0);
        Move(-50, 0);
        Release(-50, 0);
        // Three frames are too few for the spring to arrive, so the tap hits a moving view and
        // must not stop it for good.
        Frames(3);
        view.OnPress(true);
        view.OnPress(false);
        Frames(120);
        Assert.Equal(-200, view.Transform.LocalPosition.X, 0.1f);

        // The wheel leads back by one page, and the view comes to rest on a page as it does after
        // a drag.
        InputFeed.Scroll(new(0, 0.6f));
        Frames(240);
        Assert.Equal(("Page 1", -100), (center.centeredObject?.Name, MathF.Round(view.Transform.LocalPosition.X)));

        // Players who walk to a page with the keys also see all of it.
        ScrollView.BringIntoView(list.Children[2]);
        Frames(120);
        Assert.Equal(("Page 2", -200), (center.centeredObject?.Name, MathF.Round(view.Transform.LocalPosition.X)));

        // A script can choose another page when a drag ends.
        view.onDragFinished += () => center.CenterOn(list.Children[0]);
        Press(0, 0);
        Move(-30, 0);
        Release(-30, 0);
        // Removed, or the next drag would lead back to page 0 as well.
        view.onDragFinished = null;
        Frames(120);
        Assert.Equal(("Page 0", 0), (center.centeredObject?.Name, MathF.Round(view.Transform.LocalPosition.X)));

        // A short drag leads past a page that is hidden.
        center.throwDistance = 20;
        // 30 units are less than half a page, so page 0 would stay the nearest. The throw distance
        // of 20 is passed, though, and the next visible page is page 2.
        list.Children[1].Active = false;
        Press(0, 0);
        Move(-30, 0);
        Release(-30, 0);
        Frames(120);
        Assert.Equal(("Page 2", -200), (center.centeredObject?.Name, MathF.Round(view.Transform.LocalPosition.X)));
    }

    [Fact]
    public void A_row_of_pages_opens_at_the_page_that_a_script_has_chosen()
    {
        var list = new SceneObject("Pages", View(100, 100, ScrollMovement.Horizontal).Owner);
        list.Add<Grid>().cellWidth = 100;
        for (var i = 0; i < 4; i++)
            Touchable($"Page {i}", 0, 0, 100, list);
        // The grid hasn't placed the pages yet; they still lie on one spot. The choice has to
        // survive until the layout gives page 2 its place.
        list.Add<CenterOnChild>().CenterOn(list.Children[2]);
        Frames(120);
        Assert.Equal(0, PlaceOf(list.Children[2]).X, 0.6f);
    }

    [Fact]
    public void A_row_of_pages_rests_with_the_named_page_in_the_middle_whatever_has_moved_it()
    {
        var view = View(100, 100, ScrollMovement.Horizontal);
        var grid = new SceneObject("Pages", view.Owner).Add<Grid>();
        grid.cellWidth = 100;
        var pages = Enumerable.Range(0, 5).Select(i => Touchable($"Page {i}", 0, 0, 100, grid.Owner)).ToArray();
        var center = grid.Add<CenterOnChild>();
        Rests("Page 0");
        center.CenterOn(pages[4]);
        Rests("Page 4");
        // When the centred page disappears, its nearest neighbour takes over.
        pages[4].Active = false;
        Rests("Page 3");
        pages[0].Active = false;
        // The remaining pages move up into the gap, and the view has to follow page 3 to its new
        // place.
        grid.RepositionLater();
        Rests("Page 3");
        pages[3].Destroy();
        Rests("Page 2");
        // Scrolls to the beginning, where page 1 is now the first visible page, since page 0 is
        // hidden.
        view.ScrollTo(0, 0);
        Rests("Page 1");
        // 60 units are more than half a page, so the next page becomes the nearest.
        view.Move(new(-60, 0, 0));
        Rests("Page 2");
        view.panel.clipSize = new(160, 100);
        // The area changes its width and its middle without any scrolling, and the page must move
        // to the new middle.
        view.panel.clipOffset += new Vector2(30, 0);
        Rests("Page 2");
        // A script can also centre a part of a page.
        center.CenterOn(Touchable("Part", 30, 0, 20, pages[2]));
        Rests("Part");
        // Hides the centred part along with its page, so the row has to fall back to a
        // neighbouring page.
        pages[2].Active = false;
        Rests("Page 1");
        pages[2].Active = true;
        // A page can hold a row of its own.
        pages[1].Add<CenterOnChild>();
        var calls = 0;
        center.onCenter = _ => calls++;
        // Page 1 now has a CenterOnChild of its own, and the outer row must still treat it as a
        // page. One choice may report one change.
        center.CenterOn(pages[1]);
        Rests("Page 1");
        Assert.Equal(1, calls);
        center.CenterOn(pages[2]);
        // The player drags the page out of the row, for example.
        pages[2].SetParent(Root.Owner);
        Rests("Page 1");

        // Waits until the row is still, then compares the name as well as the position. The name
        // alone would pass with the view standing between two pages.
        void Rests(string page)
        {
            Frames(120);
            Assert.Equal(page, center.centeredObject?.Name);
            Assert.Equal(view.panel.worldCenter.X, center.centeredObject!.Transform.Position.X, 0.002f);
        }
    }

    /// <summary>Three pages of 40 units in a view of 200, so that the content would fit into it.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(-80)]
    public void The_first_and_the_last_page_stay_centred_if_pages_are_narrower_than_the_view(int left)
    {
        // The soft border takes 10 on both sides, which leaves 200 of the 220. The pages need just
        // 120, so a view that held its content within its edges couldn't centre the outer ones.
        var view = View(220, 100, ScrollMovement.Horizontal, softness: 10);
        var list = new SceneObject("Pages", view.Owner);
        for (var i = 0; i < 3; i++)
            Touchable($"Page {i}", left + i * 40, 0, 40, list).Add<DragScrollView>();
        var center = list.Add<CenterOnChild>();
        Frames(120);
        Assert.Equal(("Page 0", -left), (center.centeredObject?.Name, view.Transform.LocalPosition.X));
        // Drags past the first page, to the last one, past that and back again. From page 0, -110
        // goes beyond page 2 at -80 and must spring back to it.
        foreach (var (page, way) in new[] { (0, 70), (2, -110), (2, -20), (0, 90) })
        {
            Press(0, 0);
            Move(way, 0);
            Release(way, 0);
            Frames(120);
            // For page 2 and left = -80 this is 80 - 80 = 0: the last page lies in the middle of
            // the view without any shift.
            Assert.Equal(-left - 40 * page, view.Transform.LocalPosition.X, 0.6f);
            // A tap without movement must leave the page where it is.
            Press(0, 0);
            Release(0, 0);
            Frames(120);
            Assert.Equal(($"Page {page}", -left - 40 * page), (center.centeredObject?.Name, MathF.Round(view.Transform.LocalPosition.X)));
        }
    }

    [Fact]
    public void Keys_move_the_selection_from_one_control_to_the_next()
    {
        var places = new[] { Touchable("Left", -200, 0), Touchable("Right", 200, 0), Touchable("Below", 0, -200) };
        foreach (var place in places)
            place.Add<KeyNavigation>();
        // Gives the arrow keys a place to start from.
        places[0].Get<KeyNavigation>()!.startsSelected = true;
        var clicks = new List<string>();
        EventListener.Get(places[1])!.onClick += hit => clicks.Add(hit.Name);
        places[1].Add<KeyBinding>().keyCode = Key.F1;
        Frames();

        Strike(Key.Right);
        Assert.Equal(places[1], EventCamera.selectedObject);
        Strike(Key.Enter);
        Strike(Key.F1);
        // Enter clicks the selected object, and F1 clicks the one it is bound to; both are "Right"
        // here.
        Assert.Equal(["Right", "Right"], clicks);
        Strike(Key.Down);
        Assert.Equal(places[2], EventCamera.selectedObject);

        var help = new SceneObject("Help", Root.Owner);
        help.Add<ShowControlScheme>();
        var hint = new SceneObject("Hint", help);
        // Input from a gamepad shows the children of the object, and a movement of the pointer
        // hides them again.
        InputFeed.Press(PadButton.Up);
        Frames();
        Frames();
        Assert.True(hint.Active);
        Move(1, 1);
        Frames();
        Assert.False(hint.Active);
    }

    [Fact]
    public void The_press_with_which_a_player_chooses_a_key_does_not_click_yet()
    {
        var tool = Touchable("Eraser", 0, 0);
        var binding = tool.Add<KeyBinding>();
        var (choice, clicks) = (EventListener.Get(Touchable("Key of the eraser", 200, 0))!, 0);
        EventListener.Get(tool)!.onClick += _ => clicks++;
        // The selected object hears the key and binds it to the tool while that key is still going
        // down. The tool must not take the same press for its own.
        choice.onKey = (_, key) => binding.keyCode = key;
        EventCamera.selectedObject = choice.Owner;

        Strike(Key.E);
        Assert.Equal((Key.E, 0), (binding.keyCode, clicks));
        // Without this the second press would choose a key again instead of using the tool.
        EventCamera.selectedObject = null;
        Strike(Key.E);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Events_and_values_can_be_passed_on_to_other_components()
    {
        var label = Write("0", 300, 0);
        // The fill is 100 wide and centred, so x = 25 is 75% of the way. Five steps allow 0, 0.25,
        // 0.5, 0.75 and 1.
        var slider = Touchable("Slider", 0, 0).Add<Slider>();
        (slider.foreground, slider.steps) = (Add<Widget>("Fill", 0, 0, 100, 10, slider.Owner), 5);
        var thumb = Touchable("Thumb", 0, 200);
        var forward = thumb.Add<ForwardEvents>();
        (forward.target, forward.onPress) = (slider.Owner, true);
        // The source names the first component of the slider's object and not the slider itself,
        // so the binding has to look on the object for the one that has a property "value".
        var binding = label.Add<PropertyBinding>();
        // Templates can name only the object, and get its first component.
        (binding.source.target, binding.source.name) = (slider.Owner.Components[0], "value");
        (binding.target.target, binding.target.name) = (label, "text");

        Press(25, 200);
        // The binding copies the value during a frame.
        Frames();
        Assert.Equal("0.75", label.text);
    }

    [Fact]
    public void Toggles_show_saved_options_and_labels_show_localised_texts()
    {
        // Stands in for the settings store, with the option already switched on.
        var saved = new Dictionary<string, string> { ["sound"] = "1" };
        (SavedOption.Read, SavedOption.Write) = (key => saved.GetValueOrDefault(key), (key, value) => saved[key] = value);
        // These hooks are static and shared with other tests, so the finally block takes them away
        // even if a check fails.
        Localize.Source = key => $"<{key}>";
        try
        {
            var toggle = Touchable("Sound", 0, 0).Add<Toggle>();
            toggle.Add<SavedOption>().keyName = "sound";
            // The saved option is read when the component starts, not when it is added.
            Frames();
            Assert.True(toggle.value);
            toggle.OnClick();
            Assert.Equal("0", saved["sound"]);

            var label = Write("", 0, 0);
            label.Owner.Add<Localize>(text => text.key = "title");
            // The text is there without a frame in between, as soon as the key is set.
            Assert.Equal("<title>", label.text);

            var place = Touchable("Name", 0, 200);
            var written = Write("", 0, 200, parent: place);
            var field = place.Add<InputField>(field => (field.label, field.value) = (written, "Mira"));
            // The label already shows what the player has entered. The localised text may become
            // the hint of the field but must not overwrite the name.
            written.Owner.Add<Localize>(text => text.key = "name");
            Assert.Equal("Mira", written.text);
            field.value = "";
            // Once the field is empty, the hint appears.
            Assert.Equal("<name>", written.text);
        }
        finally
        {
            (SavedOption.Read, SavedOption.Write, Localize.Source) = (null, null, null);
        }
    }

    [Fact]
    public void Popup_lists_and_colour_pickers_take_the_clicked_value()
    {
        var popup = Touchable("Language", 0, 100, 200).Add<PopupList>();
        (popup.dynamicFont, popup.items, popup.fontSize) = (Font, ["English", "中文", "Català"], 20);
        popup.textLabel = Write("", 0, 100);
        Click(0, 100);
        Assert.True(popup.isOpen);
        Frames();
        // The second row: below the object's lower edge and the list's own border.
        var y = 100 - 30 - 8 - 36 * 1.5f;
        // The object is 60 high, so its lower edge is at 70. The border of 8 and one and a half
        // rows of 36 lead to y = 8, the middle of the second row.
        Click(0, y);
        Frames();
        Assert.Equal(("中文", "中文", false), (popup.value, popup.textLabel.text, popup.isOpen));
        Click(0, 100);
        // A click beside the list closes it.
        Click(-400, 0);
        Assert.False(popup.isOpen);
        Click(0, 100);
        // Selecting a row moves the selection away from the popup's object, but it stays within
        // the list, so the list remains open.
        EventCamera.selectedObject = popup.chosenRow;
        Assert.True(popup.isOpen);
        // A message that opens deselects it, even with the pointer over the list.
        Move(0, y);
        EventCamera.selectedObject = null;
        Assert.False(popup.isOpen);
        // All days of a month fit on the screen.
        popup.items = [.. Enumerable.Range(1, 31).Select(day => $"{day}")];
        Click(0, 100);
        Frames();
        // 31 rows of 36 would need 1116, more than the screen's 1080. The list therefore has to
        // fit itself in, with the first row starting 8 below the upper edge.
        Click(0, 540 - 8 - 10);
        Assert.Equal("1", popup.value);
        // Two friends may have the same name.
        popup.items = ["Anna", "Anna", "Pim"];
        popup.selectedIndex = 0;
        var changes = 0;
        popup.onChange.Add(() => changes++);
        Click(0, 100);
        Frames();
        Click(0, y);
        // The value is the same before and after, so the index must tell the two rows apart and
        // the change must be reported nevertheless.
        Assert.Equal((1, 1), (popup.selectedIndex, changes));

        var palette = Add<TextureWidget>("Palette", 400, 0, 100, 100);
        palette.Add<BoxCollider2D>();
        palette.Add<BoxCollider>();
        // One call fits both colliders, the flat one and the 3D one, to the size of the widget.
        palette.FitCollider();
        Assert.Equal((new(100, 100), new(100, 100, 1)), (palette.Get<BoxCollider2D>()!.size, palette.Get<BoxCollider>()!.Size));
        var picker = palette.Add<ColorPicker>();
        // One unit inside the left edge of a palette 100 wide. The colours start there with red,
        // so green may be just above zero.
        Press(400 - 49, 0);
        Assert.Equal((1, true, 0), (picker.value.R, picker.value.G < 0.1f, picker.value.B));
    }

    [Fact]
    public void Windows_can_be_moved_and_resized_by_dragging()
    {
        var window = Touchable("Window", 0, 0, 200);
        window.Add<DragObject>();
        var corner = Touchable("Corner", 300, 300);
        // The handle is not part of the window and works on it through target. It behaves as the
        // window's lower right corner.
        corner.Add<DragResize>().target = window.Get<Widget>();
        Press(0, 0);
        Move(50, 20);
        Release(50, 20);
        Assert.Equal(new Vector3(50, 20, 0), window.Transform.LocalPosition);

        Press(300, 300);
        Move(340, 200);
        Release(340, 200);
        var widget = window.Get<Widget>()!;
        // 40 to the right widen the window from 200 to 240, and 100 down make it 160 high instead
        // of 60.
        Assert.Equal((240, 160), (widget.width, widget.height));
        // The upper left corner has stayed.
        Assert.Equal(new Vector3(-50, 50, 0), widget.worldCorners[1] / Root.Transform.Scale.Y, (a, b) => (a - b).Length() < 0.01f);

        // Turned to the left, its lower right corner is the upper right one on the screen.
        window.Transform.LocalEuler = new(0, 0, 90);
        var opposite = widget.worldCorners[1];
        Press(300, 300);
        Move(340, 320);
        // The pointer moves 40 to the right and 20 up. In the turned window, up is its width and
        // right is its height, so it grows by 20 and by 40.
        Assert.Equal((260, 200), (widget.width, widget.height));
        // The corner opposite the handle must stay in place in the turned window too. The
        // tolerance is scaled because these corners are in world units.
        Assert.Equal(opposite, widget.worldCorners[1], (a, b) => (a - b).Length() < 0.01f * Root.Transform.Scale.Y);
    }

    [Fact]
    public void A_map_that_is_larger_than_its_view_can_be_dragged_to_its_edges()
    {
        var panel = new SceneObject("View", Root.Owner).Add<Panel>();
        (panel.clips, panel.clipSize) = (true, new(200, 200));
        var map = Touchable("Map", 0, 0, 600, panel.Owner);
        map.Add<DragObject>().staysInPanel = true;
        // The map may move by (600 - 200) / 2 = 200 before its edge enters the view. The third
        // drag would lead to -270 and ends at -200.
        foreach (var expected in new[] { -90, -180, -200 })
        {
            Press(0, 0);
            Move(-90, 0);
            Release(-90, 0);
            // Gives the map time to spring back and come to rest.
            Frames(60);
            Assert.Equal(expected, map.Transform.LocalPosition.X, 0.6f);
        }
    }

    [Fact]
    public void A_chat_shows_its_last_lines_and_a_tooltip_stays_on_the_screen()
    {
        var label = Write("", 0, 0, 20, overflow: Overflow.ClampContent, width: 100, height: 40);
        var chat = label.Add<TextList>();
        chat.Add("一二三四五六");
        chat.Add("[b]七");
        // Five characters of 20 fit into a line of 100, and two lines into the height of 40. The
        // first message takes two lines, so its first line is scrolled out.
        Assert.Equal("六\n[b]七", label.text);
        // Position 0 is the beginning of the chat, so the first two lines show.
        chat.position = 0;
        Assert.Equal("一二三四五\n六", label.text);

        var card = Add<SpriteWidget>("Tooltip", 0, 0, 60, 60);
        var tip = card.Owner.Add<Tooltip>(made => (made.text, made.background) = (Write("x", 0, 0), card));
        // Another window with a tooltip of its own has been open meanwhile.
        Add<SpriteWidget>("Other", 0, 0, 60, 60).Owner.Add<Tooltip>().Owner.Active = false;
        // Five units from the upper right corner. Placed simply beside the pointer, the card would
        // reach beyond the screen.
        Move(955, 535);
        Tooltip.Show("灯塔灯塔");
        // Long enough for the card to fade in fully.
        Frames(30);
        Assert.True(card.alpha == 1 && Tooltip.isVisible);
        Assert.True(card.Transform.LocalPosition.X + card.width / 2f <= 960 && card.Transform.LocalPosition.Y + card.height / 2f <= 540);
        Tooltip.Hide();
        Frames(30);
        Assert.Equal(0, tip.Get<Widget>()!.alpha);
    }

    [Fact]
    public void Anchors_keep_to_the_edges_of_the_screen_and_viewports_show_their_cameras()
    {
        var corner = new SceneObject("Corner", Root.Owner).Add<Anchor>(anchor => (anchor.side, anchor.pixelOffset) = (Pivot.TopRight, new(-10, -20)));
        // The corner is at (960, 540), and the offset leads inwards by 10 and 20. It takes effect
        // without a frame.
        Assert.Equal(new Vector3(950, 520, 0), corner.Transform.LocalPosition, (a, b) => (a - b).Length() < 0.01f);
        var back = Add<TextureWidget>("Back", 0, 0, 100, 100);
        back.Owner.Add<Stretch>(stretch => stretch.style = StretchStyle.FillKeepingRatio);
        // A square has to become 1920 wide to cover the screen, so its height goes beyond the 1080
        // of the screen.
        Assert.Equal((1920, 1920), (back.width, back.height));

        // The stage is not a child of the root object and stands 100 to the side, so the lamp must
        // reach the screen through another camera.
        var stage = new SceneObject("Stage");
        stage.Transform.Position = new(100, 0, 0);
        var lamp = new SceneObject("Lamp", stage).Add<SpriteRenderer>();
        (lamp.Sprite, lamp.Color) = (new Sprite(Texture.White, new(0, 0, 400, 400), new(0.5f)), Ember);
        var point = stage.Add<SnapshotPoint>();
        // The snapshot point takes its picture without a camera being added to the stage by the
        // test.
        AssertColor(Ember, ((RenderTexture)point.Take(32, 32)).Read(), 0, 0);

        var eye = new SceneObject("Eye", stage).Add<Camera>();
        (eye.Orthographic, eye.Transform.LocalPosition) = (true, new(0, 0, -1));
        // The widget fills the screen, so the pixel in the middle shows what the second camera
        // sees.
        back.Add<Viewport>().camera = eye;
        Frames(2);
        AssertColor(Ember, Screenshot(), 0, 0);

        // The component takes over the size of the main camera. The picture and the size of 1 must
        // stay as they were.
        Camera.Add<OrthographicCamera>();
        AssertColor(Ember, Screenshot(), 0, 0);
        Assert.Equal(1, Camera.OrthographicSize, 0.001f);
    }

    [Fact]
    public void Clips_and_sounds_play_when_their_object_is_pressed()
    {
        var place = Touchable("Bell", 0, 0);
        // The clip moves nothing; its length of half a second is what matters, and it must not
        // start before the press.
        var swing = place.Add<ClipAnimation>();
        (swing.PlayAutomatically, swing.Clip) = (false, new AnimationClip("Swing", [], length: 0.5f));
        var ends = 0;
        var play = place.Add<PlayAnimation>();
        (play.trigger, play.playDirection) = (PlayTrigger.OnPress, PlayDirection.Forward);
        play.onFinished.Add(() => ends++);
        // The clip is a second long, so it is still playing when the test looks right after the
        // release.
        var sound = place.Add<PlaySound>();
        (sound.audioClip, sound.volume) = (new AudioClip("Ring", new float[44100], 1, 44100), 0.5f);

        Press(0, 0);
        Frames(2, 0.1f);
        // 0.2 s of the 0.5 s have passed, and four more frames lead beyond the end.
        Assert.Equal(0, ends);
        Frames(4, 0.1f);
        Assert.Equal(1, ends);
        // Released, it plays backwards.
        Release(0, 0);
        Assert.True(place.Get<AudioSource>()!.IsPlaying);
        Frames(6, 0.1f);
        Assert.Equal(2, ends);

        // Fades the sound to silence in 0.2 s. It has to be finished before the slider takes over
        // the volume, or both would set it.
        var fade = place.Add<TweenVolume>();
        (fade.to, fade.duration) = (0, 0.2f);
        Frames(3, 0.1f);
        Assert.Equal(0, place.Get<AudioSource>()!.Volume);
        place.Add<Slider>().value = 0.7f;
        place.Add<SoundVolume>().sources.Add(place.Get<AudioSource>()!);
        // The slider's value reaches the sources in its list during this frame.
        Frames();
        Assert.Equal(0.7f, place.Get<AudioSource>()!.Volume);
    }

    [Fact]
    public void A_label_can_show_pictures_for_characters()
    {
        var font = new SceneObject("Digits").Add<WidgetFont>();
        (font.atlas, font.size) = (GameFiles.LoadAtlas("Interface"), 100);
        // The second entry stands for two characters at once, so the label must look for whole
        // sequences and not just for single letters.
        font.characters = [new() { text = "1", sprite = "digits/1", advance = 60 }, new() { text = ":)", sprite = "icons/heart", advance = 100 }];
        var label = Add<Label>("Score", 0, 0, 10, 10);
        (label.bitmapFont, label.fontSize, label.overflow) = (font, 50, Overflow.ResizeFreely);
        // At size 50 the advances of the font, made for size 100, are halved: 30 + 30 + 50 = 110.
        label.text = "11:)";
        Assert.Equal((110, 50), (label.width, label.height));
        // The heart, behind both digits.
        AssertColor(Hex("F2913D"), Screenshot(), 21, -10);
        // The pictures are drawn straight from the atlas, so the label can share its texture with
        // sprites.
        Assert.Equal(font.atlas!.texture, label.batch!.texture);
    }
}
