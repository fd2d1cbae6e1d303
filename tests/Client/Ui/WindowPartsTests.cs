/*
 * Tests the parts that windows are put together from: widget depths, key and button bindings, the
 * sort and share bars, backdrops, screen sizes, fades and lines between widgets. Most tests build
 * a small tree with Put, call one helper or component and read the resulting properties. Where a
 * component does its work during a frame, the test runs Frames before it looks.
 */
using Zvk.Client.Combat;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Ui;
using Zvk.Client.Ui.Keys;
using Zvk.Client.Ui.Order;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;

namespace Zvk.Tests.Client.Ui;

/// <summary>Components that designers add to windows.</summary>
public class WindowPartsTests : WindowTest
{
    [Fact]
    public void The_items_of_a_list_share_their_depths_and_later_widgets_lie_above()
    {
        Define(new() { Name = "Shop" });
        var window = Open("Shop").Owner;
        var list = Put("List", window);
        foreach (var item in (SceneObject[])[Put("A", list), Put("B", list)])
        {
            // The delimiter starts the count anew for each item, so A and B both use the depths 1
            // to 4. Over comes after the highest of them and gets 5.
            item.Add<AutoDepthDelimiter>();
            Put("Icon", item);
            Put("Text", Put("Frame", item));
        }
        var kept = Put("Kept", list);
        // In this mode the depth stays as it was set, and 77 doesn't push Over any higher.
        kept.Add<AutoDepthDelimiter>().m_mode = AutoDepthDelimiter.Mode.Ignore;
        kept.Get<Widget>()!.depth = 77;
        Put("Over", list);
        window.Add<AutoDepth>();
        UIWindowHelp.HandleObjectAttached(list);
        Frames(1);
        Assert.Equal("List 1, A 1, Icon 2, Frame 3, Text 4, B 1, Icon 2, Frame 3, Text 4, Kept 77, Over 5",
            string.Join(", ", list.GetAllBelow<Widget>().Select(widget => $"{widget.Name} {widget.depth}")));
    }

    [Fact]
    public void A_tilted_object_turns_the_shorter_way()
    {
        var card = new SceneObject("Card");
        card.Transform.LocalEuler = new(0, 0, -4);
        LuaManager.Instance!.DoString("require('Common/motion').Turn(CS.World.Find('Card'), 4, 0.3)");
        for (var i = 0; i < 12; i++)
        {
            Frames(1);
            // Angles may be reported from 0 to 360. The remainder turns 356 into -4, so a turn
            // through 0 stays within the range and one the long way round leaves it.
            Assert.InRange(MathF.IEEERemainder(card.Transform.LocalEuler.Z, 360), -4.1f, 4.1f);
        }
        Assert.Equal(4, card.Transform.LocalEuler.Z, 0.1f);
    }

    [Fact]
    public void A_key_reaches_the_uppermost_visible_window()
    {
        var heard = new List<string>();
        foreach (var name in (ReadOnlySpan<string>)["Town", "Shop", "Map"])
        {
            Define(new() { Name = name });
            var button = Put("Back", Open(name).Owner);
            button.Add<UIKeyResponser>().SetKeyCode(Key.Escape);
            UIWindowHelp.BindKeyEvent(button, (_, key) => heard.Add($"{name} {key}"));
        }
        // Map was opened last and lies on top, but while it is hidden the key has to go to Shop.
        Windows.ToggleRendering(Windows.FindWindow("Map")!.Owner, false);
        // Keys are ignored in the frame in which windows change, and in the next.
        Frames(2);
        // Pressing alone does nothing. The button hears the key when it is released.
        InputFeed.Press(Key.Escape);
        Frames(1);
        Assert.Empty(heard);
        InputFeed.Release(Key.Escape);
        Frames(1);
        Assert.Equal(["Shop Escape"], heard);
    }

