/*
 * Drives the game through Visit to check what comes of rapid clicks, of keys without a mouse, and
 * of the pictures on the way into town. Each test starts a visit on a temporary folder, sends it
 * steps separated by line breaks with Do, reads the state back with Ask, Read or a saved picture,
 * and ends with Leave. The double-click test first sends the Lua text in Spots, because its later
 * questions call the functions defined there. It also listens to the server's log, which shows
 * what a click caused.
 */
using System.Collections.Concurrent;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Hands that are quicker than eyes, and hands that have no mouse.</summary>
public sealed class HandTests : IDisposable
{
    /// <summary>Frames between two clicks: 17 to 300 ms.</summary>
    private static readonly int[] _pauses = [1, 5, 11, 18];

    /// <summary>
    /// xUnit makes a new object for each test, so tests don't share this folder. The visit is
    /// disposed when the test method ends, before Dispose deletes the folder.
    /// </summary>
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void A_double_click_on_any_button_does_one_thing()
    {
        using var server = LoopbackServer.Start();
        var done = new ConcurrentQueue<string>();
        // Reads may repeat freely, so lines with " GET " are left out. The queue is concurrent
        // because the handler need not run on the test's thread.
        server.Logged += line =>
        {
            if (!line.Contains(" GET "))
                done.Enqueue(line);
        };
        using var visit = new Visit(_data, "320x180", server.Address);
        visit.Do(TownTests.SignIn);
        visit.Do($"step 60\nscript {Spots}");
        var pauses = 0;
        // The part after the slash is also the name of the window that the button opens:
        // "Corner/Letters" leads to "Letters".
        foreach (var way in (string[])["Corner/Letters", "Ways/News", "Ways/Bag", "Ways/Friends", "Ways/Shop", "Talk/Chat", "Corner/Settings"])
        {
            var window = way.Split('/')[1];
            for (var i = 0; ; i++)
            {
                // The click before may have closed the window. Opening it again with a double
                // click also tests the town's own button: the window must end up on top.
                if (Top() != window)
                {
                    ClickTwice(visit.Ask($"Spot('City', '{way}')"));
                    Assert.Equal(window, Top());
                    visit.Do("step 30");
                }
                // The spots are read anew in each round, since the window may have been reopened.
                // The loop ends when i has passed the last one.
                var spots = visit.Ask($"Spots('{window}')").Split(',');
                if (i >= spots.Length)
                    break;
                // Forgets what opening the window caused, so that the check below judges this
                // double click alone.
                done.Clear();
                ClickTwice(spots[i]);
                // A line logged twice makes Count larger than the distinct count, say 2 against 1,
                // and fails the test. So does a trade in the shop, or a line that begins with 5.
                Assert.True(done.Count == done.Distinct().Count() && !done.Any(static line => line.Contains("ShopTrade") || line.StartsWith('5')), $"{window}, {spots[i]}: {string.Join("; ", done)}");
                Assert.Contains(Top(), (string[])[window, "City"]);
                // A message is looked up by name, because the assertion above passes only with the
                // window or the town on top of the stack. It has to go before the next spot is
                // clicked.
                if (visit.Ask("CS.UIWindowManager.Instance:FindWindow('Message') ~= nil and CS.UIWindowManager.Instance:FindWindow('Message').InUse") == "true")
                    Press(visit, "Escape");
            }
            Press(visit, "Escape");
            // One Escape may only end something inside the window, as it ends the writing in the
            // chat. The second is pressed only if the town isn't on top yet, where it would ask
            // whether to quit.
            if (Top() != "City")
                Press(visit, "Escape");
            Assert.Equal("City", Top());
        }
        visit.Leave();

        string Top() => visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name");

        void ClickTwice(string spot)
        {
            // Builds a pattern: {0} takes the phase, and a spot such as "120 45" becomes the
            // arguments 120,45. It ends in "step ", so whoever uses it must add a number of
            // frames.
            var touch = "script CS.InputFeed.Touch(0, CS.TouchPhase.{0}, CS.Vector2(" + spot.Replace(' ', ',') + "))\nstep ";
            var click = string.Format(touch, "Began") + "1\n" + string.Format(touch, "Ended");
            // The finger is down for one frame in both clicks. The counter runs on over all
            // windows, so the pauses go 1, 5, 11, 18 and then 1 again. The last 25 frames let the
            // game react before anything is asked.
            visit.Do($"{click}{_pauses[pauses++ % _pauses.Length]}\n{click}25");
        }
    }

