/*
 * Tests that the window manager stays consistent when windows open and close in awkward orders,
 * often from within their own hooks. The constructor defines screens that show one of two bars,
 * and a window that closes itself as it opens. The first test plays random stories through Act,
 * compares the stack, the depths and the bars, and then goes back until nothing is open. The other
 * tests define windows whose Focus or UninitWindow calls the manager again while it is still busy
 * with them.
 */
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Ui;

/// <summary>Opens and closes windows in any order, also within one frame.</summary>
public sealed class WindowOrderTests : WindowTest
{
    private static readonly string[] _screens = ["Town", "Shop", "Note"];

    public WindowOrderTests()
    {
        Define(new() { Name = "Town", FullScreen = true, Navigatable = true, ShowResource = true });
        Define(new() { Name = "Shop", FullScreen = true, Navigatable = true, ShowResource = true }, closing: 0.1f);
        Define(new() { Name = "Note", Navigatable = true, ShowNavigation = true });
        // InitWindow closes the window while the call that opens it is still running.
        Define(new() { Name = "Shy", Navigatable = true, ShowNavigation = true }, "function InitWindow() CS.UIWindowManager.Instance:RecycleWindow 'Shy' end");
        Define(new() { Name = "Resource" });
        Define(new() { Name = "Navigation" });
    }

    [Fact]
    public void The_last_window_lies_on_top_and_bars_close_with_the_windows_that_show_them()
    {
        for (var seed = 0; seed < 500; seed++)
        {
            // The seed fixes the whole story, so a failure can be repeated from the number at the
            // start of its message.
            var chance = new Random(seed);
            var story = $"{seed}: Town";
            Open("Town");
            // Act opens the named window for both 7 and 8, which makes this the most frequent
            // step. A name is drawn for each step, also for those that don't use it.
            for (var i = 0; i < 12; i++)
                story += ", " + Act(chance.Next(9), _screens[chance.Next(_screens.Length)]);
            // Gives Shop time for its closing of 0.1 seconds, and windows requested in the
            // background time to arrive.
            Frames(10);

            var top = Windows.WindowStackOnTop();
            Assert.True(top is null || (top.InUse && Windows.IsRendering(top.Owner)), $"{story}: {top?.Name} can't be seen");
            // If there is no window on top, no screen may be open either. Otherwise top would be
            // null here and the test would fail with an exception.
            Assert.True(_screens.Where(IsOpen).All(name => DepthOf(name) <= DepthOf(top!.Name)), $"{story}: {top?.Name} is covered");
            // Resource belongs to Town and Shop, Navigation to Note. Shy shows Navigation too but
            // has closed itself, so it must not leave the bar behind.
            Assert.True((IsOpen("Town") || IsOpen("Shop"), IsOpen("Note")) == (IsOpen("Resource"), IsOpen("Navigation")), $"{story}: wrong bars");

            // A story opens at most 13 windows, the first Town and one for each step, so 15 steps
            // back are enough.
            for (var i = 0; i < 15; i++)
            {
                Windows.BroadcastGameEvent("OnNavigation", "Back");
                Frames(4);
            }
            Assert.False(World.FindComponents<UILuaWindow>().Any(window => window.InUse), $"{story}: something stays open");
            // Destroys the cached windows so that the next story starts afresh.
            Windows.PurgeCachedWindows(true);
        }
    }

    [Fact]
    public void A_window_may_close_or_reopen_itself_in_Focus_and_UninitWindow()
    {
        const string Find = "local windows = CS.UIWindowManager.Instance";
        // Busy closes itself when it gets the focus, Menu when it loses it. News opens itself
        // again the first time it is closed.
        Define(new() { Name = "Busy", Navigatable = true }, $"{Find} function Focus(on) if on then windows:RecycleWindow 'Busy' end end");
        Define(new() { Name = "Menu", FullScreen = true, Navigatable = true }, $"{Find} function Focus(on) if not on then windows:RecycleWindow 'Menu' end end", closing: 0.1f);
        Define(new() { Name = "News", Navigatable = true }, $"{Find} local more = true function UninitWindow() if more then more = false windows:AcquireWindow 'News' end end");
        Open("Menu");
        // The second opening first takes the focus from Menu, which makes Menu close itself in the
        // middle of being opened.
        Open("Menu");
        Frames(10);
        Open("Town");
        Open("Busy");
        Open("News");
        // News is on top twice because it reopens itself once. Busy is gone already, so Town comes
        // next, and below Town nothing is left.
        foreach (var name in (ReadOnlySpan<string?>)["News", "News", "Town", null])
        {
            var top = Windows.WindowStackOnTop();
            Assert.Equal(name, top?.Name);
            Assert.True(top is null || Windows.IsRendering(top.Owner));
            Windows.BroadcastGameEvent("OnNavigation", "Back");
        }
        Frames(10);
        Assert.False(IsOpen("Menu") || IsOpen("Busy") || IsOpen("News"));
    }