    [Fact]
    public void The_sort_bar_follows_the_window_on_top()
    {
        var mates = new Dictionary<string, SortMate>();
        foreach (var name in (ReadOnlySpan<string>)["Bag", "People"])
        {
            Define(new() { Name = name, ShowSort = true });
            Open(name);
            mates[name] = Windows.FindWindow(name)!.Owner.Add<SortMate>();
            Windows.PushSortMate(mates[name]);
        }
        Assert.Same(mates["People"], Windows.GetData("SortMate/Current"));
        Windows.RecycleWindow("People");
        // The mate of a closed window is dropped, and the one pushed before it becomes current
        // again.
        Assert.Same(mates["Bag"], Windows.GetData("SortMate/Current"));
    }

    [Theory]
    [InlineData("true", true)]
    [InlineData("0", false)] // Off, though Lua takes 0 for true.
    public void Sharing_is_offered_where_it_is_switched_on(string share, bool offered)
    {
        Define(new() { Name = "ShareScreen" });
        Define(new() { Name = "Shop", ShowShare = true });
        // DoString returns a list of results, and the first is the table with the switch.
        // ShareScreen is opened along with Shop only if the switch is on; otherwise it is never
        // made and FindWindow returns null.
        Windows.SetData("AccountSwitch", LuaManager.Instance!.DoString($"return {{ Share = {share} }}")![0]);
        Open("Shop");
        Assert.Equal(offered, Windows.FindWindow("ShareScreen") is not null);
    }

    /// <summary>The second binding is ignored. A disabled button reacts to nothing.</summary>
    [Fact]
    public void A_button_that_was_bound_twice_reacts_once()
    {
        Define(new() { Name = "Shop" });
        var button = Put("Buy", Open("Shop").Owner);
        button.Add<BoxCollider2D>();
        button.Add<Button>().soundName = "empty";
        var clicks = 0;
        UIWindowHelp.BindButtonEvent(button, _ => clicks++);
        // Adding 10 tells the mistakes apart: 11 would mean that both handlers ran, 10 that the
        // second replaced the first.
        UIWindowHelp.BindButtonEvent(button, _ => clicks += 10);
        EventCamera.Notify(button, PointerEvents.Click);
        Assert.Equal(1, clicks);
        Assert.Null(EventListener.Get(button)!.parameter);

        UIWindowHelp.ChangeWidgetEnable(button, false);
        Assert.Equal((true, false, ButtonState.Disabled), (button.Get<Widget>()!.graify, button.Get<BoxCollider2D>()!.Enabled, button.Get<Button>()!.state));
        UIWindowHelp.ChangeWidgetAlpha(button.Get<Widget>(), 0);
        // An alpha of 0 is raised to 0.002, so the widget never becomes fully transparent by this
        // call.
        Assert.Equal(0.002f, button.Get<Widget>()!.alpha);
    }

    /// <summary>
    /// A flag that is set lets the backdrop reach under the notch on that side. With 90 units kept
    /// clear on the left only, the width is 1920 - 90 = 1830 and the centre moves right by 90 / 2 =
    /// 45. With both sides clear it is 1740 wide and stays centred.
    /// </summary>
    [Theory]
    [InlineData(true, true, 0, 1920)]
    [InlineData(false, true, 45, 1830)]
    [InlineData(false, false, 0, 1740)]
    public void A_backdrop_keeps_clear_of_notches(bool left, bool right, float x, int width)
    {
        var size = new SceneObject("Backdrop").Add<UIWindowSize>(size => (size.m_leftNotch, size.m_rightNotch) = (left, right));
        size.ScreenSizeChangedWithNotch(90);
        var widget = size.Get<Widget>()!;
        Assert.Equal((x, width, 1080), (size.Transform.LocalPosition.X, widget.width, widget.height));
    }

