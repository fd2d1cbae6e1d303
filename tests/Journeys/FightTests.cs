/*
 * Plays fights in the running game by sending a Visit lines of text such as clicks, waits and Lua
 * scripts, then reading labels or asking Lua for values. Fights start in one of two ways: from the
 * town after signing in, or with the Hint window, where a script sets FightInitInfo and loads a
 * level directly. Begin starts a fight with cards from the town; End builds on AwaitEnd, which
 * polls IsOver until the result window exists. Tests about lost or repeated requests put a
 * LoopbackServer with faults between game and reward. Visits within one test share the directory
 * _data, so what a game stores there outlives that game.
 */
using System.Globalization;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Whole fights, from the town and back again, played by the test or by themselves.</summary>
public sealed class FightTests : IDisposable
{
    /// <summary>
    /// Needs the town on the screen and stops at the stage card with neither Cards nor Pad clicked,
    /// so that the caller chooses how to fight.
    /// </summary>
    private const string ToTheStage = "click City/Ways/Fight\nwait Map/Card/Quay/1\nstep 15\nclick Map/Card/Quay/1\nwait Stage/Card/Cards\nstep 15";
    /// <summary>
    /// Despite its name this ends at the stage card too, because ToTheStage goes on from the map to
    /// the first lamp.
    /// </summary>
    private const string ToTheMap = $"{TownTests.SignIn}\n{ToTheStage}";

    /// <summary>A function that returns the names of the cards that can be touched now.</summary>
    private const string Cards = """
        function Cards()
          local names = {}
          for _, card in pairs(CS.World.Find("Lying").Children) do
            names[#names + 1] = card.Active and card.Name or nil
          end
          return table.concat(names, " ")
        end
        """;

    /// <summary>A function that returns the numbers over the foes: how many turns are left until they act.</summary>
    private const string Counts = """
        function Counts()
          local all = {}
          for _, sign in pairs(CS.World.Find("Signs").Children) do
            all[#all + 1] = sign.Active and sign:Child("Count/Number"):Get(CS.Label).text or nil
          end
          return table.concat(all, " ")
        end
        """;

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no case sees what another
    /// one stored.
    /// </summary>
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    /// <summary>
    /// Runs after the test method has returned and its using variables are disposed, so the visits
    /// have ended before their directory goes.
    /// </summary>
    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void A_fight_that_plays_by_itself_brings_its_reward_and_uses_up_what_was_taken_along()
    {
        using var visit = new Visit(_data);
        // Takes what the fourth letter holds. This is the thing that the fight is expected to use
        // up.
        visit.Do($"""
            {TownTests.SignIn}
            click City/Corner/Letters
            wait Letters/Card/List/Items/Row#4
            click Letters/Card/List/Items/Row#4
            click Letters/Card/Page/Take
            step 10
            click Letters/Card/Close
            """);
        Assert.Equal("Marching tune", ThirdThing());
        // Starts with the bag still open at the third thing, as ThirdThing leaves it. Use marks
        // the tune for the next fight, and the bag must close before the town's buttons are
        // clicked.
        visit.Do($"click Bag/Card/Thing/Use\nclick Bag/Card/Close\nwait City/Ways/Fight\n{ToTheStage}");
        visit.Picture("stage");
        visit.Do("click Stage/Card/Cards\nskip 60\nwait FightRound/Corner/ByItself\nclick FightRound/Corner/ByItself\nclick FightRound/Corner/Faster");
        // The last blow shows in slow motion.
        Assert.InRange(AwaitEnd(visit), 3, 4);
        visit.Picture("fight-won");
        visit.Do("click FightResult/Town\nwait City/Ways/Map\nskip 30");
        // A fight whose reward is held back leaves 12,480 coins in another test here, so the first
        // stage pays 200.
        Assert.Equal("12,680", visit.Read("City", "Corner/Coins/Text"));
        // The tune has left the list, so another thing now stands in third place.
        Assert.Equal("Harbour map", ThirdThing());
        visit.Leave();

        // Must be called in the town. It opens the bag, selects the third thing and leaves the bag
        // open.
        string ThirdThing()
        {
            visit.Do("wait City/Ways/Bag\nclick City/Ways/Bag\nwait Bag/Card/Things/Items/Gift#3\nstep 20\nclick Bag/Card/Things/Items/Gift#3");
            return visit.Read("Bag", "Card/Thing/Name");
        }
    }

