/*
 * Tests controls, lists, text fields and drag and drop by feeding them input as a player would and
 * looking at the result after some frames. Press, Move, Release, Click, Strike and Frames are
 * inherited from WidgetTest; InputFeed is used directly where several events have to meet in one
 * frame. Positions count from the middle of a picture of 1920 by 1080 with Y upwards, so (0, 50)
 * is the point (960, 590) for Events.Find. List and Field at the end build the scroll view and the
 * text field that many tests share, and their sizes explain many of the expected numbers.
 */
using System.Numerics;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

public class ControlTests : WidgetTest
{
    [Fact]
    public void A_tween_runs_its_whole_time_and_may_be_played_again_by_its_own_callback()
    {
        var widget = Add<Widget>("Faded", 0, 0, 10, 10);
        // Both ends are 1, so nothing visible changes. The tween must still take its 0.5 seconds:
        // it is running after 0.4 and has ended after 0.6.
        var tween = widget.Add<TweenAlpha>();
        (tween.from, tween.to, tween.duration) = (1, 1, 0.5f);
        var ends = 0;
        tween.onFinished.Add(() =>
        {
            // Only the first end starts the tween again; without this condition it would never
            // come to rest and the count would go on.
            if (++ends == 1)
                tween.Begin();
        });
        Frames(4, 0.1f);
        Assert.Equal(0, ends);
        Frames(2, 0.1f);
        Assert.Equal(1, ends);
        Assert.True(tween.Enabled);
        Frames(6, 0.1f);
        Assert.Equal(2, ends);
        Assert.False(tween.Enabled);

        (tween.from, tween.to) = (0, 1);
        tween.PlayBackward();
        Frames(2, 0.1f);
        // Backward it starts at 1, and 0.2 of 0.5 seconds are 0.4 of the way: 1 - 0.4 = 0.6.
        Assert.Equal(0.6f, widget.alpha, 0.001f);
    }

    [Fact]
    public void A_list_follows_the_finger_and_springs_back_at_its_ends()
    {
        var view = List(itemCount: 20, out var items);
        // The window is 400 high, so its upper edge is at 200, and the middle of an item of 100
        // lies 50 below it.
        Assert.Equal(150, PlaceOf(items[0]).Y, 0.01f);

        Press(0, 10);
        Move(0, 70);
        Assert.True(view.mIsForward);
        Assert.Equal(210, PlaceOf(items[0]).Y, 0.01f);
        // The finger moved by 60, which took the item from 150 to 210, but its local position is
        // unchanged: the view moves, not its content.
        Assert.Equal(new Vector3(0, -50, 0), items[0].Transform.LocalPosition);
        Release(0, 70);

        // Thrown far beyond the first item, it comes back.
        Press(0, 10);
        Move(0, -150);
        Move(0, -300);
        Release(0, -300);
        Frames(180);
        Assert.Equal(150, PlaceOf(items[0]).Y, 1f);

        view.ScrollTo(0, 1);
        // At the end of the list the last item touches the lower edge: -200 + 50 = -150.
        Assert.Equal(-150, PlaceOf(items[^1]).Y, 0.01f);
    }

    [Fact]
    public void A_list_begins_at_its_first_item_even_if_its_window_grows_from_nothing()
    {
        var card = new SceneObject("Card", Root.Owner);
        // With a scale of zero the window has no size in the first frames. The position that the
        // list finds then must not remain when the card has grown.
        card.Transform.LocalScale = Vector3.Zero;
        var rows = new SceneObject("Rows", View(300, 400, parent: card).Owner).Add<Table>();
        var first = Touchable("Row", 0, 0, parent: rows.Owner, height: 100);
        Touchable("Row", 0, 0, parent: rows.Owner, height: 100);
        Frames(2);
        card.Transform.LocalScale = Vector3.One;
        Frames(2);
        Assert.Equal(150, PlaceOf(first).Y, 0.01f);
    }

