/*
 * Drives the sample game's windows through the real window manager, Lua scripts and input feed.
 * The constructor takes the test window, opens a first scene and stores preferences; a test then
 * opens windows, feeds clicks or keys, and lets frames pass by hand before it looks at objects,
 * script values or the log. Nothing moves between calls of Frames or Wait, so each press, release
 * and fade needs frames of its own. Many tests use 30 frames of 1/60, half a second, to let a
 * window finish opening or closing.
 */
using System.Text;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Client.Net.Rest;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Scripting;
using Zvk.Server;
using Zvk.Tests.Client.Scene;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

namespace Zvk.Tests.Client.Ui;

/// <summary>
/// The sample game's own windows, used as a player would. With ZVK_PICTURES set, each test leaves its pictures in that
/// folder.
/// </summary>
public class GameWindowTests : SceneTest
{
    private readonly Window _window = TestWindow.Take();

    public GameWindowTests()
    {
        // The size matters to the tests: the still of the screen is compared with 1920 by 1080,
        // and clicks are computed from places on the screen.
        _window.Resize(1920, 1080);
        Open<SceneBalance>();
        Game.SetData("config/gamePreferences", (LuaTable)LuaManager.Instance!.DoString(
            "return { language = 'en', runtimeSettings = { resolution = 1 }, audioSetting = { bgmVolume = 1, sfxVolume = 1 } }")[0]!);
        // Some tests expect an empty log or exactly one entry, so whatever the start of the game
        // has logged must not count.
        Logged.Clear();
    }

    private static UIWindowManager Windows => UIWindowManager.Instance!;

    public override void Dispose()
    {
        // The game is shut down first; only then does the window get another size and is given up.
        base.Dispose();
        _window.Resize(1280, 720);
        _window.Leave();
    }