    [Fact]
    public void The_keyboard_alone_leads_into_the_chat_and_out_again()
    {
        using var visit = new Visit(_data, firstEvening: true);
        visit.Do("wait Login/Card/Enter\ntype keeper");
        Press(visit, "Tab");
        visit.Do("type lantern");
        Press(visit, "Enter");
        visit.Do("wait Clip1");
        // Each Escape lets 32 frames pass. The limit of 60 turns a cartoon that never ends into a
        // failed test instead of an endless loop.
        for (var clip = 0; visit.Ask("CS.World.Find('City') == nil") == "true"; clip++)
        {
            Assert.True(clip < 60, "the cartoon doesn't end");
            Press(visit, "Escape");
        }
        visit.Do("wait City/Talk/Chat");
        Press(visit, "Enter");
        visit.Do("type Good evening!");
        Press(visit, "Enter");
        visit.Do("type Ask_Quit");
        Press(visit, "Enter");
        visit.Do("step 30");
        Assert.Equal("Ask_Quit", visit.Read("City", "Talk/Chat/Text"));
        visit.Picture("chat-by-keyboard");

        // One press ends the writing, the next one the window, the last one the evening.
        Press(visit, "Escape");
        Assert.Equal("Chat", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        Press(visit, "Escape");
        Assert.Equal("City", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        Press(visit, "Escape");
        visit.Do("wait Message/Card/Yes");
        // Press and release share one script line, and only three frames follow, where Press would
        // let 32 go by.
        visit.Do("script CS.InputFeed.Press(CS.Key.Enter) CS.InputFeed.Release(CS.Key.Enter)\nstep 3");
        visit.Leave();
    }

    /// <summary>One flat colour packs into next to nothing.</summary>
    [Fact]
    public void From_the_title_to_the_town_no_picture_is_empty()
    {
        using var visit = new Visit(_data);
        var pictures = 0;
        foreach (var moment in (string[])["step", "step 15", "wait SceneLogin", "wait Login/Card/Enter", $"{TownTests.EnterName}\nstep 2", "wait SceneCity", "step 8", "wait City/Ways/Shop"])
        {
            visit.Do(moment);
            See("evening", ++pictures);
        }
        // The town gets 60 frames to settle. Then six pictures, three frames apart, follow the
        // shop while it opens.
        visit.Do("step 60\nclick City/Ways/Shop");
        for (var i = 1; i <= 6; i++)
        {
            See("opening", i);
            visit.Do("step 3");
        }
        visit.Leave();

        void See(string series, int number)
        {
            visit.Picture($"{series}-{number}");
            Assert.True(new FileInfo(Path.Combine(AppContext.BaseDirectory, "pictures", $"{series}-{number}.png")).Length > 60_000, $"{series}-{number}");
        }
    }

    /// <summary>
    /// The key stays down for two frames, and 30 more let the game answer before the next step.
    /// </summary>
    private static void Press(Visit visit, string key) => visit.Do($"script CS.InputFeed.Press(CS.Key.{key})\nstep 2\nscript CS.InputFeed.Release(CS.Key.{key})\nstep 30");

    /// <summary>Where the buttons of a window are seen: one of each name, if nothing lies over it.</summary>
    private const string Spots = "function Spot(window, path) "
        + "local place = type(path) == 'string' and CS.UIWindowManager.Instance:FindWindow(window).Owner:Child(path) or path "
        + "local area, eye = place:Get(CS.BoxCollider2D), CS.EventCamera.current "
        + "local point = eye.camera:WorldToScreen(place.Transform:ToWorld(CS.Vector3(area.offset.X, area.offset.Y, 0))) "
        + "if eye:Find(CS.Vector2(point.X, point.Y)) == place then return math.floor(point.X) .. ' ' .. math.floor(point.Y) end end "
        + "function Spots(window) local spots, seen = {}, { Shade = true } "
        + "for _, button in pairs(CS.UIWindowManager.Instance:FindWindow(window).Owner:GetAllBelow(CS.EventListener)) do "
        + "local name = button.Owner.Name "
        + "if button.onClick and not seen[name] and button:Get(CS.BoxCollider2D) then seen[name] = true spots[#spots + 1] = Spot(window, button.Owner) end end "
        + "return table.concat(spots, ',') end";
}