    [Fact]
    public void A_list_that_a_script_scrolled_before_the_first_frame_stays_there()
    {
        var view = View(300, 400);
        Touchable("Tall", 0, 0, parent: view.Owner, height: 2000);
        view.ResetPosition();
        view.Move(new(0, 700, 0));
        Frames(3);
        // The item is 2000 high around 0, so its top is at 1000. ResetPosition brings it down to
        // the window's edge at 200, which is a move of -800, and the script adds 700. The first
        // frames must not reset that -100.
        Assert.Equal(-100, view.Transform.LocalPosition.Y);
    }

    [Fact]
    public void A_list_that_was_filled_and_scrolled_while_it_was_hidden_appears_like_that()
    {
        var view = View(300, 400);
        var rows = new SceneObject("Rows", view.Owner).Add<Table>();
        Frames();
        view.Owner.Active = false;
        var items = Enumerable.Range(0, 20).Select(i => Touchable($"Row {i}", 0, 0, parent: rows.Owner, height: 100)).ToArray();
        // No frame runs while the view is hidden, so the script arranges the rows itself before it
        // scrolls to their end.
        rows.Reposition();
        view.ScrollTo(0, 1);
        view.Owner.Active = true;
        Frames(2);
        // The last two rows fill the lowest 200 of the window, with their middles at -50 and -150.
        Assert.Equal([-50, -150], items[^2..].Select(item => MathF.Round(PlaceOf(item).Y)));
    }

    [Fact]
    public void A_long_list_can_be_shown_with_a_few_objects()
    {
        var view = List(itemCount: 6, out var items);
        var wrap = items[0].Parent!.Add<WrapContent>();
        (wrap.itemSize, wrap.maxIndex) = (100, 99);
        var shown = new Dictionary<SceneObject, int>();
        // Keeps the record that each object shows now; an object that is used again overwrites its
        // earlier number.
        wrap.onInitializeItem = (place, _, index) => shown[place] = index;
        Frames();
        Assert.Equal([0, 1, 2, 3, 4, 5], items.Select(item => shown[item]));

        // The list moves 50 * 50 = 2500, which is 25 items of 100, so the six objects go from
        // records 0 to 5 to records 25 to 30. Each move is only half an item.
        for (var i = 0; i < 50; i++)
            view.Move(new(0, 50, 0));
        Assert.Equal([25, 26, 27, 28, 29, 30], shown.Values.Order());
        // A script may load the records again whenever the player has scrolled, and then start anew.
        var stops = 0;
        view.onStoppedMoving = () => stops++;
        view.StartAnew();
        Frames();
        // Starting anew also ends the movement, but a script that loads records when the list
        // stops must not hear of it, or it would load them once more.
        Assert.Equal(0, stops);
        Assert.Equal([0, 1, 2, 3, 4, 5], shown.Values.Order());
        view.Move(new(0, 2500, 0));
        // One jump goes much farther back than the list is long. With maxIndex set, no object may
        // show a record before the first; the endless list in a later test does have negative
        // ones.
        view.Move(new(0, -10000, 0));
        Assert.Equal(0, shown.Values.Min());
    }

    [Fact]
    public void An_open_list_of_choices_closes_when_the_wheel_scrolls_its_row()
    {
        List(itemCount: 6, out var items);
        var choice = items[1].Add<PopupList>();
        (choice.dynamicFont, choice.items) = (Font, ["Officer", "Newcomer"]);
        // Item 1 has its middle at -50 - 100 below the upper edge at 200, which is 50.
        Click(0, 50);
        Assert.True(choice.isOpen);
        InputFeed.Scroll(new(0, -1));
        Frames();
        Assert.False(choice.isOpen);
    }