    [Fact]
    public void Every_page_of_the_gallery_opens()
    {
        var gallery = Windows.AcquireWindow("Gallery")!.Owner;
        foreach (var page in (ReadOnlySpan<string>)["Controls", "Lists", "Texts", "Pictures", "RichText"])
        {
            // The object that is clicked is the page's tab on the card; the page itself lies under
            // Pages and has the same name.
            Click(gallery.Child($"Card/{page}")!);
            Frames(30, 1 / 60f);
            Assert.True(gallery.Child($"Card/Pages/{page}")!.ActiveInHierarchy);
            Screenshot(page);
        }
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_change_that_the_server_never_answers_does_not_make_others_on_the_same_path_look_lost()
    {
        GameLoop.Stepped = true;
        using var server = LoopbackServer.Start();
        // Both changes go to the same path, so only the body tells them apart. The one with rye
        // gets plain text where a reply of the server would be JSON, and has to end as lost, while
        // oat gets a proper reply and has to end as bought.
        server.Answer("bakery", request =>
        {
            // The login page of a network answers the first change instead of the server.
            if (Encoding.UTF8.GetString(request.Body).Contains("rye"))
                return HttpReply.Text("Welcome to our café");
            // Longer than the first change takes, so that this one is still under way when that is lost.
            Thread.Sleep(300);
            return HttpReply.Json("{}");
        });
        var key = server.SignIn();
        BrannockManager.Instance!.ConfigBearerAuth(key.Token).ConfigOpenId(key.OpenId).ConfigWorldId(1).GameServerUrl = server.Address;

        // One script sends both changes without waiting, so that they overlap. The table comes
        // back still empty, and the callbacks fill it later, while frames pass.
        var told = (LuaTable)LuaManager.Instance!.DoString("""
            local told = {}
            for _, bread in ipairs { "rye", "oat" } do
              require "Town/send"("zvk/bakery", "Post", { bread = bread }, function() table.insert(told, bread .. " bought") end, function() table.insert(told, bread .. " lost") end)
            end
            return told
            """)[0]!;
        Frames(5);
        // Lua counts from 1, hence the range. The entries are sorted because the order in which
        // the two replies arrive doesn't matter here.
        Assert.Equal(["oat bought", "rye lost"], Enumerable.Range(1, (int)told.Length).Select(i => told.Get<string>(i)).Order());
    }

    [Fact]
    public void A_volume_is_saved_once_for_each_change_however_often_the_settings_were_opened()
    {
        var settings = Windows.AcquireWindow("Settings")!;
        // The window is closed at once and opened again, so a script that added its handler at
        // each opening would leave two on a slider, and a single change would be saved twice.
        Windows.RecycleWindow(settings, immediate: true);
        Windows.AcquireWindow("Settings");
        Assert.All(settings.Owner.GetAllBelow<Slider>(includeInactive: true), static slider => Assert.Single(slider.onChange.entries));
    }

    [Fact]
    public void A_window_that_was_opened_twice_can_still_be_seen_after_it_was_closed_once()
    {
        Windows.AcquireWindow("Settings");
        var settings = Windows.AcquireWindow("Settings")!;
        // Two openings and one closing leave the window in use. The half second that follows would
        // be enough for a fade to make it invisible, so the alpha is checked as well as the flag.
        Windows.RecycleWindow(settings);
        Frames(30, 1 / 60f);
        Assert.Equal((true, 1), (settings.InUse, settings.Get<Panel>()!.alpha));
    }

    [Fact]
    public void The_key_Back_closes_the_topmost_window_also_if_one_is_open_twice()
    {
        var settings = Windows.AcquireWindow("Settings")!;
        var gallery = Windows.AcquireWindow("Gallery")!;
        // Settings now lies both below and above Gallery. The first Back takes away only its upper
        // opening, so both windows remain in use; after that Gallery is on top, and the second
        // Back closes it while the lower opening of Settings stays.
        Windows.AcquireWindow("Settings");
        Frames(30, 1 / 60f);
        PressBack();
        Assert.Equal((true, true), (settings.InUse, gallery.InUse));
        PressBack();
        Assert.Equal((true, false), (settings.InUse, gallery.InUse));
    }

    /// <summary>
    /// The key is held for one frame, so that the game can see it go down, and the frames after its
    /// release let a window finish closing before the test looks.
    /// </summary>
    private void PressBack()
    {
        InputFeed.Press(Key.Escape);
        Frames(1, 1 / 60f);
        InputFeed.Release(Key.Escape);
        Frames(30, 1 / 60f);
    }

    [Fact]
    public void A_button_does_what_a_script_has_told_it_last()
    {
        var button = Windows.AcquireWindow("Gallery")!.Owner.Child("Card/Close")!;
        LuaManager.Instance!.Env!.Globals.Set("button", button);
        // Press is called twice for the same button, and each function keeps the bread of its own
        // round. The second has to replace the first: if both ran, or only the first, the test
        // couldn't rely on finding oat.
        LuaManager.Instance.DoString("""
            for _, bread in ipairs { "rye", "oat" } do
              require("Common/window").Press(button, function() bought = bread end)
            end
            """);
        Frames(30, 1 / 60f);
        Click(button);
        Assert.Equal("oat", LuaManager.Instance.DoString("return bought")[0]);
    }

    [Fact]
    public void What_a_script_adds_to_a_place_appears_there()
    {
        var place = new SceneObject("Place", Windows.AcquireWindow("Gallery")!.Owner);
        place.Transform.LocalPosition = new(300, 100, 0);
        LuaManager.Instance!.Env!.Globals.Set("place", place);
        LuaManager.Instance.DoString("""require("Common/window").Add("Widgets/Text", place)""");
        // The new object must lie at the origin of its place, not of the window, so its local
        // position is about zero although the place itself is at 300, 100.
        Assert.True(place.Children[0].Transform.LocalPosition.Length() < 0.01f);
    }

    [Fact]
    public void A_record_that_a_script_cannot_show_is_left_out_of_its_list()
    {
        var list = new SceneObject("List");
        list.SetParent(Windows.AcquireWindow("Gallery")!.Owner);
        list.Add<Grid>().pivot = Pivot.Center;
        LuaManager.Instance!.Env!.Globals.Set("list", list);
        // The function fails for the second of three records. The list has to log that once, hide
        // the row and go on, so that lamp still appears.
        LuaManager.Instance.DoString("""
            require("Common/window").Fill(list, "Widgets/Gift", { "bread", "ghost", "lamp" }, function(row, record)
              row.Name = record
              if record == "ghost" then error "nobody knows this" end
            end)
            """);
        Assert.Equal(["bread", "lamp"], list.Children.Where(static row => row.Active).Select(static row => row.Name));
        Assert.Contains("nobody knows this", Assert.Single(Logged));

        // Two records follow three, so one row is left over. With two rows their places mirror
        // each other around zero; if a third still counted, the second row would stand in the
        // middle instead.
        LuaManager.Instance.DoString("""require("Common/window").Fill(list, "Widgets/Gift", { "oil", "rope" }, function(row, record) row.Name = record end)""");
        Assert.Equal(["oil", "rope"], list.Children.Where(static row => row.Active).Select(static row => row.Name));
        // The list is centred without the row that isn't needed any more.
        Assert.Equal(-list.Children[0].Transform.LocalPosition.X, list.Children[1].Transform.LocalPosition.X);
    }

    [Fact]
    public void A_list_that_is_hidden_right_after_a_click_in_it_still_gets_its_new_records()
    {
        var gallery = Windows.AcquireWindow("Gallery")!.Owner;
        // The list is made by hand, so it takes the layer of the gallery, and its panel gets a
        // high depth to lie above the gallery's own widgets; otherwise the click might not reach
        // the row.
        var list = new SceneObject("List", gallery) { Layer = gallery.Layer };
        list.Add<Grid>();
        list.Add<Panel>().depth = 1000;
        LuaManager.Instance!.Env!.Globals.Set("list", list);
        Fill("'bread'");
        Frames(30, 1 / 60f);
        Click(list.Children[0]);
        Fill("'oil', 'rope'");
        // The row under the pointer stays for a moment.
        Assert.Equal("bread", list.Children[0].Name);
        // The new records are still held back at this point. Hiding the list must not lose them:
        // they have to be in the rows after a second, even though the list is inactive.
        list.Active = false;
        Frames(60, 1 / 60f);
        Assert.Equal(["oil", "rope"], list.Children.Select(static row => row.Name));

        // The records are pasted in as Lua source, quotes included. Doubled braces stand for
        // single ones in the interpolated string, so the script sees a table such as { 'oil',
        // 'rope' }.
        static void Fill(string records) => LuaManager.Instance!.DoString(
            $"require('Common/window').Fill(list, 'Widgets/Gift', {{ {records} }}, function(row, record) row.Name = record end, print)");
    }

    [Fact]
    public void A_list_of_thousands_shows_all_its_records_with_a_few_rows()
    {
        var view = new SceneObject("View");
        view.SetParent(Windows.AcquireWindow("Gallery")!.Owner);
        var panel = view.Add<Panel>();
        (panel.clips, panel.clipSize) = (true, new(800, 500));
        var scroll = view.Add<ScrollView>();
        var list = new SceneObject("List");
        list.SetParent(view);
        var grid = list.Add<Grid>();
        (grid.maxPerLine, grid.cellWidth, grid.cellHeight) = (3, 130, 130);
        LuaManager.Instance!.Env!.Globals.Set("list", list);

        Fill(5000);
        // A view 500 high shows parts of 4 lines of 130, and 4 lines of 3 make 12 records.
        Assert.Equal(Enumerable.Range(1, 12), InView());
        scroll.ScrollTo(0, 1);
        // 5000 is 1666 full lines and 2 more records, so the last 4 lines hold 3 * 3 + 2 = 11
        // records, from 4990 on.
        Assert.Equal(Enumerable.Range(4990, 11), InView());
        scroll.ScrollTo(0, 0.5f);
        var middle = InView();
        Assert.Equal(Enumerable.Range(middle[0], middle.Count), middle);
        Assert.Contains(2500, middle);
        // At least the 12 visible rows must exist, but far fewer than 5000: rows are used again
        // for other records while the list scrolls.
        Assert.InRange(list.Children.Count, 12, 100);

        scroll.ScrollTo(0, 1);
        // The list shrinks while it is scrolled to its old end, which lies beyond the new one, so
        // the view has to come back to where record 3000 is the last.
        Fill(3000);
        Assert.Equal(3000, InView()[^1]);
        Fill(4);
        Assert.Equal([1, 2, 3, 4], InView());
        Assert.Equal(4, list.Children.Count(static row => row.Active));

        // The three frames give the list time to lay out its rows before InView reads their
        // places. Each row is named after its record, which is how InView knows the numbers.
        void Fill(int count)
        {
            LuaManager.Instance!.DoString($$"""
                local records = {}
                for i = 1, {{count}} do records[i] = { id = i } end
                require("Common/window").Fill(list, "Widgets/Gift", records, function(row, record) row.Name = tostring(record.id) end)
                """);
            Frames(3);
        }

        // The numbers of all records in view, in reading order.
        List<int> InView() => [.. list.Children.Where(row => panel.IsVisible(row.Get<Widget>()))
            .OrderByDescending(static row => row.Transform.LocalPosition.Y).ThenBy(static row => row.Transform.LocalPosition.X).Select(static row => int.Parse(row.Name))];
    }

    [Fact]
    public void A_town_whose_script_is_broken_gives_a_message_instead_of_an_empty_screen()
    {
        // A loader in package.preload is what require takes for a module that isn't loaded yet, so
        // this has to be in place before the town opens.
        LuaManager.Instance!.DoString("package.preload['Town/changes'] = function() error 'broken' end");
        Add<SceneCity>();
        Open<SceneCity>();
        Wait(static () => Windows.FindWindow("Message") is not null);
        Assert.Contains(Logged, static line => line.Contains("broken", StringComparison.Ordinal));
    }

    [Fact]
    public void A_cartoon_whose_window_is_broken_leads_on_to_the_town()
    {
        Add<SceneCartoon>();
        Add<SceneCity>();
        // The cartoon is loaded while Common/text still works. Then that module is removed from
        // package.loaded, since require would otherwise return the loaded one and never reach the
        // broken loader.
        LuaManager.Instance!.DoString("local cartoon = require 'Town/cartoon' package.loaded['Common/text'], package.preload['Common/text'] = nil, function() error 'broken' end cartoon.Show()");
        Wait(static () => Scenes.Current == nameof(SceneCity));
        Assert.Contains(Logged, static line => line.Contains("broken", StringComparison.Ordinal));
    }

    [Fact]
    public void A_setting_is_still_there_after_the_game_has_restarted()
    {
        // Each call also opens the gallery, since it acquires the window before it reads the
        // toggle.
        bool Chosen() => Windows.AcquireWindow("Gallery")!.Owner.Child("Card/Pages/Controls/News")!.Get<Toggle>()!.value;
        Assert.False(Chosen());
        Frames(30, 1 / 60f);
        Click(Windows.FindWindow("Gallery")!.Owner.Child("Card/Pages/Controls/News")!);
        Assert.True(Chosen());
        Game.UninitManagers();
        Game.InitManagers();
        // This call is made only to open the window anew after the restart; its toggle is checked
        // after a frame, when the window has had time to take over the saved setting.
        _ = Chosen();
        Frames(1);
        Assert.True(Chosen());
    }

    [Fact]
    public void An_item_that_was_dropped_into_a_container_is_drawn_above_it()
    {
        var card = Windows.AcquireWindow("Gallery")!.Owner.Child("Card")!;
        var item = WidgetTools.AddWidget<Widget>(card);
        var container = WidgetTools.AddWidget<Widget>(card);
        container.autoResizeCollider = true;
        container.Owner.Add<BoxCollider2D>();
        container.Owner.Add<DragAndDropContainer>();
        item.Owner.Add<DragAndDropItem>();
        // This leaves the mouse over the container. The drag is then only announced by events,
        // without moving the mouse, so the item is dropped on what lies under the pointer.
        Click(container.Owner);
        EventCamera.Notify(item.Owner, PointerEvents.DragStart);
        EventCamera.Notify(item.Owner, PointerEvents.DragEnd);
        Frames(1);
        Assert.Equal(container.Owner, item.Owner.Parent);
        Assert.True(item.depth > container.depth);
    }

    /// <summary>Such as when a script saves a text as soon as the player leaves its field.</summary>
    [Fact]
    public void A_click_counts_also_if_the_game_has_asked_a_server_since_the_press()
    {
        var clicks = 0;
        var button = Windows.AcquireWindow("Gallery")!.Owner.Child("Card/Close")!;
        EventListener.Get(button)!.onClick = _ => clicks++;
        Frames(60, 1 / 60f);
        var seen = UIBaseProcess.Instance!.GetCamera()!.WorldToScreen(button.Transform.Position);
        InputFeed.MoveMouse(new(seen.X, seen.Y));
        InputFeed.Press(MouseButton.Left);
        Frames(1, 1 / 60f);
        // The window for waiting comes and goes while the button is held down, with a frame after
        // each step. The release must still count as the end of the same click, exactly once.
        Windows.AcquireWindow("Waiting");
        Frames(1, 1 / 60f);
        Windows.RecycleWindow("Waiting");
        Frames(1, 1 / 60f);
        InputFeed.Release(MouseButton.Left);
        Frames(1, 1 / 60f);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Sounds_have_the_volume_that_the_game_lists() =>
        Assert.Equal((0.2f, 1), (SoundManager.Instance!.GetSoundClip("Sound/page")!.Volume, SoundManager.Instance.GetSoundClip("Music/town")!.Volume));

    [Fact]
    public void A_still_of_the_screen_can_be_shown_on_an_object()
    {
        Windows.AcquireWindow("Message");
        Frames(30, 1 / 60f);
        var plane = new SceneObject("Plane").Add<MeshRenderer>();
        UIBaseProcess.Instance!.StartRoutine(UIBaseProcess.Instance.CaptureScreenTexture());
        // The routine isn't told about the plane, but after one frame the plane must carry the
        // picture and be 1920 / 1080 = 16/9 wide.
        Frames(1);
        var frozen = Assert.IsType<Texture>(plane.Material.MainTexture).Picture!;
        Assert.Equal((1920, 1080, 16 / 9f), (frozen.Width, frozen.Height, plane.Transform.LocalScale.X));
        // Row 700 isn't the middle one, so a picture turned upside down would be compared at row
        // 379 instead. The count of colours below rules out an empty picture.
        Assert.Equal(Game.RenderTexture!.Read()[960, 700], frozen[960, 700]);
        Assert.True(frozen.Pixels.Distinct().Count() > 100);
    }

    [Fact]
    public void A_question_waits_for_its_answer_before_the_next_message_is_shown()
    {
        var answers = new List<string>();
        // Both messages are sent at once. The question has to be on the card first, and the notice
        // may take its place only after Yes was clicked, which hands YES to the callback.
        Game.BroadcastGameEvent("ShowMessageYesNo", "Two lamps are out on the breakwater. Shall we look after them now?", (Action<string>)answers.Add);
        Game.BroadcastGameEvent("ShowMessageOK", "镇子亮了。");
        Frames(30, 1 / 60f);
        Screenshot("Question");
        var card = Windows.FindWindow("Message")!.Owner.Child("Card")!;
        Assert.Equal("Yes", card.Child("Yes/Text")!.Get<Label>()!.text);
        Click(card.Child("Yes")!);
        Assert.Equal(["YES"], answers);

        Frames(30, 1 / 60f);
        Screenshot("Notice");
        Assert.Equal("镇子亮了。", card.Child("Text")!.Get<Label>()!.text);
        Click(card.Child("OK")!);
        Frames(30, 1 / 60f);
        Assert.False(Windows.FindWindow("Message")!.InUse);
        Assert.Empty(Logged);
    }

    /// <summary>Clicks the middle of an object with the mouse.</summary>
    private static void Click(SceneObject target)
    {
        // The place in the world is turned into one on the screen by the camera of the interface.
        // The mouse moves a frame before the press, so that the game knows what lies under it, and
        // press and release fall into different frames to be seen as two steps.
        var seen = UIBaseProcess.Instance!.GetCamera()!.WorldToScreen(target.Transform.Position);
        InputFeed.MoveMouse(new(seen.X, seen.Y));
        Frames(1, 1 / 60f);
        InputFeed.Press(MouseButton.Left);
        Frames(1, 1 / 60f);
        InputFeed.Release(MouseButton.Left);
        Frames(1, 1 / 60f);
    }

    /// <summary>
    /// Saves what the game's render texture holds now, so callers let the window finish opening
    /// first. An earlier picture of the same name is overwritten.
    /// </summary>
    private static void Screenshot(string name)
    {
        if (Environment.GetEnvironmentVariable("ZVK_PICTURES") is not { } folder)
            return;
        Directory.CreateDirectory(folder);
        File.WriteAllBytes(Path.Combine(folder, $"Window.{name}.png"), Game.RenderTexture!.Read().EncodePng());
    }
}