    [Fact]
    public void What_the_player_has_prepared_is_taken_along_even_if_the_server_sends_the_items_in_pages()
    {
        using var server = LoopbackServer.Start();
        var first = new PageInfo { Next = 2, PerPage = 1 };
        // A request without a query gets a page that holds item 101 alone and names page 2 as the
        // next one; a request with a query gets null. Item 102, which the script makes ready, is
        // therefore missing from the first page.
        server.Answer("zvk/item", request => request.Query.Count > 0 ? null! : HttpReply.List(request, STItem.Descriptor, [new STItem { Id = 101, Count = 3 }], first));
        using var visit = new Visit(_data, server: server.Address);
        visit.Do($"{TownTests.SignIn}\nscript local stages = require 'Town/stages' stages.MakeReady(102) stages.Go(1, false)\nwait FightRound/Hand");
        // FightInitInfo is what the town hands to the fight, so this checks the choice at the
        // point where the fight receives it.
        Assert.Equal("true", visit.Ask("CS.UIWindowManager.Instance:GetData('FightInitInfo').taken[102]"));
    }

    [Fact]
    public void The_first_stage_can_be_won_by_touching_cards()
    {
        using var visit = new Visit(_data);
        // Stops as soon as the loading screen shows, without skipping on, because the loop below
        // needs a fight that is still loading.
        visit.Do($"{ToTheMap}\nclick Stage/Card/Cards\nwait Loading/Tip");
        // Escape can't pause a fight that is still loading.
        while (visit.Ask("CS.World.Find('Loading') ~= nil") == "true")
            visit.Do("key Escape");
        visit.Do("wait FightRound/Corner/Faster\nclick FightRound/Corner/Faster");
        // Defines both functions as Lua globals, so that later calls of Ask can use them by name.
        // They look up the cards and signs at each call, so they needn't be defined again when
        // these change.
        visit.Run($"{Cards} {Counts}");
        // The counter also rises in rounds where the foes act or cards still move, so 300 limits
        // the rounds of this loop and not the turns of the fight.
        for (var turn = 0; !IsOver(visit); turn++)
        {
            Assert.True(turn < 300, "the fight doesn't end");
            visit.Do("skip 30");
            // The tray shows this text while the player is to move and has chosen nothing. At
            // other times the round only lets 30 frames pass.
            if (visit.Read("FightRound", "Right/Tray/Kind") != "Your turn")
                continue;
            // A foe that has acted counts down again.
            Assert.All(visit.Ask("Counts()").Split(' '), static count => Assert.InRange(int.Parse(count), 1, 9));
            // Touches two equal cards, if there are any.
            var alike = visit.Ask("Cards()").Split(' ').GroupBy(static name => name).MaxBy(static cards => cards.Count())!;
            // The largest group of equal names wins: of "wren mira wren" it is wren with two
            // cards. A chosen card moves from Lying to Chosen, so a second click on the same path
            // finds its twin.
            visit.Do($"click Lying/{alike.Key}\nskip 20");
            // With a full lamp the first was a special card, which is played alone.
            if (alike.Count() > 1 && visit.Read("FightRound", "Right/Tray/Kind") == "One card")
                visit.Do($"click Lying/{alike.Key}\nskip 20");
            visit.Picture("fight-chosen");
            // A card that still rises can't be touched: the next round tries again.
            if (visit.Ask("""CS.UIWindowManager.Instance:FindWindow("FightRound").Owner:Child("Right/Tray/Strike"):Get(CS.ImageButton).isEnabled""") == "true")
                visit.Do("click Tray/Strike");
        }
        // The result window exists before its card can be relied on, so some time passes before
        // the title is read, as in AwaitEnd.
        visit.Do("skip 90");
        Assert.Equal("The lamps stay on", visit.Read("FightResult", "Card/Title"));
        visit.Leave();
    }