    [Fact]
    public void An_endless_list_has_items_before_the_first_one_without_being_scrolled()
    {
        var view = List(itemCount: 6, out var items);
        view.Move(new(0, -200, 0));
        var shown = new Dictionary<SceneObject, int>();
        items[0].Parent!.Add<WrapContent>().onInitializeItem = (place, _, index) => shown[place] = index;
        Frames();
        // Moving the content down by 200 leaves room for two items above item 0, and they get the
        // numbers -1 and -2.
        Assert.Contains(-2, shown.Values);
    }

    [Theory]
    [InlineData(300, 3)]
    [InlineData(100, 7)]
    public void An_endless_row_of_pages_opens_at_its_first_page_each_time(int width, int count)
    {
        var view = View(300, 400, ScrollMovement.Horizontal, softness: 20);
        var pages = new SceneObject("Content", view.Owner);
        for (var i = 0; i < count; i++)
            Touchable($"Page {i}", i * width, 0, width - 10, pages, 400);
        var shown = new Dictionary<SceneObject, int>();
        var wrap = pages.Add<WrapContent>();
        (wrap.itemSize, wrap.onInitializeItem) = (width, (place, _, index) => shown[place] = index);
        var center = pages.Add<CenterOnChild>();
        var heard = new List<int>();
        // Reads the number from the dictionary and would throw if the page had none yet, so
        // WrapContent has to report its pages before CenterOnChild names one.
        center.onCenter = page => heard.Add(shown[page]);
        for (var visit = 1; visit <= 3; visit++)
        {
            view.StartAnew();
            Frames(60);
            // The object in the middle is looked up by what it shows, since the objects are used
            // for different pages. After each fresh start both the view and the last call have to
            // speak of page 0, although the visit before ended at page 1.
            Assert.Equal((0, 0), (shown[center.centeredObject!], heard[^1]));
            Assert.InRange(PlaceOf(center.centeredObject!).X, -20, 20);
            // The page before the first is already there, so that the player can go back from page
            // 0 at once.
            Assert.Contains(-1, shown.Values);
            ScrollView.BringIntoView(pages.Children.Single(page => shown[page] == 1));
            Frames(120);
            Assert.Equal(1, heard[^1]);
        }
        // The object in the middle may show another item than the last time, so scripts hear of it also if it is the same one.
        for (var visit = 1; visit <= 2; visit++)
        {
            heard.Clear();
            view.StartAnew();
            Frames(60);
            // The first of these visits comes from page 1, the second from page 0 itself. Each
            // must report page 0 exactly once.
            Assert.Equal([0], heard);
        }
    }

    [Fact]
    public void Typed_text_goes_to_the_selected_field_and_unfinished_text_is_only_shown()
    {
        var field = Field(out var label);
        var heard = new List<string>();
        field.onChange.Add(() => heard.Add(field.value));
        field.onSubmit.Add(() => heard.Add("submit"));
        field.onDeselect.Add(() => heard.Add("deselect"));
        // No field is selected yet, so this text must reach none. It is missing from the list at
        // the end.
        InputFeed.Type("lost");
        Frames();
        Press(0, 0);
        Release(0, 0);
        Assert.True(field.isSelected);

        InputFeed.Type("ab");
        InputFeed.Compose("deng", 4);
        Frames();
        // The unfinished text is in the label but not in the value, and onChange isn't called for
        // it.
        Assert.Equal(("ab", "abdeng"), (field.value, label.text));
        InputFeed.Type("灯");
        Frames();
        Assert.Equal(("ab灯", "ab灯"), (field.value, label.text));

        Strike(Key.Left);
        Strike(Key.Backspace);
        // The caret stood behind the last character. Left puts it behind the b, which Backspace
        // then removes.
        Assert.Equal("a灯", field.value);
        // The last character and Enter come in one frame.
        InputFeed.Type("!");
        Strike(Key.Enter);
        Assert.False(field.isSelected);
        // The exclamation mark goes in at the caret, between the two characters, and its change is
        // heard before Enter submits. Only then is the field deselected.
        Assert.Equal(["ab", "ab灯", "a灯", "a!灯", "submit", "deselect"], heard);
    }