    /// <summary>
    /// The height is what a width of 1920 units needs, but at least 1080. For 1024 x 768 that is
    /// 1920 * 768 / 1024 = 1440, while 2400 x 1000 would give 800 and is raised to 1080. With a
    /// picture of its own the game keeps 1080.
    /// </summary>
    [Theory]
    [InlineData(1024, 768, false, 1440)]
    [InlineData(1920, 1200, false, 1200)]
    [InlineData(2400, 1000, false, 1080)]
    [InlineData(1024, 768, true, 1080)]
    public void Narrow_screens_show_more_above_and_below(int width, int height, bool ownPicture, int units)
    {
        Frames(1);
        Screen.Resize(width, height);
        GameDefine.g_EnableRenderTexture = ownPicture;
        UIBaseProcess.Instance!.ScreenSizeChanged();
        // The setting is static and would otherwise carry over into other tests.
        GameDefine.g_EnableRenderTexture = false;
        Assert.Equal(units, UIBaseProcess.Instance.Get<WidgetRoot>()!.manualHeight);
    }

    [Fact]
    public void The_callback_of_a_fade_runs_even_if_another_fade_replaces_it()
    {
        var root = UIBaseProcess.Instance!;
        var order = new List<string>();
        root.FadeIn(() => order.Add("first"));
        Assert.True(root.IsLockInput(LockInputFlag.Fade | LockInputFlag.Gm));
        root.FadeOut(() => order.Add("at once"));
        root.FadeIn(() => order.Add("second"));
        // No frame has passed yet. FadeOut has called back immediately, and the first FadeIn was
        // replaced, which must not swallow its callback. The second one waits for its fade to end.
        Assert.Equal(["at once", "first"], order);
        Frames(20);
        Assert.Equal(["at once", "first", "second"], order);
        Assert.True(root.mGameFade!.Active);

        root.SetLockFlag(LockInputFlag.NetworkLoading, false);
        root.FadeOut(() => order.Add("out"));
        Frames(20);
        Assert.Equal("out", order[^1]);
        root.FadeOut(() => order.Add("forced"), force: true);
        Frames(20);
        Assert.Equal("forced", order[^1]);
        Assert.False(root.mGameFade.Active || root.IsLockInput(LockInputFlag.Fade));

        // A callback may fade the screen again at once, and that fade lasts.
        root.FadeIn(() => root.FadeOut(() => root.FadeIn(null)));
        // Three fades follow one another here, each started by the callback of the one before,
        // with 20 frames for each. The cleanup after a fade must not undo the one that its
        // callback has just started.
        Frames(60);
        Assert.True(root.mGameFade.Active && root.IsLockInput(LockInputFlag.Fade));

        root.SetBlack(false, () => order.Add("clear"));
        // The black goes away at once, while the callback may take some frames.
        Assert.False(root.mGameFade.Active);
        Frames(20);
        Assert.Equal("clear", order[^1]);
    }

    [Fact]
    public void A_line_lies_on_the_widgets_before_it_and_below_those_after_it()
    {
        var panel = Make<Panel>();
        DrawCallBreaker[] breakers = [.. Enumerable.Range(0, 3).Select(depth =>
            new SceneObject("Place", panel.Owner).Add<DrawCallBreaker>(breaker => breaker.depth = depth))];
        var line = breakers[1].Owner.Add<LineRenderer>();
        // The depth of the panel changes while the line exists, so the line has to take over new
        // values and not just those from its start.
        foreach (var depth in (ReadOnlySpan<int>)[7, 12])
        {
            panel.depth = depth;
            Frames(1);
            Assert.Equal((depth, breakers[1].batch!.renderQueue), (line.SortingOrder, line.RenderQueue));
            // The line must lie strictly between its neighbours. An equal render queue would leave
            // their order open.
            Assert.InRange(line.RenderQueue, breakers[0].batch!.renderQueue + 1, breakers[2].batch!.renderQueue - 1);
        }
    }

    /// <summary>
    /// Makes an object with a widget of its own, which the depth and button tests need to read
    /// depth, alpha or state.
    /// </summary>
    private static SceneObject Put(string name, SceneObject parent)
    {
        var obj = new SceneObject(name, parent);
        obj.Add<Widget>();
        return obj;
    }
}
