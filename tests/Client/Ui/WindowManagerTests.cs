/*
 * Tests how the window manager opens, covers, closes, caches and destroys windows, mainly by the
 * order in which the hooks of their scripts run. A test describes its windows with Define, opens
 * them and compares the reported calls with Take, which also empties the report for the next step.
 * Windows close through RecycleWindow or through the OnNavigation event that Navigate sends. A
 * closed window stays cached, so a later opening skips SetupWindow until the window is destroyed
 * or purged.
 */
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Sound;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Ui;

public class WindowManagerTests : WindowTest
{
    [Fact]
    public void The_hooks_of_a_windows_script_are_called_in_order()
    {
        Define(new() { Name = "Town", FullScreen = true, Navigatable = true });
        Define(new() { Name = "Note", Navigatable = true });
        Define(new() { Name = "Shop", FullScreen = true, Navigatable = true, ShowResource = true });
        Define(new() { Name = "Resource" });

        Open("Town");
        Assert.Equal(["Town SetupWindow", "Town Focus true", "Town InitWindow"], Take());
        Open("Note");
        Take();

        // A full-screen window covers all windows down to the last full-screen one, and opens the bar that it shows.
        Open("Shop");
        // The covered windows lose the focus from the top down before Shop gets it. The bar
        // follows only when Shop has been initialised.
        Assert.Equal(["Shop SetupWindow", "Note Focus false", "Town Focus false", "Shop Focus true", "Shop InitWindow",
            "Resource SetupWindow", "Resource Focus true", "Resource InitWindow"], Take());
        Assert.Equal([false, false, true], Rendering("Town", "Note", "Shop"));

        // A window that is opened again while it is open has to be closed twice.
        Open("Shop");
        // Neither SetupWindow nor InitWindow runs for the second opening. The bar is opened a
        // second time along with its window, so that one closing leaves both of them open.
        Assert.Equal(["Shop SaveContext", "Shop Focus false", "Shop Focus true", "Resource SaveContext", "Resource Focus true"], Take());
        Windows.RecycleWindow("Shop");
        Assert.Equal(["Resource LoadContext", "Shop LoadContext", "Shop Focus true"], Take());
        Assert.Equal([false, false, true], Rendering("Town", "Note", "Shop"));

        Navigate("Back");
        // The bar goes before the window that shows it. The uncovered windows get the focus back
        // afterwards, again from the top down.
        Assert.Equal(["Shop BackWindow", "Resource Focus false", "Resource UninitWindow", "Shop Focus false", "Shop UninitWindow",
            "Note Focus true", "Town Focus true"], Take());
        Assert.Equal([true, true, false], Rendering("Town", "Note", "Shop"));

        // Going back to a window further down closes all windows above it.
        Open("Shop");
        Take();
        Navigate("Town");
        // Windows close one at a time, so Note gets the focus for a moment before it is closed as
        // well.
        Assert.Equal(["Shop BackWindow", "Resource Focus false", "Resource UninitWindow", "Shop Focus false", "Shop UninitWindow",
            "Note Focus true", "Town Focus true", "Note BackWindow", "Note Focus false", "Note UninitWindow"], Take());
        Assert.Equal("Town", Windows.GetData("NavigationContext"));

        Windows.PurgeCachedWindows();
        // Town is still open and goes through Focus and UninitWindow first. The other three were
        // closed before and are only destroyed.
        Assert.Equal(["Town Focus false", "Town UninitWindow", "Town DestroyWindow", "Note DestroyWindow", "Shop DestroyWindow", "Resource DestroyWindow"], Take());
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_window_that_was_closed_and_opened_again_hears_everything_once()
    {
        // InitWindow runs at each of the two openings and registers both callbacks again. If
        // closing didn't remove the first pair, each message would be heard twice.
        Define(new() { Name = "Bag" }, """
            function InitWindow()
              this:Bind("coins", function(coins) tell("coins " .. coins) end)
              this:RegisterGameEvent("Rain", function() tell "rain" end)
            end
            """);
        Open("Bag");
        Windows.RecycleWindow("Bag");
        Open("Bag");
        Take();
        Windows.SetData("coins", 7);
        Windows.BroadcastGameEvent("Rain");
        Assert.Equal(["coins 7", "rain"], Take());
    }

    [Fact]
    public void What_a_script_waits_for_still_comes_when_its_window_is_opened_a_second_time()
    {
        // The second opening doesn't run InitWindow again, so the call is requested once. It must
        // be neither cancelled nor repeated by that opening.
        Define(new() { Name = "Oven" }, """
            function InitWindow()
              this:DelayInvokeInFrames(2, function() tell "baked" end)
            end
            """);
        Open("Oven");
        Open("Oven");
        Take();
        Frames(3);
        Assert.Equal(["baked"], Take());
    }

    [Fact]
    public void A_window_that_was_opened_twice_brings_back_the_music_from_before()
    {
        AppFacade.Instance.AddManager<SoundManager>();
        var sounds = SoundManager.Instance!;
        Define(new() { Name = "Inn", Music = "fiddle", ResumePreviousMusic = true });
        sounds.PlayMusic("town");
        Open("Inn");
        // If this opening remembered the music that is playing now, it would store "fiddle", and
        // "town" would never come back.
        Open("Inn");
        Assert.Equal("fiddle", sounds.GetCurrentMusic());
        Windows.RecycleWindow("Inn");
        Assert.Equal("fiddle", sounds.GetCurrentMusic());
        Windows.RecycleWindow("Inn");
        Assert.Equal("town", sounds.GetCurrentMusic());
    }

    [Fact]
    public void A_window_loaded_in_the_background_opens_at_the_end_of_a_frame()
    {
        Define(new() { Name = "Mail" });
        var arrived = new List<string>();
        Windows.AcquireWindowAsync("Mail", window => arrived.Add($"first {window.Name}"));
        Windows.AcquireWindowAsync("Mail", _ => arrived.Add("second"));
        Assert.True(Windows.IsPending("Mail"));
        // A request alone runs no hook of the script.
        Assert.Empty(Heard);
        Frames(3);
        // A window is loaded only once at a time: the callback of the second request is never called.
        Assert.Equal(["first Mail"], arrived);
        Assert.False(Windows.IsPending("Mail"));
        Assert.Equal(["Mail SetupWindow", "Mail Focus true", "Mail InitWindow"], Take());

        // No window of this name is defined. The request must stop pending all the same, and its
        // callback isn't called.
        Windows.AcquireWindowAsync("Nowhere", _ => arrived.Add("nowhere"));
        Frames(3);
        Assert.False(Windows.IsPending("Nowhere"));
        Assert.Single(arrived);
    }

    /// <summary>Otherwise the second half of a double click would press a button of the new window.</summary>
    [Fact]
    public void A_window_takes_no_clicks_before_it_has_been_visible_for_a_moment()
    {
        Define(new() { Name = "Shop" });
        var shop = Open("Shop");
        // One frame isn't enough to settle the window, even a frame of 2 seconds.
        Frames(1, seconds: 2);
        Assert.False(shop.IsSettled);
        Frames(10);
        Assert.True(shop.IsSettled);
    }

    [Fact]
    public void A_window_opened_while_it_loads_in_the_background_is_made_once()
    {
        Define(new() { Name = "Mail" });
        UILuaWindow? arrived = null;
        Windows.AcquireWindowAsync("Mail", window => arrived = window);
        // Open doesn't wait for the pending request but makes the window itself. The request then
        // has to hand out this same window.
        var opened = Open("Mail");
        Frames(3);
        Assert.Same(opened, arrived);
        Assert.Equal(["Mail SetupWindow", "Mail Focus true", "Mail InitWindow"], Take());
        // Inactive objects are searched too, as a surplus copy might be hidden.
        Assert.Single(World.FindComponents<UILuaWindow>(includeInactive: true), window => window.Name.StartsWith("Mail"));
    }

    [Fact]
    public void Destroying_a_window_that_was_opened_twice_leaves_nothing_behind()
    {
        Define(new() { Name = "Town", Navigatable = true });
        Define(new() { Name = "Shop", Navigatable = true });
        Open("Town");
        Open("Shop");
        Open("Shop");
        Take();
        Windows.DestroyWindow("Shop");
        // Destroying doesn't count openings: though Shop was opened twice, it loses the focus and
        // is uninitialised once.
        Assert.Equal(["Shop Focus false", "Shop UninitWindow", "Shop DestroyWindow"], Take());
        Assert.Equal("Town", Windows.WindowStackOnTop()?.Name);
        Assert.Equal("Town", Windows.GetData("NavigationContext"));
        // Setting the depths anew must not stumble over the destroyed window, which would show in
        // Logged.
        Windows.ResetPanelDepth();
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_window_can_be_opened_again_while_it_closes()
    {
        Define(new() { Name = "Town", Navigatable = true });
        Define(new() { Name = "Shop", Navigatable = true }, closing: 0.3f);
        Open("Town");
        Open("Shop");
        Take();
        Windows.RecycleWindow("Shop");
        Frames(2);
        // The hooks wait for the end of the closing animation, but the window has already left the
        // top of the stack.
        Assert.Empty(Take());
        Assert.Equal("Town", Windows.WindowStackOnTop()?.Name);

        Open("Shop");
        // Opening completes the interrupted closing first, so each InitWindow is still matched by
        // an UninitWindow.
        Assert.Equal(["Shop Focus false", "Shop UninitWindow", "Shop Focus true", "Shop InitWindow"], Take());
        // The second closing takes its full time, though the first one would have ended sooner.
        Windows.RecycleWindow("Shop");
        // Two frames of the first closing had passed already. Had it gone on, it would have ended
        // within these eight, because a closing of 0.3 seconds is over by the tenth frame.
        Frames(8);
        Assert.Empty(Take());
        Frames(2);
        Assert.Equal(["Shop Focus false", "Shop UninitWindow"], Take());
        Assert.False(Windows.FindWindow("Shop")!.InUse);
        Assert.Equal("Town", Windows.WindowStackOnTop()?.Name);
        Assert.Empty(Logged);
    }

    /// <summary>One broken script must not lock its window for good.</summary>
    [Theory]
    [InlineData("InitWindow")]
    [InlineData("UninitWindow")]
    public void A_window_whose_script_fails_opens_and_closes_again(string hook)
    {
        Define(new() { Name = "Town", Navigatable = true });
        // The script keeps the hook that is already defined in "before" and replaces it with one
        // that fails on its first call only. Later calls are passed on and reported as usual.
        Define(new() { Name = "Shop", Navigatable = true }, $$"""
            local broken = true
            local before = {{hook}}
            function {{hook}}()
              if broken then broken = false error("{{hook}} broke") end
              before()
            end
            """);
        Open("Town");
        var error = Record.Exception(() =>
        {
            Open("Shop");
            Windows.RecycleWindow("Shop");
        });
        Assert.Contains($"{hook} broke", error?.Message, StringComparison.Ordinal);
        // A failing InitWindow throws out of Open, so the RecycleWindow above was never reached. A
        // failing UninitWindow throws out of RecycleWindow itself, and by then the window must
        // count as closed.
        if (hook == "InitWindow")
            Windows.RecycleWindow("Shop");
        Assert.Equal((1, "Town"), (Windows.InactiveWindowCount(), Windows.WindowStackOnTop()?.Name));

        Take();
        Open("Shop");
        Windows.RecycleWindow("Shop");
        Assert.Equal(["Shop Focus true", "Shop InitWindow", "Shop Focus false", "Shop UninitWindow"], Take());
        Assert.Empty(Logged);
    }

    /// <summary>Such a window might lack its buttons, and the player couldn't close it.</summary>
    [Theory]
    [InlineData("SetupWindow = nil order()")]
    [InlineData("SetupWindow = order")]
    public void A_window_whose_setup_fails_stays_closed_and_is_made_again_the_next_time(string script)
    {
        // The first script fails while it is being loaded, the second when its SetupWindow is
        // called. Both succeed as soon as "goods" has a value.
        Define(new() { Name = "Shop" }, $$"""
            local function order() if not CS.DataBindingManager.Instance:GetData "goods" then error "no goods" end end
            {{script}}
            """);
        Assert.ThrowsAny<Exception>(() => Open("Shop"));
        Assert.Null(Windows.FindWindow("Shop"));
        // The half-made window must be gone from the world too, not just unknown to the manager.
        Assert.Empty(World.FindComponents<UILuaWindow>());
        Take();
        Windows.SetData("goods", true);
        Open("Shop");
        Assert.Equal(["Shop Focus true", "Shop InitWindow"], Take().Where(static call => call != "Shop SetupWindow"));
    }

    [Fact]
    public void The_latest_window_lies_on_top_but_below_windows_with_a_fixed_depth()
    {
        Define(new() { Name = "Town" });
        Define(new() { Name = "Shop" });
        Define(new() { Name = "Loading", Depth = 200 });
        Open("Loading");
        Open("Town");
        Assert.Equal([201, 202], Depths("Loading"));
        // Shop has two panels. If each opening used up new depths, 200 rounds would take 400 of
        // them and push Shop above Loading at 200.
        for (var i = 0; i < 200; i++)
        {
            Open("Shop");
            Frames(1);
            Assert.True(Depths("Shop")[0] > Depths("Town")[1]);
            Assert.True(Depths("Shop")[1] < 200);
            Windows.RecycleWindow("Shop");
        }
        Assert.Equal([201, 202], Depths("Loading"));
    }

    [Fact]
    public void Navigating_back_skips_a_window_that_was_destroyed()
    {
        foreach (var name in (ReadOnlySpan<string>)["Town", "Shop", "Map"])
        {
            Define(new() { Name = name, Navigatable = true });
            Open(name);
        }
        // The object is destroyed without the manager being told. Going back must then close Shop,
        // the uppermost window that still exists, and not be spent on Map.
        Windows.FindWindow("Map")!.Owner.DestroyNow();
        Navigate("Back");
        Assert.Equal("Town", Windows.WindowStackOnTop()?.Name);
        Assert.Equal("Town", Windows.GetData("NavigationContext"));
    }

    /// <summary>
    /// Gives the sorting order of each panel in the window, including inactive ones.
    /// </summary>
    private static int[] Depths(string name) => [.. Windows.FindWindow(name)!.Owner.GetAllBelow<Panel>(includeInactive: true).Select(panel => panel.sortingOrder)];

    /// <summary>
    /// "Back" closes the window on top, while the name of a window closes those above it.
    /// </summary>
    private static void Navigate(string target) => Windows.BroadcastGameEvent("OnNavigation", target);

    /// <summary>
    /// Closed windows can be asked about as long as they are cached. After a purge FindWindow
    /// returns null and this throws.
    /// </summary>
    private static bool[] Rendering(params string[] names) => [.. names.Select(name => Windows.IsRendering(Windows.FindWindow(name)!.Owner))];
}