    [Fact]
    public void An_input_field_that_is_hidden_no_longer_takes_the_keyboard()
    {
        var field = Field(out _);
        field.isSelected = true;
        Assert.True(TextInput.IsActive);
        // It is the parent that is hidden, not the field itself.
        field.Owner.Parent!.Active = false;
        Assert.False(TextInput.IsActive);
    }

    [Theory]
    [InlineData("ro Tab la Enter", "ro", "la", true)]
    [InlineData("ro Enter la Enter lost", "ro", "la", true)]
    [InlineData("rob Backspace Tab la Tab", "ro", "la", false)]
    [InlineData("ro👍🏽 Backspace Tab la Tab", "ro", "la", false)]
    [InlineData("ro Tab lam Backspace Enter", "ro", "la", true)]
    [InlineData("or Left Backspace End o", "ro", "", false)]
    [InlineData("rabc +LeftShift Left Left Left -LeftShift o Tab", "ro", "", false)]
    [InlineData("x +LeftControl A -LeftControl ro Enter", "ro", "", false)]
    public void Keys_that_were_pressed_in_one_slow_frame_count_in_their_order(string strokes, string first, string second, bool submits)
    {
        // Enter or Tab in the first field leads to the second one. Only the second one's onSubmit
        // is noted, so the last row, with its single Enter, expects no submission.
        var (name, password) = (Field(out _), Field(out _));
        (name.next, name.isSelected) = (password, true);
        var submitted = "";
        password.onSubmit.Add(() => submitted = $"{name.value} {password.value}");
        foreach (var stroke in strokes.Split(' '))
        {
            // A word that names a Key is struck or, with a sign in front, held or let go; another
            // word is typed. Names are matched with their case, so "A" is a key and "a" would be
            // text. Digits alone would also be read as a key, so typed words need a letter or
            // another sign.
            if (!Enum.TryParse<Key>(stroke.Trim('+', '-'), out var key))
                InputFeed.Type(stroke);
            else if (stroke[0] == '-')
                InputFeed.Release(key);
            else
                InputFeed.Press(key);
        }
        // Everything was fed before this single call. In "or Left Backspace End o" the caret goes
        // between the letters, the o is deleted, and a new o comes behind the r. If text were
        // handled before keys or after them, the result would differ.
        Frames();
        Assert.Equal((first, second, submits ? $"{first} {second}" : ""), (name.value, password.value, submitted));
    }

    [Fact]
    public void A_field_with_several_lines_scrolls_with_the_caret()
    {
        var field = Field(out var label);
        (label.maxLineCount, label.height, field.isSelected) = (0, 3 * 28, true);
        field.Insert("a\nb\nc\nd\ne");
        // A height of 3 * 28 holds three lines at a font size of 28, so of the five lines only the
        // last three are shown, where the caret is.
        Assert.Equal("c\nd\ne", label.text);
        Walk(Key.Up);
        field.Insert("1");
        Walk(Key.Down);
        field.Insert("2");
        // Three strikes up lead from the line of e to that of b, where the 1 goes in. Three
        // strikes down lead back, and the label again shows the last three lines.
        Assert.Equal(("a\nb1\nc\nd\n2e", "c\nd\n2e"), (field.value, label.text));

        static void Walk(Key key)
        {
            for (var i = 0; i < 3; i++)
                Strike(key);
        }
    }

    [Theory]
    [InlineData(1, "x")]
    [InlineData(0, "xone\ntwo")]
    public void Typing_after_a_double_click_replaces_one_line_but_not_several(int maxLineCount, string expected)
    {
        var field = Field(out var label);
        (label.maxLineCount, field.value) = (maxLineCount, "one\ntwo");
        Frames();
        // The text begins at -150 with its top at 20, so this point lies on the first character of
        // the first line.
        Click(-149, 10);
        Click(-149, 10);
        InputFeed.Type("x");
        Frames();
        Assert.Equal(expected, field.value);
    }

