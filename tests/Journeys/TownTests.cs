/*
 * Plays the game from login to town, windows and fights, and checks what a player would see. A
 * Visit runs the program on a data folder: Do takes lines of commands such as wait, click, type,
 * step and script, Read returns the text of a label in a window, and Ask and Run evaluate Lua
 * inside the game. Tests about failures start a LoopbackServer first and pass its address to the
 * visit, so that they can add faults, replace answers or end sessions while the game runs.
 * Commands go in order, and a wait has to come before a click on anything that is still opening.
 */
using System.Globalization;
using System.Text.Json;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>From the first start to the town and its windows, as players go.</summary>
public sealed class TownTests : IDisposable
{
    /// <summary>
    /// Stops right after the click on Enter, for tests in which something other than the town comes
    /// next, such as an error message.
    /// </summary>
    internal const string EnterName = """
        wait Login/Card/Enter
        click Login/Card/Name
        type keeper
        click Login/Card/Password
        type lantern
        click Login/Card/Enter
        """;

    /// <summary>
    /// The button of the bag stands for the whole town here: once it can be found, the sign-in is
    /// over. StoreTests uses this script too.
    /// </summary>
    internal const string SignIn = $"""
        {EnterName}
        wait City/Ways/Bag
        """;

    /// <summary>
    /// The name at the first seat tells the tests of the line-up who stands there, without reading
    /// the other seats.
    /// </summary>
    private const string InFront = "Card/Seats/Seat1/Name";

    /// <summary>
    /// Holds what the game keeps between starts, such as the session. A second Visit on this folder
    /// is therefore a restart by the same player, while each test gets a folder of its own from
    /// xUnit.
    /// </summary>
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    /// <summary>
    /// xUnit calls this after the test method has returned, when the visits declared with using
    /// have already been disposed.
    /// </summary>
    public void Dispose() => Directory.Delete(_data, recursive: true);

    /// <summary>
    /// A window has the name of its button, so the last part of "Corner/Letters" gives both the
    /// window "Letters" and the name of its picture. The second value of each pair is the path of
    /// the list below the window's card.
    /// </summary>
    [Fact]
    public void Every_button_of_the_town_opens_a_window_with_something_in_it()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do("wait Patch");
        visit.Picture("patch");
        visit.Do("wait Login/Card/Enter");
        visit.Picture("login");
        visit.Do(SignIn);
        visit.Do("step 30");
        visit.Picture("town");
        // These are the values of a fresh player. Other tests reckon from them, for example 12,480
        // coins plus 60 from a letter.
        Assert.Equal(("12,480", "320", "6"), (visit.Read("City", "Corner/Coins/Text"), visit.Read("City", "Corner/Glass/Text"), visit.Read("City", "Corner/Letters/New/Text")));