    [Fact]
    public void A_reward_that_a_bad_connection_held_back_arrives_in_the_town_once()
    {
        using var server = LoopbackServer.Start();
        // The server gets the request for the reward but gives no answer, so the game can't know
        // whether it was granted.
        server.Faults.Add("zvk/dungeon/1/balance", Fault.NoReply);
        using var visit = new Visit(_data, server: server.Address);
        // With these preferences the fight needs no clicks after Begin. The doubled braces stand
        // for single ones in the interpolated string.
        visit.Do($"{TownTests.SignIn}\nscript require('Town/settings').Change(function(preferences) preferences.fight = {{ byItself = true, faster = true }} end)");
        Begin(visit, "Quay/1");
        Assert.True(End(visit));
        // The fight is won, but the coins are still those from before it.
        Assert.Equal("12,480", Coins());
        server.Faults.Clear();
        visit.Do("skip 1500");
        Assert.Equal("12,680", Coins());
        // Waits as long again, so that a second delivery would show: it would make 12,880.
        visit.Do("skip 1500");
        Assert.Equal("12,680", Coins());

        string Coins() => visit.Read("City", "Corner/Coins/Text");
    }

    [Theory]
    [InlineData("active")]
    [InlineData("balance")]
    [InlineData(null)] // The game is killed while the friends still cheer: it has sent nothing yet.
    public void A_reward_comes_once_even_if_the_game_was_killed_before_the_server_answered(string? request)
    {
        using var server = LoopbackServer.Start();
        // A null case adds no fault, because there the game ends before it has asked for anything.
        if (request is not null)
            server.Faults.Add($"zvk/dungeon/1/{request}", Fault.NoReply);
        using (var visit = new Visit(_data, server: server.Address))
        {
            // Lua's require returns the same table to each caller, so the change reaches the fight
            // that starts later. Foes with one point of health fall at the first blow that hurts
            // them, which keeps the fight short.
            visit.Do($"{TownTests.SignIn}\nscript for _, foe in pairs(require('Fight/book').foes) do foe.Hp = 1 end");
            Begin(visit, "Quay/1");
            visit.Do("click FightRound/Corner/ByItself\nclick FightRound/Corner/Faster");
            // Goes on frame by frame and stops at the first one in which the fight takes no more
            // input, which is before the result window. Longer skips could pass the moment that
            // the null case needs.
            while (visit.Ask("CS.FightBase.Instance:EnableInput()") == "true")
                visit.Do("skip 1");
            // The other cases need the request to be on its way, so they wait for the result. The
            // block then ends without Leave, which stands for the killed game.
            if (request is not null)
                AwaitEnd(visit);
        }
        server.Faults.Clear();
        // Marks where the requests of the new games begin, so that those of the killed game aren't
        // counted at the end.
        var asked = server.Requests.Count;
        // The first start must bring in the outstanding reward, and the second must not add it
        // again. Both read the same _data as the killed game, and both must show 12,680.
        for (var start = 0; start < 2; start++)
        {
            using var visit = new Visit(_data, server: server.Address);
            visit.Do("wait City/Ways/Bag\nskip 120");
            Assert.Equal("12,680", visit.Read("City", "Corner/Coins/Text"));
            visit.Leave();
        }
        // Otherwise the player would be told of the same reward at each start.
        Assert.Single(server.Requests.Skip(asked), static request => request.Route.EndsWith("balance"));
    }