    [Fact]
    public void Typing_clicking_and_typing_again_in_one_slow_frame_loses_no_character()
    {
        Touchable("Button", 300, 0);
        var field = Field(out _);
        field.isSelected = true;
        InputFeed.Type("a");
        // The click on the button takes the selection from the field, and the next one gives it
        // back. The b must wait for that second click, or it would be lost.
        Click(300);
        Click(0);
        InputFeed.Type("b");
        Frames(6);
        Assert.Equal("ab", field.value);

        // Hides the inherited Click and runs no frame, so that both clicks stay in one frame with
        // the typed text.
        static void Click(float x)
        {
            InputFeed.MoveMouse(new(960 + x, 540));
            InputFeed.Press(MouseButton.Left);
            InputFeed.Release(MouseButton.Left);
        }
    }

    [Fact]
    public void A_password_that_was_copied_with_the_end_of_its_line_is_pasted_without_it()
    {
        var field = Field(out var label);
        (label.maxLineCount, field.isSelected, Clipboard.Text) = (1, true, "two\r\nlamps\r\n");
        InputFeed.Press(Key.LeftControl);
        Strike(Key.V);
        InputFeed.Release(Key.LeftControl);
        // The line break in the middle becomes a space, and the one at the end is dropped.
        Assert.Equal("two lamps", field.value);
    }

    [Fact]
    public void Scripts_get_what_was_copied_elsewhere_only_when_the_player_pastes_it()
    {
        var field = Field(out _);
        Clipboard.Text = "lamps";
        InputFeed.Press(Key.LeftControl);
        Frames();
        // Here a script calls the method while Control is held. V wasn't struck by the player, so
        // nothing may be pasted.
        field.OnKey(Key.V);
        InputFeed.Release(Key.LeftControl);
        Assert.Equal("", field.value);
    }

    [Fact]
    public void Input_methods_open_their_list_where_the_window_shows_the_caret()
    {
        var field = Field(out var label);
        field.value = "lamp";
        Frames();
        // The picture fills the right half of the window.
        EventCamera.PointerMap = point => new(2 * point.X - 1920, point.Y);
        try
        {
            // The map is static and would disturb other tests if it stayed, so it is taken back
            // even if the selection throws. The caret's area has to be found while the map is set,
            // since it is read only afterwards.
            field.isSelected = true;
        }
        finally
        {
            EventCamera.PointerMap = null;
        }
        var (corner, size) = TextInput.Area;
        // The map turns window x into 2x - 1920, so picture x is at 960 + x / 2 in the window. The
        // text begins at 960 - 150 = 810 in the picture, of which half is 405, and the caret
        // stands behind the text.
        Assert.Equal(960 + 405 + label.printedSize.X / 2, corner.X, 1f);
        // Y counts upwards: the line's top is at 540 + 20 = 560, and 28 less gives its lower edge
        // at 532.
        Assert.Equal((532f, 28f), (corner.Y, size.Y), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 0.1f);
    }

    [Theory]
    [InlineData(InputValidation.Integer, 0, "-1a2-3", "-123")]
    [InlineData(InputValidation.Integer, 0, "１2", "2")]
    [InlineData(InputValidation.Float, 0, "1.5.2", "1.52")]
    [InlineData(InputValidation.Alphanumeric, 0, "a b灯1", "ab1")]
    [InlineData(InputValidation.None, 3, "灯塔照亮", "灯塔照")]
    [InlineData(InputValidation.None, 3, "ab😀", "ab")]
    public void Input_fields_take_only_the_characters_that_they_are_meant_for(InputValidation validation, int limit, string typed, string expected)
    {
        var field = Field(out _);
        (field.validation, field.characterLimit) = (validation, limit);
        // A minus counts only in front and a point only once. The emoji takes two chars, so behind
        // "ab" it would exceed the limit of 3, and it must be left out whole instead of being cut
        // in half.
        field.Insert(typed);
        Assert.Equal(expected, field.value);
    }