    /// <summary>
    /// The window is closed once through the manager and once by clearing InUse directly. Only the
    /// first Focus does so, or the window would reopen itself without end.
    /// </summary>
    [Theory]
    [InlineData("if opened == 1 then windows:RecycleWindow 'Busy' windows:AcquireWindow 'Busy' end")]
    [InlineData("if opened == 1 then windows:FindWindow('Busy').InUse = false windows:AcquireWindow 'Busy' end")]
    public void A_window_that_closes_and_opens_itself_while_it_opens_is_open_once(string focus)
    {
        Define(new() { Name = "Busy", ShowNavigation = true }, $"local windows, opened = CS.UIWindowManager.Instance, 0 function Focus(on) if on then opened = opened + 1 {focus} end end");
        Open("Busy");
        Assert.True(IsOpen("Busy") && IsOpen("Navigation"));
        // A single closing has to be enough, so the nested opening must not count as a second one.
        Windows.RecycleWindow("Busy");
        Assert.False(IsOpen("Busy") || IsOpen("Navigation"));
    }

    /// <summary>A window of news does so: when one has been read it opens again for the next, and closes if there is none.</summary>
    [Fact]
    public void A_window_that_opens_and_closes_itself_while_it_closes_can_still_be_opened()
    {
        // Call 1 is the first opening. Call 2 comes when the second Open cuts the closing short,
        // and opens the window from inside; call 3 closes it again. The outer Open must still end
        // with an open window.
        Define(new() { Name = "News", Navigatable = true }, """
            local windows, calls = CS.UIWindowManager.Instance, 0
            function Focus()
              calls = calls + 1
              if calls == 2 then windows:AcquireWindow "News" elseif calls == 3 then windows:RecycleWindow "News" end
            end
            """, closing: 0.1f);
        Open("News");
        Windows.RecycleWindow("News");
        Open("News");
        Frames(10);
        Assert.True(Windows.FindWindow("News") is { InUse: true, Recycling: false } news && Windows.IsRendering(news.Owner));
        Windows.RecycleWindow("News");
        Frames(10);
        Assert.False(IsOpen("News"));
        Assert.Null(Windows.WindowStackOnTop());
    }

    [Fact]
    public void A_window_that_closes_the_one_covering_it_does_not_leave_a_black_screen()
    {
        // Shop covers Town and Call, and Call loses the focus while Shop is still opening. Closing
        // Shop at that point must make both visible again.
        Define(new() { Name = "Call", Navigatable = true }, "function Focus(on) if not on then CS.UIWindowManager.Instance:RecycleWindow 'Shop' end end");
        Open("Town");
        Open("Call");
        Open("Shop");
        Frames(10);
        Assert.Equal((true, true, false), (Windows.IsRendering(Windows.FindWindow("Town")!.Owner), Windows.IsRendering(Windows.FindWindow("Call")!.Owner), IsOpen("Shop")));
    }

    /// <summary>
    /// Performs one step and returns the words that describe it in the story.
    /// </summary>
    private string Act(int kind, string name)
    {
        switch (kind)
        {
            case 0:
                Windows.BroadcastGameEvent("OnNavigation", "Back");
                return "back";
            case 1:
                Frames(2);
                return "2 frames";
            case 2:
                Windows.DestroyWindow(name);
                return $"{name} destroyed";
            case 3:
                Windows.AcquireWindowAsync(name);
                return $"{name} later";
            case 4:
                // Opens the window in place of the one on top instead of above it.
                Windows.AcquireWindow(name, replaceTop: true);
                return $"{name} instead";
            case 5:
                Open("Shy");
                return "Shy";
            case 6:
                Windows.RecycleWindow(name);
                return $"{name} closed";
            default:
                Open(name);
                return name;
        }
    }

    /// <summary>
    /// FindWindow also returns closed windows that are cached, so finding one doesn't mean that it
    /// is open.
    /// </summary>
    private static bool IsOpen(string name) => Windows.FindWindow(name) is { InUse: true };

    private static int DepthOf(string name) => Windows.FindWindow(name)!.Get<Panel>()!.depth;
}