        foreach (var (way, rows) in new[]
        {
            ("Corner/Letters", "List/Items"), ("Ways/News", "List/View/Items"), ("Ways/LineUp", "People"), ("Ways/Bag", "Things/Items"),
            ("Ways/Friends", "List/Items"), ("Ways/Shop", "Goods/Items"), ("Talk/Chat", "Talk/Items"),
        })
        {
            var name = way.Split('/')[1];
            visit.Do($"""
                click City/{way}
                wait {name}/Card/Close
                step 12
                """);
            visit.Picture(name.ToLowerInvariant());
            // The # is Lua's length operator, so the answer is the number of rows as text, and "0"
            // would mean an empty window.
            Assert.NotEqual("0", visit.Ask($"""#CS.UIWindowManager.Instance:FindWindow("{name}").Owner:Child("Card/{rows}").Children"""));
            // The town has to be back before the next round, which clicks another of its buttons.
            visit.Do($"""
                click {name}/Card/Close
                wait City/{way}
                """);
        }
        visit.Leave();
    }

    [Fact]
    public void The_dragon_over_the_quay_greets_when_it_is_clicked_or_chosen_by_keys()
    {
        // A Lua expression for the dragon's effect instance. Head and Playing append their own
        // calls to it, so it must remain a single expression without a return.
        const string Dragon = """CS.UIWindowManager.Instance:FindWindow("City").Owner:Child("Quay/FarMoves/Dragon/Paper"):Get(CS.EffectGenerator).m_effectInstance""";
        // Opens the town's window directly, which is why this test has no sign-in.
        using var visit = new Visit(_data, "1280x720", more: ["--window", "City"]);
        visit.Do("wait City/Ways/Bag\nstep 60");
        visit.Picture("dragon-idle");
        // Height of the head at rest. The greeting has to lift it by 0.03 to 0.2 from here, so the
        // test depends neither on where the dragon sits nor on an exact frame.
        var low = Head();
        visit.Do("click City/Quay/FarMoves/Dragon\nstep 50");
        visit.Picture("dragon-greet");
        Assert.InRange(Head() - low, 0.03, 0.2);
        // Long enough for the greeting to end by itself. Without this the check after the keys
        // could pass on the greeting that the click had started.
        visit.Do("step 90");
        Assert.Equal("Idle", Playing());

        // The selection goes up from the buttons, over Mira's head.
        visit.Do("key Tab\nkey Tab\nkey Tab\nkey Tab\nkey Up\nkey Up\nstep 2\nkey Enter\nstep 2");
        Assert.Equal("Greet", Playing());
        visit.Leave();

        // Lua writes a decimal point whatever the language of the machine, so the number is parsed
        // with the invariant culture.
        double Head() => double.Parse(visit.Ask(Dragon + """:Child("Bones/Head").Transform.Position.Y"""), CultureInfo.InvariantCulture);

        // Reports any state other than an enabled "Greet" as "Idle".
        string Playing() => visit.Ask(Dragon + """:Get(CS.ClipAnimation):GetState("Greet").Enabled and "Greet" or "Idle" """);
    }

    /// <summary>
    /// The shop is opened without a town below it and must still fill its rows. After that the
    /// level is changed by script, since there is no town button to click yet.
    /// </summary>
    [Fact]
    public void A_window_that_is_opened_alone_is_filled_and_the_town_can_follow()
    {
        using var visit = new Visit(_data, more: ["--window", "Shop"]);
        visit.Do("""
            wait Shop/Card/Goods/Items/Offer/Buy
            script CS.GameGlobal.Instance:ChangeLevel "SceneCity"
            wait City/Ways/Map
            step 60
            """);
        visit.Leave();
    }

    /// <summary>
    /// Goes through several windows in one visit and checks the town only at the end, so the
    /// numbers there are the sum of all that was done before.
    /// </summary>
    [Fact]
    public void Attachments_purchases_chat_lines_and_new_friends_show_up_in_the_town()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(SignIn);
        // The letter has to be taken before the shop is opened, because the money is replaced by
        // script in the next step.
        visit.Do("""
            click City/Corner/Letters
            wait Letters/Card/List/Items/Row#2
            click Letters/Card/List/Items/Row#2
            wait Letters/Card/Page/Take
            click Letters/Card/Page/Take
            step 10
            click Letters/Card/Close
            wait City/Ways/Shop
            click City/Ways/Shop
            wait Shop/Card/Goods/Items/Offer/Buy
            """);
        // The shop sees just enough money.
        visit.Do("""
            script CS.DataBindingManager.Instance:SetData('zvk/baseresource', { result = { { type = 7, count = 60 } } })
            click Shop/Card/Goods/Items/Offer/Buy
            wait Message/Card/Yes
            click Message/Card/Yes
            wait Shop/Card/Close
            step 10
            """);
        // Wording and number come from the offer after one purchase, so this fails if the row
        // isn't refreshed.
        Assert.Equal("4 left today", visit.Read("Shop", "Card/Goods/Items/Offer/Left"));
        // The second whisper is typed without another click on the field, so the field has to keep
        // the focus after sending. Before the line for everybody, the tab is changed and the field
        // is clicked again.
        visit.Do("""
            click Shop/Card/Close
            wait City/Talk/Chat
            click City/Talk/Chat
            wait Chat/Card/Write/Send
            click Chat/Card/Tabs/Whispers
            click Chat/Card/Write/Own
            type Psst!
            click Chat/Card/Write/Send
            step 10
            type Are you there?
            click Chat/Card/Write/Send
            step 10
            click Chat/Card/Tabs/Town
            click Chat/Card/Write/Own
            type Good evening!
            click Chat/Card/Write/Send
            step 10
            click Chat/Card/Close
            wait City/Ways/Friends
            click City/Ways/Friends
            wait Friends/Card/List/Items/Friend/Greet
            click Friends/Card/List/Items/Friend/Greet
            step 10
            """);
        // One request is left and there are nine friends after the greeting, joined with a space
        // so that one call can check both lists.
        Assert.Equal("1 9", visit.Ask("""#CS.DataBindingManager.Instance:GetData("zvk/applylist") .. " " .. #CS.DataBindingManager.Instance:GetData("zvk/friendlist")"""));
        // The offer costs 60, and 12,480 - 60 = 12,420. The script had set the game's own copy of
        // the money to 60, so a town that merely subtracted from it would show 0 instead of the
        // server's sum.
        Assert.Equal(("12,420", "340", "4"), (visit.Read("City", "Corner/Coins/Text"), visit.Read("City", "Corner/Glass/Text"), visit.Read("City", "Corner/Letters/New/Text")));
        Assert.Equal(("keeper", "Good evening!"), (visit.Read("City", "Talk/Chat/Name"), visit.Read("City", "Talk/Chat/Text")));
        // Both whispers must carry the receiver, and the line for the town must have an empty one.
        // This also proves that changing the tab clears the receiver.
        Assert.Equal(["bram", "bram", ""], server.Requests.Where(static request => request.Route == "chat").Select(static request => ((ApiChat)request.Read(ApiChat.Descriptor)).TargetId));
        visit.Leave();
    }

    /// <summary>
    /// The person at the first seat is followed through four cases: changed but not saved,
    /// refreshed from the server, given up, and saved while the window closes. Dragging comes last
    /// because it needs a longer list of people.
    /// </summary>
    [Fact]
    public void A_changed_line_up_is_kept_only_if_it_was_saved()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do(SignIn);
        // Four steps are too few for the window to finish opening, so the picture shows it
        // halfway.
        visit.Do("click City/Ways/LineUp\nwait LineUp/Card/Close\nstep 4");
        visit.Picture("lineup-half");
        visit.Do("""
            step 60
            click LineUp/Card/Seats/Seat1
            step 10
            """);
        visit.Picture("lineup-chosen");
        // The first seat was chosen above, so the click on a person puts that person there.
        visit.Do("click LineUp/Card/People/Person#4\nstep 10");
        Assert.Equal("Wren", visit.Read("LineUp", InFront));
        // The town does this when a lost connection is back.
        visit.Do("script require('Town/changes').CatchUp()\nstep 30");
        Assert.Equal("Wren", visit.Read("LineUp", InFront));
        // Closing with an unsaved change asks first. Yes gives the change up, and the window
        // opened next shows Tobo again.
        visit.Do("click LineUp/Card/Close\nwait Message/Card/Yes\nstep 30\nclick Message/Card/Yes");
        Open();
        Assert.Equal("Tobo", visit.Read("LineUp", InFront));
        // Clicking one seat and then another swaps the two, which brings Mira to the front.
        visit.Do("click LineUp/Card/Seats/Seat1\nstep 5\nclick LineUp/Card/Seats/Seat2\nstep 5");
        // The window is gone before the answer arrives, so the name read after reopening shows
        // that the save was still carried out.
        PressAndClose(visit, "LineUp", "Card/Save");
        Open();
        Assert.Equal("Mira", visit.Read("LineUp", InFront));

        // If there are more people than seats, dragging one aside only scrolls them. Dragged up to a seat, it gets that seat.
        visit.Do("click LineUp/Card/Close\nwait City/Ways/LineUp");
        // Unpacking copies the entries into a new table, and SetData then replaces the whole list.
        // Entries 5 to 9 have only a uid of their own and read everything else from the fourth
        // through __index, so they count as different people with the same looks.
        visit.Run("""
            local data = CS.DataBindingManager.Instance
            local all = { table.unpack(data:GetData("zvk/actor")) }
            for i = 5, 9 do
              all[i] = setmetatable({ uid = i }, { __index = all[4] })
            end
            data:SetData("zvk/actor", all)
            """);
        Open();
        // Level movement: y stays at 210, so this has to scroll. The next drag climbs from 210 to
        // 450, since y grows upwards here, and has to seat the person.
        Drag((200, 210), (900, 210));
        Assert.Equal("Mira", visit.Read("LineUp", InFront));
        Drag((450, 210), (1000, 450));
        Assert.Equal("Wren", visit.Read("LineUp", InFront));
        visit.Leave();

        // Feeds one finger through Began, two Moved and Ended, with the first move at the
        // midpoint: (200, 210) to (900, 210) passes (550, 210). Each phase gets steps of its own
        // so that the game sees them as separate events.
        void Drag((int X, int Y) from, (int X, int Y) to)
        {
            // Lets the window and any scrolling from the drag before come to rest, because the
            // positions are fixed points on the screen.
            visit.Do("step 60");
            foreach (var (phase, (x, y)) in new[] { ("Began", from), ("Moved", ((from.X + to.X) / 2, (from.Y + to.Y) / 2)), ("Moved", to), ("Ended", to) })
                visit.Do($"script CS.InputFeed.Touch(0, CS.TouchPhase.{phase}, CS.Vector2({x}, {y}))\nstep 2");
        }

        // Ends with 20 more steps after the window is found, so that names are read and seats
        // clicked once it is filled.
        void Open() => visit.Do("wait City/Ways/LineUp\nclick City/Ways/LineUp\nwait LineUp/Card/Close\nstep 20");
    }

    [Fact]
    public void On_a_slow_line_the_line_up_is_neither_emptied_nor_set_back()
    {
        // Lua statements that declare the locals window and save. Locals end with their chunk, so
        // each script that needs them repeats this text in front of its own code.
        const string Window = """local window = CS.UIWindowManager.Instance:FindWindow("LineUp") local save = window.Owner:Child("Card/Save")""";
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, "1280x720", server.Address);
        visit.Do(SignIn);
        server.Faults.Add("zvk/ActorGroup/1", Fault.Delay, 3000);
        // Signing in has already loaded the line-up. Setting it to nil makes the window ask again,
        // and this answer is held back by the delay of 3000.
        visit.Do("""
            script CS.DataBindingManager.Instance:SetData("zvk/ActorGroup/1", nil) CS.UIWindowManager.Instance:AcquireWindow("LineUp")
            run 0.5
            """);
        // While the line-up is unknown, saving must be impossible, or an empty one would replace
        // the real one. The function wrapper turns statements into the expression that Ask needs.
        Assert.Equal("false", visit.Ask($"(function() {Window} return save:Get(CS.ImageButton).isEnabled end)()"));
        visit.Do("step 30\nclick LineUp/Card/Seats/Seat1\nclick LineUp/Card/Seats/Seat2");
        // The old line-up comes long before the answer to the new one, however busy the machine is.
        server.Faults.Clear();
        // The first request gets the short delay and the next the long one. CatchUp asks at 0 and
        // is answered at about 1 s; the save goes out at about 0.3 s and is answered at about 3.3
        // s. The old line-up therefore arrives while the save is under way, and "run 4" outlasts
        // both. The earlier delay had to be cleared first because it has no limit of times.
        server.Faults.Add("zvk/ActorGroup/1", Fault.Delay, 1000, times: 1);
        server.Faults.Add("zvk/ActorGroup/1", Fault.Delay, 3000);
        visit.Do($"""
            script require("Town/changes").CatchUp()
            run 0.3
            script {Window} CS.EventListener.Get(save).onClick(save)
            run 4
            """);
        Assert.Equal("Mira", visit.Read("LineUp", InFront));
        visit.Leave();
    }

    /// <summary>
    /// Uses the link in the third letter to reach the shop, then moves the money across the price
    /// of 60 in the game's own data. The server isn't involved in that change.
    /// </summary>
    [Fact]
    public void A_link_in_a_letter_opens_the_shop_where_prices_turn_red_if_money_is_short()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do(SignIn);
        visit.Do("""
            click City/Corner/Letters
            wait Letters/Card/List/Items/Row#3
            click Letters/Card/List/Items/Row#3
            step 30
            """);
        visit.Picture("letter");
        // The link is the second label in the fifth line of the letter, so another text or a
        // different line width can move it.
        visit.Do("""
            click Letters/Card/Page/Text/Text/Layout/Line#5/Label#2
            wait Shop/Card/Goods/Items/Offer/Buy
            """);
        const string Price = "Card/Goods/Items/Offer/Buy/Price";
        Assert.EndsWith("&nbsp;60", visit.Read("Shop", Price));
        // One coin short of the price. The label must change at once, since no step lies between
        // this and the next check.
        visit.Do("script CS.DataBindingManager.Instance:SetData('zvk/baseresource', { result = { { type = 7, count = 59 } } })");
        Assert.EndsWith("<font color=#fd5454>60</font>", visit.Read("Shop", Price));
        visit.Do("step 30");
        visit.Picture("shop-poor");
        visit.Leave();
    }

    /// <summary>Leaves a picture of each letter, to be looked at.</summary>
    [Fact]
    public void All_letters_can_be_read_in_both_languages()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do(SignIn);
        ReadAll("en");
        // ReadAll leaves the letters open, and they have to be closed before the settings can be
        // reached.
        visit.Do("click Letters/Card/Close\nwait City/Corner/Settings");
        ChooseChinese(visit);
        // Choosing the language ended with signing out. The same script works in Chinese because
        // its paths use names of objects, not the words shown.
        visit.Do(SignIn);
        ReadAll("zh");
        visit.Leave();

        void ReadAll(string language)
        {
            // Waiting for the sixth row makes sure that the whole list is there before the first
            // click.
            visit.Do("click City/Corner/Letters\nwait Letters/Card/List/Items/Row#6");
            for (var i = 1; i <= 6; i++)
            {
                visit.Do($"click Letters/Card/List/Items/Row#{i}\nstep 20");
                visit.Picture($"letter-{language}-{i}");
                // Row#1 is the first row in a path, but Children counts from 0 in Lua here, hence
                // i - 1. The sprite shows that this row is the chosen one, so the picture is of
                // the right letter.
                Assert.Equal("controls/list-row-on", visit.Ask($"CS.UIWindowManager.Instance:FindWindow('Letters').Owner:Child('Card/List/Items').Children[{i - 1}]:Get(CS.SpriteWidget).spriteName"));
                // The text must fit the width of its label and have more than three lines, which
                // catches a letter that came out empty or in one piece.
                Assert.Equal("true", visit.Run("""
                    local words = CS.UIWindowManager.Instance:FindWindow("Letters").Owner:Child("Card/Page/Text/Text"):Get(CS.UIHtmlLabel)
                    return words.printedSize.X <= words.width and #words.Owner:Child("Layout").Children > 3
                    """));
            }
        }
    }

    /// <summary>
    /// Both visits share the data folder and differ only in the server. One step of the second is
    /// enough, because the old files have to go as the game starts and not after an answer.
    /// </summary>
    [Fact]
    public void Another_server_gets_neither_the_session_nor_the_patches_of_the_first()
    {
        using (var first = new Visit(_data))
            first.Do(SignIn);
        // Makes sure that there is a session to lose, or the check after the second visit would
        // prove nothing.
        Assert.NotEmpty(Directory.GetFiles(_data, "Session", SearchOption.AllDirectories));
        // The address lies in a range reserved for documentation, so no real server is asked.
        using (var second = new Visit(_data, server: "https://192.0.2.1"))
            second.Do("step");
        Assert.Empty(Directory.GetFiles(_data, "Session", SearchOption.AllDirectories));
        Assert.Empty(Directory.GetFiles(_data, "*.zip", SearchOption.AllDirectories));
    }

    [Fact]
    public void Players_stay_signed_in_when_the_server_fails_for_a_moment()
    {
        using var server = LoopbackServer.Start();
        using (var first = new Visit(_data, server: server.Address))
            first.Do(SignIn);
        // The token from the kept session is part of the path with which the game signs in again,
        // so the faults can be aimed at exactly that request.
        using var kept = JsonDocument.Parse(File.ReadAllText(Directory.GetFiles(_data, "Session", SearchOption.AllDirectories).Single()));
        var door = $"Auth/{kept.RootElement.GetProperty("token").GetString()}";
        server.Faults.Add(door, Fault.Status, 503, times: 1);
        server.Faults.Add(door, Fault.Refuse, times: 1);
        // A failure at the last stage, after the account server has let the player in, must not
        // lead back to the login either.
        server.Faults.Add("zvk/login", Fault.Status, 503, times: 1);
        using (var second = new Visit(_data, server: server.Address))
            second.Do("wait City/Ways/Bag");

        // After more failures the login is shown, and one click has to be enough: it asks the directory first, then the account server.
        server.Faults.Add("Dir", Fault.Refuse, times: 6);
        // Each try counts for both faults.
        server.Faults.Add("Dir", Fault.Status, 500, times: 7);
        server.Faults.Add("Dir", Fault.Status, 200, times: 1);
        server.Faults.Add(door, Fault.Status, 500, times: 3);
        using var third = new Visit(_data, server: server.Address);
        // Nothing is typed, and Enter is clicked only once, so the retries behind it have to
        // overcome the remaining faults. The click on Stay switches off staying signed in, which
        // is why no session file may be left at the end.
        third.Do("wait Login/Card/Enter\nclick Login/Card/Stay\nclick Login/Card/Enter\nwait City/Ways/Bag");
        Assert.Empty(Directory.GetFiles(_data, "Session", SearchOption.AllDirectories));
    }

    /// <summary>
    /// Four answers fail while the town opens. The test closes the messages, then checks the values
    /// that depend on those answers, and finally starts a fight, which needs the line-up.
    /// </summary>
    [Fact]
    public void What_the_server_has_failed_to_send_as_the_town_opens_is_requested_again()
    {
        using var server = LoopbackServer.Start();
        string[] missing = ["baseinfo", "baseresource", "mail", "ActorGroup/1"];
        // Without a number of times these faults last until they are cleared, so retries during
        // the sign-in fail as well.
        foreach (var name in missing)
            server.Faults.Add($"zvk/{name}", Fault.Status, 500);
        using var visit = new Visit(_data, server: server.Address);
        // EnterName is used because a message, not the free town, is expected. The run gives all
        // four failures time to come in before the faults are cleared.
        visit.Do($"{EnterName}\nwait Message/Card/OK\nrun 2");
        server.Faults.Clear();
        // Players must not be bothered by the failure of a request that only concerns records for the operators.
        server.Faults.Add("zvk/temp-entrance-switch", Fault.Refuse);
        // One message for each failed request. The steps let the next one appear before it is
        // clicked.
        foreach (var _ in missing)
            visit.Do("click Message/Card/OK\nstep 30");
        // A window is opened and closed on the way, so the town also has to show the new values
        // after being covered.
        visit.Do("wait City/Ways/Bag\nclick City/Ways/Bag\nwait Bag/Card/Close\nstep 30\nclick Bag/Card/Close\nrun 1\nskip 60");
        Assert.Equal(("12", "12,480", "6"), (visit.Read("City", "Keeper/Level"), visit.Read("City", "Corner/Coins/Text"), visit.Read("City", "Corner/Letters/New/Text")));

        // A fight needs the line-up.
        visit.Do("""
            click City/Ways/Map
            wait Map/Card/Quay/1
            step 30
            click Map/Card/Quay/1
            wait Stage/Card/Cards
            step 30
            click Stage/Card/Cards
            wait SceneFight
            """);
    }

    /// <summary>
    /// The first letter is already shown when the window opens, so no row is clicked. The first try
    /// is refused once with status 400, and the second is pressed just before the window goes.
    /// </summary>
    [Fact]
    public void A_gift_can_be_taken_after_a_failed_try_and_also_reaches_players_who_close_the_letter_at_once()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do($"{SignIn}\nclick City/Corner/Letters\nwait Letters/Card/Page/Take\nstep 20");
        server.Faults.Add("zvk/mail/6", Fault.Status, 400, times: 1);
        visit.Do("click Letters/Card/Page/Take\nwait Message/Card/OK\nclick Message/Card/OK\nstep 20");
        // After the failed try the letter must still offer its gift.
        Assert.Equal("Enclosed", visit.Read("Letters", "Card/Page/Enclosed"));
        // 12,480 + 60 = 12,540: the coins arrive although nothing is left to receive the answer
        // but the town.
        PressAndClose(visit, "Letters", "Card/Page/Take");
        Assert.Equal("12,540", visit.Read("City", "Corner/Coins/Text"));
    }

    /// <summary>
    /// The finger moves 500 to the right, from 100 to 600, but the layer with the people may only
    /// follow as far as 320.
    /// </summary>
    [Fact]
    public void The_quay_can_be_dragged_no_further_than_its_edge()
    {
        using var visit = new Visit(_data);
        visit.Do(SignIn);
        foreach (var (phase, x) in new[] { ("Began", 100), ("Moved", 300), ("Moved", 600), ("Ended", 600) })
            visit.Do($"script CS.InputFeed.Touch(0, CS.TouchPhase.{phase}, CS.Vector2({x}, 250))\nstep 2");
        visit.Do("step 60");
        // Adding 0.5 before floor rounds to the nearest whole number, so small remainders of the
        // movement don't matter.
        Assert.Equal("320", visit.Ask("""math.floor(CS.World.Find("People").Transform.LocalPosition.X + 0.5)"""));
        // Something on the quay must still be clickable where the drag has left it.
        visit.Do("click City/Quay/People/Drum");
        visit.Leave();
    }

    [Fact]
    public void A_double_click_opens_a_window_and_Back_closes_only_the_topmost()
    {
        // Press and release need a step between them to be seen as two events. The 15 steps after
        // them give a window time to close.
        const string Back = "script CS.InputFeed.Press(CS.Key.Escape)\nstep\nscript CS.InputFeed.Release(CS.Key.Escape)\nstep 15";
        using var visit = new Visit(_data);
        visit.Do(SignIn);
        // Two quick clicks on the same spot of the town. The second must not harm the window that
        // the first has opened, and closing it once has to be enough.
        foreach (var phase in new[] { "Began", "Ended", "Began", "Ended" })
            visit.Do($"script CS.InputFeed.Touch(0, CS.TouchPhase.{phase}, CS.Vector2(577, 340))\nstep 3");
        // Leaves the settings with the question about quitting on top, so that Back has two
        // windows to choose from.
        visit.Do("step 30\nclick Letters/Card/Close\nwait City/Corner/Settings\nclick City/Corner/Settings\nwait Settings/Card/Quit\nclick Settings/Card/Quit\nwait Message/Card/No");
        visit.Do(Back);
        visit.Do("wait Settings/Card/Quit");
        // While the game waits for a server, Back does as little as a click: the answer is for the window.
        visit.Do("script CS.UIBaseProcess.Instance:SetLockFlag(CS.LockInputFlag.NetworkLoading3, true)\nstep 3");
        // With the lock set, this press must be ignored. If it were only put off, the settings
        // would be gone after the lock is lifted.
        visit.Do(Back);
        visit.Do("script CS.UIBaseProcess.Instance:SetLockFlag(CS.LockInputFlag.NetworkLoading3, false)\nwait Settings/Card/Quit");
        visit.Do(Back);
        // The bag can be clicked only if the last Back has closed the settings and left the town
        // in front.
        visit.Do("click City/Ways/Bag");
        visit.Leave();
    }

    [Fact]
    public void A_pressed_row_stays_under_the_finger_when_the_list_changes()
    {
        using var visit = new Visit(_data);
        visit.Do(SignIn);
        // Boxes of the same kind, each with a number of its own
        visit.Run("""
            local window = require "Common/window"
            local list = window.Open("Friends").Owner:Child "Card/List/Items"
            function Show(...)
              local boxes = {}
              for i, number in ipairs { ... } do boxes[i] = { uid = number, id = 102 } end
              window.Fill(list, "Window/Friends/Friend", boxes, function() end, function(box) Taken = box.uid end)
            end
            function Touch(phase)
              local point = CS.EventCamera.current.camera:WorldToScreen(list.Children[1].Transform.Position)
              CS.InputFeed.Touch(0, CS.TouchPhase[phase], CS.Vector2(point.X, point.Y))
            end
            """);
        // Children counts from 0, so the finger goes down on box 2, the second row. The list then
        // becomes 2, 3, 4, which puts box 3 in the second place. The release must still take box
        // 2, the one that was pressed.
        visit.Do("script Show(1, 2, 3)\nstep 60\nscript Touch 'Began'\nstep 2\nscript Show(2, 3, 4)\nstep 2\nscript Touch 'Ended'\nstep 2");
        Assert.Equal("2", visit.Ask("Taken"));
        visit.Leave();
    }

    /// <summary>
    /// Three starts on one folder: the first signs in, the second finds the session, changes the
    /// language and signs out, and the third has to show the login in that language.
    /// </summary>
    [Fact]
    public void Players_stay_signed_in_from_start_to_start_until_they_sign_out()
    {
        using (var first = new Visit(_data))
        {
            first.Do(SignIn);
            first.Leave();
        }
        var kept = Directory.GetFiles(_data, "Session", SearchOption.AllDirectories).Single();
        // Only the owner may read or write the session. Windows has no such file mode, and the
        // call isn't supported there.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(kept));
        // Downloaded patches are left out, so that only what the game has written about this
        // player is searched for the password.
        var written = Directory.GetFiles(_data, "*", SearchOption.AllDirectories).Where(static file => !file.Contains("Patch"));
        Assert.DoesNotMatch(@"\blantern\b", string.Concat(written.Select(File.ReadAllText)));

        using (var second = new Visit(_data))
        {
            // Goes straight to the town without typing, which shows that the session was taken up.
            second.Do("wait City/Corner/Settings");
            ChooseChinese(second);
            second.Do("wait Login/Card/Enter");
            second.Leave();
        }
        using var third = new Visit(_data, "1280x720");
        third.Do("""
            wait Login/Card/Enter
            step 60
            """);
        third.Picture("login-zh");
        Assert.Equal("点灯", third.Read("Login", "Card/Enter/Text"));
        third.Leave();
    }

    /// <summary>
    /// The push message names only the kind of change, not the amount. The new answer must be in
    /// place before it is sent, because the game asks for the money on receiving it.
    /// </summary>
    [Fact]
    public void Money_that_the_server_changes_by_itself_is_shown_at_once()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(SignIn);
        server.Answer("zvk/baseresource", static request => HttpReply.Record(request, new ApiPlayerBaseResource.Types.result { Result = { new STResource { Type = (uint)ResourceType.ResPlayerGold, Count = 7 } } }));
        server.Sessions.Single().Send(new BasePushMessage { PushType = (int)PushType.BaseResChange });
        visit.Do("run 0.5\nstep 60");
        Assert.Equal("7", visit.Read("City", "Corner/Coins/Text"));
        visit.Leave();
    }

    /// <summary>
    /// Breaks the push connection in several ways and follows each with an amount that hasn't been
    /// shown before, so an old value can't pass for a refresh.
    /// </summary>
    [Fact]
    public void After_an_outage_or_a_restart_of_the_server_the_town_goes_on_with_new_data()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        // At first there is no push connection. The player leaves the town before the game tries again, and comes back.
        server.Faults.Add("push", Fault.Refuse);
        visit.Do(SignIn);
        visit.Do("run 6\nscript CS.GameGlobal.Instance:ChangeLevel('SceneCity')\nrun 0.3");
        server.Faults.Clear();
        // By now the game has begun its longest pause, which takes 20 s.
        visit.Await(() => visit.Ask("#require('Town/chat').town.lines") != "0");

        // The run lies between going out of reach and coming back, so that the game notices the
        // loss.
        server.Reachable = false;
        visit.Do("run 1.5");
        server.Reachable = true;
        // Only the server's answer has changed. The coins can turn to 7 only if the town asks
        // again after reconnecting.
        AwaitMoney(7);
        // A server that has restarted doesn't know its sessions any more.
        server.Sessions[^1].Kick((int)ErrorMessageBox.ErrorKickReasonReconnectReject);
        AwaitMoney(8);
        // Some proxies end the connections of all players whenever their settings change.
        server.Sessions[^1].Close();
        AwaitMoney(9);
        // One session from the first connection and one more each after the outage, the kick and
        // the closing: 1 + 3 = 4. A higher number would mean needless reconnecting.
        Assert.Equal(4, server.Sessions.Count);
        // A fight goes on without a connection. Back in the town, the player gets what has changed meanwhile.
        visit.Do("script require 'Town/stages'.Go(1, false)\nwait FightRound/Hand");
        server.Sessions[^1].Kick((int)ErrorMessageBox.ErrorKickReasonReconnectReject);
        // The new amount is set before the commands leave the fight, so the town finds it on its
        // return.
        AwaitMoney(10, "run 1\nscript CS.FightBase.Instance:LeaveGameLua 'SceneCity'\nwait City/Ways/Bag");

        // Sets the answer first, then runs the commands and polls until the town shows the amount.
        // The comparison has no thousands separator, so counts must stay below 1,000.
        void AwaitMoney(int count, string commands = "")
        {
            server.Answer("zvk/baseresource", request => HttpReply.Record(request, new ApiPlayerBaseResource.Types.result { Result = { new STResource { Type = (uint)ResourceType.ResPlayerGold, Count = count } } }));
            visit.Do(commands);
            visit.Await(() => visit.Read("City", "Corner/Coins/Text") == $"{count}");
        }
    }

    /// <summary>
    /// Braces are a risk where names are put into format strings, an unknown item has no
    /// description, and an empty line-up has no one at its seats. None of this may keep a window
    /// from being filled.
    /// </summary>
    [Fact]
    public void Names_with_braces_letters_with_unknown_gifts_and_people_without_a_line_up_are_shown()
    {
        using var server = LoopbackServer.Start();
        server.Answer("zvk/applylist", static request => HttpReply.List(request, PlayerSummaryInfo.Descriptor, [new PlayerSummaryInfo { PlayerId = "1", Name = "{Lotte}" }]));
        var gift = new STResource { Type = (uint)ResourceType.ResItem, Id = 999, Count = 3 };
        server.Answer("zvk/mail", request => HttpReply.List(request, DbMail.Descriptor,
            [new DbMail { Id = 1, Title = "Your lamp", Content = "Found!", SenderName = "}:-)", Attachments = { new STResourceDynamic { BaseRes = gift } } }]));
        server.Answer("zvk/ActorGroup/1", static request => HttpReply.Record(request, new ApiActorGroup.Types.result()));
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(SignIn);
        // Letters comes twice because two labels are checked in it, so it also has to open
        // properly a second time.
        foreach (var (way, label, text) in new[]
        {
            ("Ways/Friends", "List/Items/Friend/Text", "{Lotte}"), ("Corner/Letters", "Page/Subject", "Your lamp"), ("Corner/Letters", "Page/Gifts/Enclosed/Count", "3"), ("Ways/LineUp", "People/Person/Name", "Mira"),
        })
        {
            var name = way.Split('/')[1];
            visit.Do($"wait City/{way}\nclick City/{way}\nwait {name}/Card/Close\nstep 10");
            Assert.Equal(text, visit.Read(name, $"Card/{label}"));
            visit.Do($"click {name}/Card/Close");
        }
    }

    [Fact]
    public void News_need_no_picture_and_letters_may_be_written_like_web_pages()
    {
        using var server = LoopbackServer.Start();
        // The first notice has no picture and appears on the page; the second, with its many
        // lines, is read from the list.
        server.Answer("notifynew/gamegetnotice", static _ => HttpReply.Text("""[{"id": 1, "time": 1, "title": "No fish", "body": "Today."}, {"id": 2, "time": 1, "title": "Fish", "body": "Soon:\n\n1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n13\n14\n15"}]"""));
        // Mixes tags with plain line breaks. An entity is decoded, so "oil &amp; string" becomes
        // "oil & string", while the lone < in "3 < 5" stays as text. A line break directly before
        // a br counts once, which gives "The", "end" and "of" on lines that follow each other.
        server.Answer("zvk/mail", static request => HttpReply.List(request, DbMail.Descriptor,
            [new DbMail { Id = 1, Content = "<h2>Found</h2>\n<p>Keep it until <b>now</b> on.</p>If 3 < 5:<ul>\n<li>oil &amp; string</li>\n<li>tea</li></ul>\nThe\n<b>end</b>\n<br/>of <font\nsize=30>5</font>\u00A0<indent>days</indent>\nor <cmt text='3\u00A0days'>so</cmt><cell><p>5</p></cell>" }, new DbMail { Id = 2, Content = "<body align=center>Won!" }]));
        using var visit = new Visit(_data, server: server.Address);
        visit.Do($"{SignIn}\nclick City/Ways/News\nwait News/Card/Close\nrun 1");
        Assert.Equal("No fish", visit.Read("News", "Card/Page/Subject"));
        Assert.Contains("Soon:", visit.Read("News", "Card/List/View/Items/Notice/Text"));
        // The second row holds the letter with Id 1, so the centred one with Id 2 was on the page
        // before. Clicking across shows whether alignment and the button for gifts are reset.
        visit.Do("click News/Card/Close\nwait City/Corner/Letters\nclick City/Corner/Letters\nwait Letters/Card/List/Items/Row#2\nclick Letters/Card/List/Items/Row#2\nstep 5");
        visit.Picture("letter-without-gifts");
        // The letter before was centred, and this one has no gifts to take.
        Assert.Equal("Found||Keep it until now on.||If 3 < 5:|oil & string|tea|The|end|of 5 days|or so3\u00A0days|5 true false", visit.Run("""
            local page = CS.UIWindowManager.Instance:FindWindow("Letters").Owner:Child "Card/Page"
            local shown = page:Child("Text/Text"):Get(CS.UIHtmlLabel)
            local words = ""
            for _, line in pairs(shown.Owner:Child("Layout").Children) do
              for _, piece in pairs(line.Children) do
                words = words .. (piece:Get(CS.Label) or piece.Children[0]:Get(CS.Label)).text
              end
              words = words .. "|"
            end
            return ("%s %s %s"):format(words:match "^(.-)|*$", shown.alignment == CS.HorizontalAlignment.Automatic, page:Child("Take").Active)
            """));
    }

    /// <summary>
    /// Kicks the player twice, first for a reason the game knows and then with a number it doesn't,
    /// a text and an end time.
    /// </summary>
    [Fact]
    public void A_player_whom_the_server_kicks_is_told_why_and_can_sign_in_again()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(SignIn);
        server.Sessions.Single().Kick((int)ErrorMessageBox.ErrorKickReasonOtherSessionLogin);
        visit.Do("run 0.5\nwait Message/Card/OK");
        Assert.StartsWith("Somebody came in with your key", visit.Read("Message", "Card/Text"));
        visit.Do("click Message/Card/OK");
        // The whole login is gone through again, since the earlier session was lost to the other
        // sign-in.
        visit.Do(SignIn);
        Assert.Equal("keeper", visit.Read("City", "Keeper/Name"));

        // For a reason that is newer than the game, and for a while.
        server.Sessions[^1].Kick(1999, "Fireworks in the bakery.", 4116744000);
        visit.Do("run 0.5\nwait Message/Card/OK");
        // gsub returns the text and the number of replacements, and the outer parentheses keep
        // only the text. Line breaks become spaces so that the message can be compared as one
        // line.
        Assert.StartsWith("Please sign in once more. Fireworks in the bakery. Until 2100-06-1", visit.Ask("""
            (CS.UIWindowManager.Instance:FindWindow("Message").Owner:Child("Card/Text"):Get(CS.Label).text:gsub("\n", " "))
            """.Trim()));
        visit.Leave();
    }

    /// <summary>
    /// The kick comes as the answer to an ordinary request here, not over the push connection.
    /// After OK the script waits for the town without typing anything, so the kept sign-in has to
    /// be enough.
    /// </summary>
    [Fact]
    public void After_maintenance_nobody_needs_the_password()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(SignIn);
        server.Answer("zvk/ShopTrade", static _ => HttpReply.Kick(ErrorMessageBox.ErrorKickReasonServerClose));
        visit.Do("""
            script CS.UIWindowManager.Instance:GameRequest("zvk/ShopTrade"):Post({}, print, nil)
            run 0.5
            wait Message/Card/OK
            click Message/Card/OK
            wait City/Ways/Bag
            """);
    }

    /// <summary>
    /// The parts of the page are links, and the last one leads into the town without the login
    /// card. The name shows that it is the new player and not "keeper".
    /// </summary>
    [Fact]
    public void A_new_player_can_sign_up_on_the_page_behind_the_login()
    {
        using var visit = new Visit(_data);
        visit.Do("""
            wait Login/Card/New
            click Login/Card/New
            wait Page/View/Parts/Part 2
            click Page/View/Parts/Part 2
            wait Page/View/Parts/Part 3
            """);
        visit.Picture("page");
        visit.Do("""
            click Page/View/Parts/Part 3
            wait City/Ways/Bag
            """);
        Assert.Equal("keeper-2", visit.Read("City", "Keeper/Name"));
        visit.Leave();
    }

    /// <summary>Presses a button and closes its window before the server has answered.</summary>
    private static void PressAndClose(Visit visit, string window, string button)
    {
        // Calls the button's handler and recycles the window in one script, so no answer can be
        // handled in between. The steps afterwards give the answer time to arrive.
        visit.Run($"""
            local window = CS.UIWindowManager.Instance:FindWindow("{window}")
            local button = window.Owner:Child("{button}")
            CS.EventListener.Get(button).onClick(button)
            CS.UIWindowManager.Instance:RecycleWindow(window, true)
            """);
        visit.Do("step 60");
    }

    /// <summary>Chooses Chinese in the settings, in the open list with the keyboard, and signs out.</summary>
    private static void ChooseChinese(Visit visit) => visit.Do("""
        click City/Corner/Settings
        wait Settings/Card/Language/Choice
        click Settings/Card/Language/Choice
        wait Settings/Card/Language/Choice/List/中文
        key Down
        key Enter
        wait Settings/Card/SignOut
        click Settings/Card/SignOut
        wait Message/Card/Yes
        click Message/Card/Yes
        """);
}