    [Theory]
    [InlineData(InputValidation.Integer, "-5", "-3")]
    [InlineData(InputValidation.Float, "1.5", ".")]
    public void Nothing_can_be_typed_in_front_of_a_number_that_would_spoil_it(InputValidation validation, string number, string typed)
    {
        var field = Field(out _);
        (field.validation, field.value, field.caretPosition) = (validation, number, 0);
        // The caret is at the start. "-3" before "-5" would leave a minus in the middle, and "."
        // before "1.5" would make a second point.
        field.Insert(typed);
        Assert.Equal(number, field.value);
    }

    [Fact]
    public void In_a_group_of_toggles_exactly_one_is_on()
    {
        var toggles = Enumerable.Range(0, 3).Select(i =>
        {
            var toggle = Touchable("Toggle", i * 120 - 120, 0).Add<Toggle>();
            (toggle.group, toggle.startsOn) = (7, i == 0);
            return toggle;
        }).ToArray();
        Frames();
        Click(0, 0);
        Assert.Equal([false, true, false], toggles.Select(toggle => toggle.value));
        Click(0, 0);
        // A click on the toggle that is on leaves it on; otherwise the group would have none.
        Assert.True(toggles[1].value);
        toggles[2].validator = _ => false;
        Click(120, 0);
        // The validator refuses the change, so the toggle that was on before stays on.
        Assert.Equal(toggles[1], Toggle.GetActiveToggle(7));
        // A script can show another choice without a callback, as if the player hadn't made it.
        toggles[1].onChange.Add(() => Assert.Fail());
        toggles[0].Set(true, notify: false);
        Assert.Equal(toggles[0], Toggle.GetActiveToggle(7));
        // A CallbackList logs what a callback throws and goes on, so the Assert.Fail above would
        // show up only here.
        Assert.Empty(Logged);
    }

    /// <summary>The tab in the middle is the one that opens otherwise.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void A_window_can_open_at_any_of_its_tabs(int chosen)
    {
        var pages = Enumerable.Range(0, 3).Select(i => new SceneObject($"Page {i}", Root.Owner)).ToArray();
        var tabs = Enumerable.Range(0, 3).Select(i =>
        {
            var tab = Touchable("Tab", 0, 0).Add<Toggle>(toggle => (toggle.group, toggle.startsOn) = (7, i == 1));
            tab.Owner.Add<ToggledObjects>(objects => objects.activate = [pages[i]]);
            return tab;
        }).ToArray();
        // The choice is made before the first frame, when startsOn hasn't taken effect yet, and
        // must win over it. The two rows choose a tab before and a tab after the one that starts
        // on.
        tabs[chosen].value = true;
        Frames();
        Assert.Equal(pages[chosen], Assert.Single(pages, static page => page.Active));
    }

    [Fact]
    public void A_slider_follows_the_finger_and_a_disabled_button_takes_no_click()
    {
        var place = Touchable("Slider", 0, 0, 200);
        var slider = place.Add<Slider>();
        slider.foreground = Add<SpriteWidget>("Fill", 0, 0, 200, 20, place);
        (slider.fillDirection, slider.steps) = (BarDirection.LeftToRight, 5);
        Frames();
        Press(-40, 0);
        // The slider reaches from -100 to 100, so -40 is at 60 / 200 = 0.3. Five steps allow 0,
        // 0.25, 0.5, 0.75 and 1; the nearest is 0.25, which fills 50 of 200.
        Assert.Equal((0.25f, 50), (slider.value, slider.foreground.width));
        Move(500, 0);
        Assert.Equal(1, slider.value);
        // Scripts save the value then.
        var saved = new List<float>();
        slider.onDragFinished.Add(() => saved.Add(slider.value));
        Release(500, 0);
        slider.OnKey(Key.Left);
        Press(-40, 0);
        place.Active = false;
        Release(-40, 0);
        // The release saves 1, the Left key goes one step down to 0.75, and hiding the slider ends
        // the second drag at 0.25. The release after that saves nothing more.
        Assert.Equal([1, 0.75f, 0.25f], saved);

        var clicks = 0;
        var button = Touchable("Button", 0, 200).Add<Button>();
        button.onClick.Add(() => clicks++);
        Click(0, 200);
        button.isEnabled = false;
        Click(0, 200);
        Assert.Equal(1, clicks);
        Assert.Equal(ButtonState.Disabled, button.state);
    }