    [Fact]
    public void A_fight_with_the_pad_pauses_when_the_player_turns_to_another_program()
    {
        using var visit = new Visit(_data);
        visit.Do($"{ToTheMap}\nclick Stage/Card/Pad\nwait FightMain/Corner/Pause\nskip 120\nkey Right\nstep 5");
        // The arrow keys steer the fight and select no button.
        Assert.Equal("false", visit.Ask("CS.UIBaseProcess.Instance.Owner:Child('KeyWalk/Mark').Active"));
        visit.Do("focus lost\nwait FightPause/Card/GoOn");
        // Read only after the pause card is there, so that the clock should already stand still.
        var clock = visit.Read("FightMain", "Time/Clock/Left");
        // Time passes both without the focus and after it has come back: the return alone must not
        // resume the fight, only the button does.
        visit.Do("skip 120\nfocus back\nstep 60");
        visit.Picture("fight-paused");
        Assert.Equal(clock, visit.Read("FightMain", "Time/Clock/Left"));
        visit.Do("click FightPause/Card/GoOn\nskip 120");
        Assert.NotEqual(clock, visit.Read("FightMain", "Time/Clock/Left"));

        // In a wider window, which has bars beside the game, the stick still shows at its place in the layout.
        visit.Do("resize 1200x360\nskip 60\nstep 5");
        // Compares the place that the layout reserves for the stick with the place where its
        // picture is drawn. Both are world positions, so bars beside the game would show as a
        // difference.
        Assert.Equal(Across("CS.UIWindowManager.Instance:FindWindow('FightMain').Owner:Child('Left/Stick')"), Across("CS.PadInputManager.Instance.Owner:Child('Joystick/Picture')"), 0.01f);

        // The next fight, with cards, must find its foes: otherwise it logs errors until its end.
        visit.Do("""
            key Escape
            wait FightPause/Card/Leave
            skip 15
            click FightPause/Card/Leave
            wait Message/Card/Yes
            skip 15
            click Message/Card/Yes
            wait City/Ways/Fight
            skip 60
            """);
        // Starts in the same game as the fight with the pad, so anything left over from that one
        // would be met here.
        Begin(visit, "Quay/1");
        visit.Do("click FightRound/Corner/ByItself\nskip 600");
        visit.Leave();

        // Lua writes the number with a point, whatever the culture of the machine that runs the
        // test.
        float Across(string place) => float.Parse(visit.Ask($"{place}.Transform.Position.X"), CultureInfo.InvariantCulture);
    }

    /// <summary>Farther out, no third blow would reach a bell to interrupt its deep breath.</summary>
    [Fact]
    public void With_the_pad_blows_push_no_foe_out_of_reach_at_the_end_of_the_stage()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        BeginWithPad(visit);
        // D stays down for the rest of the test, so the player keeps pressing forward between the
        // blows.
        visit.Do("key D down\nskip 600");
        // BeginWithPad gives the foes 9999 health, so that they outlast the thirty blows. Both
        // places are checked after each blow, since a foe might be pushed out and come back.
        for (var blow = 0; blow < 30; blow++)
        {
            visit.Do("key K\nskip 12");
            Assert.InRange(Across(1), 0, 10.5f);
            Assert.InRange(Across(2), 0, 10.5f);
        }