    [Fact]
    public void A_button_looks_pressed_while_the_pointer_holds_it()
    {
        var place = Touchable("Button", 0, 0);
        var button = place.Add<Button>();
        place.Add<ButtonOffset>();
        (ButtonState, float) Look()
        {
            // The button moves to its offset over some frames, so its place is read only when the
            // movement has ended.
            Frames(15);
            return (button.state, place.Transform.LocalPosition.Y);
        }
        Press(0, 0);
        Assert.Equal((ButtonState.Pressed, -4), Look());
        Move(300, 0);
        // The pointer is still held but no longer over the button. When it comes back without a
        // new press, the button looks pressed again.
        Assert.Equal((ButtonState.Normal, 0), Look());
        Move(0, 0);
        Assert.Equal((ButtonState.Pressed, -4), Look());
        Release(0, 0);
        Assert.Equal((ButtonState.Hover, 0), Look());

        // The pointer comes over the button while its window fades in: the fade has to go on.
        Move(300, 0);
        var fade = place.Add<TweenAlpha>();
        (fade.from, fade.duration) = (0.2f, 0.1f);
        fade.Begin();
        Frames(3);
        Move(0, 0);
        Frames(15);
        // A change of the button's look in mid-fade must neither stop the fade nor keep the
        // half-transparent alpha.
        Assert.Equal(1, place.Get<Widget>()!.alpha);
    }

    [Fact]
    public void A_list_can_also_be_dragged_between_its_items()
    {
        var view = List(itemCount: 20, out var items);
        view.Add<BoxCollider2D>();
        view.panel.autoResizeCollider = true;
        // The item now reaches only from -20 to 20, so the press at 100 misses it and lands on the
        // view's own collider. The check below shows that the item still comes before that
        // collider.
        items[1].Get<Widget>()!.width = 40;
        Assert.Equal(items[1], Events.Find(new(960, 590)));
        Press(100, 50);
        Move(100, 110);
        Assert.Equal(60, PlaceOf(items[0]).Y - 150, 0.01f);
    }

    [Fact]
    public void A_dragged_item_goes_into_the_container_below_it_or_back()
    {
        Add<Widget>("Home", -300, 0, 200, 200);
        var home = Root.Owner.Child("Home")!;
        var bag = Touchable("Bag", 300, 0, 200);
        bag.Add<DragAndDropContainer>();
        var item = Touchable("Item", 0, 0, 60, home);
        item.Add<DragAndDropItem>();
        var next = new SceneObject("Next", home);
        new SceneObject("Above", Root.Owner).Add<DragAndDropRoot>();

        Press(-300, 0);
        Move(0, 0);
        Release(0, 0);
        // Nothing at the middle accepts the item, so it returns home, in front of its neighbour as
        // before and not at the end of the children.
        Assert.Equal([item, next], home.Children);
        Assert.Equal(Vector3.Zero, item.Transform.LocalPosition);
        Press(-300, 0);
        Move(300, 0);
        Release(300, 0);
        Assert.Equal(bag, item.Parent);
    }

    [Fact]
    public void A_dragged_copy_disappears_with_the_window_of_its_item()
    {
        var above = new SceneObject("Above", Root.Owner);
        above.Add<DragAndDropRoot>();
        // Another window has been open above this one.
        new SceneObject("Other", Root.Owner).Add<DragAndDropRoot>().Owner.Active = false;
        var item = Touchable("Item", 0, 0, 60);
        item.Add<DragAndDropItem>(static item => item.carriesCopy = true);

        Press(0, 0);
        Move(100, 0);
        Assert.Single(above.Children);
        item.Active = false;
        Frames();
        Assert.Empty(above.Children);
    }

    [Fact]
    public void An_item_that_is_dragged_while_its_window_closes_is_back_in_its_place()
    {
        var window = Touchable("Window", 0, 0, 400);
        new SceneObject("Above", window).Add<DragAndDropRoot>();
        var bag = Touchable("Bag", 0, 0, 200, window);
        var item = Touchable("Item", 0, 0, 60, bag);
        item.Add<ButtonScale>();
        item.Add<DragAndDropItem>();

        Press(0, 0);
        // Gives ButtonScale time to change the size of the pressed item, which must not remain
        // when the item is back.
        Frames(20);
        Move(100, 0);
        Assert.NotEqual(bag, item.Parent);
        // A closing window shrinks its card.
        bag.Transform.LocalScale = new(0.95f);
        window.Active = false;
        Release(100, 0);
        window.Active = true;
        Frames();
        Assert.Equal((bag, Pose.Origin), (item.Parent, item.Transform.LocalPose));
        // The item can be found by the pointer again, so it isn't left in the state of a dragged
        // one.
        Assert.Equal(item, Events.Find(new(960, 540)));
    }

    [Fact]
    public void A_list_that_was_hidden_during_a_drag_scrolls_again_when_it_is_shown()
    {
        var view = List(itemCount: 20, out _);
        Press(0, 50);
        Move(0, 110);
        view.Owner.Active = false;
        // The release comes while the list is hidden. If the list still took itself for pressed,
        // it wouldn't follow the wheel later.
        Release(0, 110);
        view.Owner.Active = true;
        Frames();
        var before = view.Transform.LocalPosition.Y;
        InputFeed.Scroll(new(0, -1));
        Frames(30);
        // The range is wide because only the scrolling matters, not how far one notch goes.
        Assert.InRange(view.Transform.LocalPosition.Y - before, 50, 500);
    }

    [Fact]
    public void A_list_that_scrolls_elsewhere_while_it_is_pressed_stays_there()
    {
        var view = List(itemCount: 20, out _);
        // A spring is under way when the list is pressed. The release must not let it go on to its
        // old target after ScrollTo has chosen another place.
        SpringPanel.Begin(view.Owner, view.Transform.LocalPosition + new Vector3(0, 100, 0));
        Frames();
        view.OnPress(true);
        view.ScrollTo(0, 1);
        var end = view.Transform.LocalPosition.Y;
        view.OnPress(false);
        Frames(60);
        Assert.Equal(end, view.Transform.LocalPosition.Y, 1f);
    }

    private ScrollView List(int itemCount, out SceneObject[] items)
    {
        var view = View(300, 400);
        var content = new SceneObject("Content", view.Owner);
        items = [.. Enumerable.Range(0, itemCount).Select(i =>
        {
            var item = Touchable($"Item {i}", 0, -50 - i * 100, parent: content, height: 100);
            item.Add<DragScrollView>();
            return item;
        })];
        Frames();
        // The items lie below the middle of the content, the first one's top at 0. This brings
        // that top to the upper edge of the window, which the expected places count on.
        view.ResetPosition();
        return view;
    }

    private InputField Field(out Label label)
    {
        var place = Touchable("Field", 0, 0, 300);
        // The label begins at the left edge of the field, which is 300 wide. Tests that click on
        // the text or look for the caret count on this place and on the font size of 28.
        label = Write("name", -150, 20, 28, place, Overflow.ClampContent, 300, 40);
        label.maxLineCount = 1;
        return place.Add<InputField>();
    }
}