        // Seats count from 1, as Lua lists do.
        float Across(int seat) => float.Parse(visit.Ask($"Fight.foes[{seat}].actor.LogicTransform.Position.X"), CultureInfo.InvariantCulture);
    }

    [Fact]
    public void With_the_pad_a_short_step_aside_avoids_a_strike()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        BeginWithPad(visit);
        // Gives the first foe's skill two powers, and the second the armour of the first, so that
        // one strike consists of two equal blows. The attack of 100 replaces the 0 from
        // BeginWithPad in the foes of the running fight, because those in the book are no longer
        // what counts.
        visit.Do("""
            script Skill = Fight.foes[1].kind.acts[1].skill Skill.powers, Skill.armour[2] = { 1, 1 }, Skill.armour[1] for _, foe in ipairs(Fight.foes) do foe.Attack = 100 end
            script CS.XlsxDataManager.Data.ActorSkill:Get(Skill.id).CmdStr = "10001,10001"
            """);
        AwaitSign();
        // Steps aside for 15 frames only, then waits long enough for both blows to pass. A longer
        // step would not show that a short one is enough.
        visit.Do("skip 20\nkey W down\nskip 15\nkey W up\nskip 160");
        Assert.Equal("true", visit.Ask("Fight.friends[1].hp == Fight.friends[1].full"));
        // The next strike hits with both of its blows, because the player stays. One takes 47 at most.
        AwaitSign();
        visit.Do("skip 200");
        // One blow takes at most 47, so a loss of more than 50 proves that both have hit. Without
        // this the first half would also pass if the strike could never hurt.
        Assert.Equal("true", visit.Ask("Fight.friends[1].hp < Fight.friends[1].full - 50"));

        // Returns at once if a foe is already due, otherwise looks every 5 frames, so it can
        // notice the sign up to 4 frames late.
        void AwaitSign()
        {
            while (visit.Ask("Fight.foes[1].left == 0 or Fight.foes[2].left == 0") == "false")
                visit.Do("skip 5");
        }
    }

    [Fact]
    public void With_the_pad_a_kite_finds_its_target_and_slow_motion_ends_with_an_interrupted_blow()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        // The line puts actor 1003 first, and friends[1] is the one that the pad steers.
        BeginWithPad(visit, "{ 1003, 1001, 1002, 1004 }");
        visit.Do("skip 200");
        // Sends each command 4 frames after the one before, so that they follow as a chain that
        // ends in the shot.
        foreach (var blow in (string[])["attack_1", "attack_2", "attack_3", "fire"])
            visit.Do($"script Fight.friends[1].actor.m_stateManager:SendActionCommand '{blow}'\nskip 4");
        // The kite is still in the air here, so a later change of health comes from its landing.
        // The sum covers both foes, whichever of them it finds.
        var health = visit.Ask("Fight.foes[1].hp + Fight.foes[2].hp");
        visit.Do("skip 100");
        Assert.NotEqual(health, visit.Ask("Fight.foes[1].hp + Fight.foes[2].hp"));

        // Sets the slow motion by hand in the middle of a blow and then interrupts that blow, so
        // its regular end, which might restore the speed, doesn't come.
        visit.Do("""
            script Fight.friends[1].actor.m_stateManager:SendActionCommand "attack_1" CS.GameTime.timeScale = 0.5
            skip 10
            script Fight.friends[1].actor.m_stateManager:SendActionCommand "behit_up"
            skip 20
            """);
        Assert.Equal("1", visit.Ask("CS.GameTime.timeScale"));
        visit.Leave();
    }

    [Fact]
    public void With_the_pad_called_friends_strike_whom_they_hurt_and_as_much_as_decided()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        BeginWithPad(visit);
        // Fills the lamp, which a call needs. It begins with the word script, so it has to open a
        // line, and more Lua can follow on that line.
        const string Light = "script Fight.lamp = require('Fight/book').numbers.lamp.full";
        // The rules take the health away at the call itself, while the kites fly later. The health
        // is therefore read straight after the call and must be the same 240 frames on.
        visit.Do($"skip 240\n{Light} Fight.Call(2)");
        // Ilse's kites land when she has finished her throw. They must not count as the player's blows.
        var decided = visit.Ask("Fight.foes[1].hp");
        visit.Do("skip 240");
        Assert.Equal(decided, visit.Ask("Fight.foes[1].hp"));

        // The rules have felled the last foe when Mira sets out.
        visit.Do($"""
            script Fight.foes[2].hp = 0
            skip 60
            {Light} Last = Fight.foes[1] Last.hp = 1 Fight.Call(1)
            skip 54
            """);
        // The helper has to stand 1 to 4 units to the left of the felled foe, near enough to
        // strike it. The variable Last keeps that foe within reach of the script after the rules
        // have counted it out.
        Assert.InRange(float.Parse(visit.Ask("Last.actor.LogicTransform.Position.X - Fight.helpers[1].actor.LogicTransform.Position.X"), CultureInfo.InvariantCulture), 1, 4);
    }

    [Fact]
    public void A_lost_connection_spoils_neither_the_fight_nor_its_reward()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        // The foes are weakened at the stage card, before the click that starts the fight.
        visit.Do($"{ToTheMap}\nscript for _, foe in pairs(require('Fight/book').foes) do foe.Hp = 1 end");
        visit.Do("click Stage/Card/Cards\nskip 60\nwait FightRound/Corner/ByItself\nclick FightRound/Corner/ByItself\nclick FightRound/Corner/Faster");
        // The fault refuses requests on every route, and the sessions that are already open are
        // reset as well, so the game loses the connection it holds and can't get a new one.
        server.Faults.Add("*", Fault.Refuse);
        foreach (var session in server.Sessions)
            session.Reset();
        AwaitEnd(visit);
        // The fight itself must end without the server. Its result card then has to say that the
        // reward is still awaited.
        visit.Do("skip 660\nwait FightResult/Card/Waiting/Text");
        server.Faults.Clear();
        // The first request for the reward after the connection returns fails with status 500, so
        // the game has to ask once more.
        server.Faults.Add("zvk/dungeon/1/balance", Fault.Status, 500, times: 1);
        visit.Do("skip 1500\nwait FightResult/Card/Won/Rewards\nclick FightResult/Town\nskip 60\nwait City/Ways/Map");
        // Several attempts were made, but the reward of 200 counts once.
        Assert.Equal("12,680", visit.Read("City", "Corner/Coins/Text"));
    }

    /// <summary>Won or lost, the fight has to end and lead back to the town.</summary>
    [Fact]
    public void The_last_stage_can_be_played_with_each_of_the_four_actors_on_call()
    {
        using var visit = new Visit(_data);
        // These settings last for the whole visit, so each fight below runs to its end after Begin
        // alone.
        visit.Do($"{TownTests.SignIn}\nscript require('Town/settings').Change(function(preferences) preferences.fight = {{ byItself = true, faster = true }} end)");
        // A lost fight leads back to the town as well, so the same stage can be begun again until
        // End reports a win.
        foreach (var lamp in new[] { "Quay/1", "Quay/2", "Quay/3", "Breakwater/1", "Breakwater/2" })
        {
            do
                Begin(visit, lamp);
            while (!End(visit));
        }
        var called = new List<string>();
        // Seat 0 stands for the line as it is. With A B C D, the swaps of seats 1, 2 and 3 with
        // seat 4 give D B C A, D A C B and D A B C, so D, A, B and C are on call in turn.
        for (var seat = 0; seat < 4; seat++)
        {
            if (seat > 0)
                Call(visit, seat);
            Begin(visit, "Breakwater/3");
            // Lua counts from 1, so line[4] is the actor on call.
            called.Add(visit.Ask("CS.UIWindowManager.Instance:GetData('FightInitInfo').line[4]"));
            End(visit);
        }
        Assert.Distinct(called);
        visit.Leave();
    }

    [Fact]
    public void A_special_card_interrupts_the_bell_while_it_holds_its_breath()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        // Changes the shared tables before the level loads: the bell's first act holds its breath,
        // and Waves is wrapped to return only its second wave, so the bell comes at once. The
        // fixed line and seed let the test name the cards it clicks.
        visit.Do("""
            step 5
            script local bell = require("Fight/numbers").foes[2003] bell.acts[1].breath, bell.acts[1].skill = true, 200303
            script local book = require "Fight/book" local waves = book.Waves book.Waves = function(stage) return { waves(stage)[2] } end
            script CS.GameGlobal.Instance:SetData("FightInitInfo", { line = { 1002, 1001, 1004, 1003 }, seed = 9, ready = { light = 5 } }) CS.GameGlobal.Instance:LoadGameLevel("6")
            wait FightRound
            skip 260
            click Lying/wren
            skip 20
            click Tray/Strike
            skip 250
            """);
        visit.Picture("fight-breath");
        // The water sinks while the bell holds its breath, so this shows that there is something
        // to interrupt.
        Assert.Equal("true", visit.Ask("""CS.World.Find("Water").Transform.LocalPosition.Y < -1"""));
        visit.Do("click Lying/mira-special\nskip 20\nclick Tray/Strike\nskip 100");
        Assert.Equal("It lost its thread.", visit.Read("FightRound", "Banner/News/Cloth/Text"));
        visit.Do("skip 60");
        // Interrupted, the bell must also give the water back, to exactly where it was.
        Assert.Equal("true", visit.Ask("""CS.World.Find("Water").Transform.LocalPosition.Y == 0"""));
        visit.Leave();
    }

    /// <summary>The turn in which the time runs out is the last one, even if it ends a wave.</summary>
    [Fact]
    public void No_new_wave_arrives_after_the_time_has_run_out()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        // The clock allows one turn, and foes with one point of health let that turn clear the
        // first wave. A second wave with the same foe is waiting, so it would arrive if the end of
        // the wave were looked at before the time.
        visit.Do("""
            step 5
            script local book = require "Fight/book" book.numbers.clock = 1 for _, foe in pairs(book.foes) do foe.Hp = 1 end
            script local book = require "Fight/book" local waves = book.Waves book.Waves = function(stage) local foe = waves(stage)[1][1] return { { foe }, { foe } } end
            script CS.GameGlobal.Instance:SetData("FightInitInfo", { seed = 9 }) CS.GameGlobal.Instance:LoadGameLevel("1")
            wait FightRound
            skip 60
            click FightRound/Corner/ByItself
            """);
        AwaitEnd(visit);
        // The fight counts as lost for lack of time although its first wave has fallen.
        Assert.Equal("Out of oil", visit.Read("FightResult", "Card/Lost/Reason"));
        visit.Leave();
    }

    [Fact]
    public void Each_touch_of_a_full_lamp_and_each_press_of_Enter_does_something()
    {
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        visit.Do("""
            step 5
            script CS.GameGlobal.Instance:SetData("FightInitInfo", { seed = 9, ready = { light = 6 } }) CS.GameGlobal.Instance:LoadGameLevel("1")
            wait FightRound
            skip 260
            """);
        // The time doesn't run while the player thinks.
        var left = visit.Read("FightRound", "Time/Clock/Left");
        visit.Do("skip 120");
        Assert.Equal(left, visit.Read("FightRound", "Time/Clock/Left"));

        // The specials are offered first. The second half of a double click doesn't bring them back.
        visit.Run(Cards);
        // Three frames between the clicks make them a double click, of which only the first may
        // act. Special cards carry "-special" in their names, which is what the check below looks
        // for.
        visit.Do("click Tray/Lamp\nstep 3\nclick Tray/Lamp\nskip 30");
        var cards = visit.Ask("Cards()").Split(' ');
        Assert.DoesNotContain("special", string.Join(' ', cards));

        // With two different cards "Strike" can't be pressed, so Enter puts a chosen card back.
        var two = cards.Distinct().Take(2).ToArray();
        // Needs at least two different names among the cards. Each click waits for its card to
        // settle before the next.
        visit.Do($"click Lying/{two[0]}\nskip 20\nclick Lying/{two[1]}\nskip 20");
        Assert.Equal("One of each", visit.Read("FightRound", "Right/Tray/Kind"));
        // Selects the second card where it now lies, under Chosen, so Enter acts on it and leaves
        // the other one chosen.
        visit.Do($"script CS.EventCamera.selectedObject = CS.World.Find('Chosen'):Child('{two[1]}')\nkey Enter\nskip 20");
        Assert.Equal("One card", visit.Read("FightRound", "Right/Tray/Kind"));
        visit.Leave();
    }

    /// <summary>Tobo speaks on his way to the foes, and his words can still be seen when he strikes.</summary>
    [Fact]
    public void Numbers_of_a_fight_never_cover_what_an_actor_says()
    {
        // Returns nil while no bubble or no clearly visible number shows, false if none of them
        // touch, and true if one does. Dividing by the scale of Heads turns world distances into
        // the units of the widgets. Two boxes overlap when their centres are nearer than half the
        // sum of their sizes: a bubble 200 wide and a number 40 wide touch below 120. A number's
        // height counts half, so its edges may graze the bubble.
        const string Covers = """
            function Covers()
              local heads, covers = CS.World.Find("Heads"), nil
              local bubble, one = heads:Child("Speech/Bubble"), heads.Transform.Scale.X
              for _, number in pairs(bubble.Active and heads:Child("Numbers"):GetAllBelow(CS.Label) or {}) do
                if number.text ~= "" and number.color.A > 0.3 then
                  local off, words, size = number.Transform.Position - bubble.Transform.Position, bubble:Get(CS.SpriteWidget), number.printedSize
                  covers = covers or math.abs(off.X) / one < (words.width + size.X) / 2 and math.abs(off.Y) / one < (words.height + size.Y / 2) / 2
                end
              end
              return covers
            end
            """;
        using var visit = new Visit(_data, more: ["--window", "Hint"]);
        visit.Do("step 5");
        visit.Run(Covers);
        visit.Do("""
            script CS.GameGlobal.Instance:SetData("FightInitInfo", { seed = 9, ready = { light = 6 } }) CS.GameGlobal.Instance:LoadGameLevel("1")
            wait FightRound
            skip 260
            click Lying/tobo-special
            skip 20
            click Tray/Strike
            """);
        var covered = new List<string>();
        // Looks every 4 frames for 160 frames, which spans the walk, the words and the strike.
        for (var moment = 0; moment < 40; moment++)
        {
            visit.Do("skip 4");
            covered.Add(visit.Ask("Covers()"));
            // Takes one picture, at the first moment in which words and numbers are visible
            // together.
            if (covered[^1] == "false" && covered.Count(static answer => answer == "false") == 1)
                visit.Picture("fight-words");
        }
        // Without a moment that shows both, the check for "true" would pass without having tested
        // anything.
        Assert.Contains("false", covered);
        Assert.DoesNotContain("true", covered);
        visit.Leave();
    }

    /// <summary>Begins the first stage with the pad, against foes that do no harm. Scripts find the fight in the variable Fight.</summary>
    private static void BeginWithPad(Visit visit, string line = "nil") => visit.Do($$"""
        step 5
        script for _, foe in pairs(require("Fight/book").foes) do foe.Hp, foe.Attack = 9999, 0 end
        script local rules = require "Fight/rules" local new = rules.New rules.New = function(set) Fight = new(set) return Fight end
        script CS.GameGlobal.Instance:SetData("FightInitInfo", { seed = 9, pad = true, line = {{line}} }) CS.GameGlobal.Instance:LoadGameLevel("1")
        wait FightMain
        """);

    /// <summary>Lets the actor in a seat change places with the one who is on call.</summary>
    private static void Call(Visit visit, int seat) => visit.Do($"""
        click City/Ways/LineUp
        wait LineUp/Card/Seats/Seat4
        skip 12
        click LineUp/Card/Seats/Seat{seat}
        click LineUp/Card/Seats/Seat4
        click LineUp/Card/Save
        skip 12
        click LineUp/Card/Close
        skip 30
        """);

    /// <summary>Starts a fight from the town.</summary>
    private static void Begin(Visit visit, string lamp) => visit.Do($"""
        click City/Ways/Fight
        wait Map/Card/{lamp}
        skip 15
        click Map/Card/{lamp}
        wait Stage/Card/Cards
        skip 15
        click Stage/Card/Cards
        skip 60
        wait FightRound/Corner/ByItself
        """);

    /// <summary>Waits for the end of the fight, returns to the town, and says whether the fight was won.</summary>
    private static bool End(Visit visit)
    {
        // The title has to be read before the click on Town, which leaves the result window.
        AwaitEnd(visit);
        var isWon = visit.Read("FightResult", "Card/Title") == "The lamps stay on";
        visit.Do("click FightResult/Town\nskip 60\nwait City/Ways/Fight");
        return isWon;
    }

    /// <summary>Returns how many half seconds of the fight were slowed down.</summary>
    private static int AwaitEnd(Visit visit)
    {
        var slow = 0;
        // One round is 30 frames, so 400 rounds allow the fight 200 seconds at 60 frames a second.
        for (var halfSeconds = 0; !IsOver(visit); halfSeconds++)
        {
            Assert.True(halfSeconds < 400, "the fight doesn't end");
            visit.Do("skip 30");
            // Looks at the speed once per round, so a slowdown of 100 frames counts as 3 or 4,
            // depending on where it begins.
            slow += visit.Ask("CS.GameTime.timeScale < 1") == "true" ? 1 : 0;
        }
        visit.Do("skip 90");
        return slow;
    }

    /// <summary>
    /// The result window exists only after the fight, so its presence in the world marks the end.
    /// </summary>
    private static bool IsOver(Visit visit) => visit.Ask("""CS.World.Find("FightResult") ~= nil""") == "true";
}
