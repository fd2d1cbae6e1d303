/*
 * Drives a real loopback server over HTTP and checks what a player of the sample game gets back.
 * Most tests sign in first, which puts the player's key into the shared client's default headers,
 * then send JSON and compare the reply with amounts that follow from the starting state, such as
 * 12480 of money. Fight, Ask and Furnish wrap requests that several tests share. Tests about
 * saving start servers of their own on a temporary folder, dispose one before the next starts on
 * the same folder, and delete the folder in a finally block.
 */
using System.Net;
using System.Net.Http.Headers;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Server;

/// <summary>The fixtures that ship with the sample game.</summary>
public sealed class TownTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so this server begins fresh each
    /// time. That is why tests can count from the same starting amounts in whatever order they run.
    /// </summary>
    private readonly LoopbackServer _server = LoopbackServer.Start();
    private readonly HttpClient _client = new();

    /// <summary>
    /// xUnit calls this after each test case. The client goes first, so that its connections are
    /// closed before the server stops.
    /// </summary>
    public void Dispose()
    {
        _client.Dispose();
        _server.Dispose();
    }

    [Fact]
    public async Task The_server_has_something_for_every_window_of_the_town()
    {
        SignIn();
        // These are routes below zvk/. GetStringAsync throws on an error status, and the length
        // limit of 30 also catches replies that arrive but hold next to nothing, such as an empty
        // list. The route is the assertion's message, so a failure names the window.
        string[] windows = ["item", "actor", "mail", "friendlist", "applylist", "Shop/1/Goods", "ActorGroup/1", "dorm", "baseinfo", "baseresource", "notifynew/gamegetnotice"];
        foreach (var window in windows)
            Assert.True((await _client.GetStringAsync($"{_server.Address}/zvk/{window}/")).Length > 30, window);
    }

    [Fact]
    public async Task Only_furniture_that_the_player_owns_can_stand_in_the_room()
    {
        SignIn();
        // One piece 209 is accepted, two on the same floor are not, and neither is the request for
        // floor 2. The refused requests come after the accepted one, so that the check below can
        // show that they left it alone.
        Assert.True(await Furnish(1, 209));
        Assert.False(await Furnish(1, 209, 209));
        Assert.False(await Furnish(2, 209));
        var room = DormInfoOf(await _client.GetStringAsync($"{_server.Address}/zvk/dorm/"));
        // Single also proves that floor 2 was not added to the room, and the list must hold 209
        // exactly once.
        Assert.Equal([209u], room.FloorDetail.Single().FloorArrangement.Furnitures.Select(piece => piece.FurnitureId));
    }

    [Fact]
    public async Task A_fight_gives_its_rewards_once()
    {
        SignIn();
        // The second stage opens only once the first is won, and the player has a single loaf to take along.
        Assert.Null(await Ask<ApiDungeon.Types.result>(HttpMethod.Post, "dungeon/", """{"dungeonId": 2}"""));
        // The keys of reduceInfo are item ids and the values are amounts. Two of item 101 are
        // refused here, though one is accepted below.
        Assert.Null(await Ask<ApiDungeon.Types.result>(HttpMethod.Post, "dungeon/", """{"dungeonId": 1, "reduceInfo": {"101": 2}}"""));
        // "0101" would parse to the same number as "101", but an id written with a leading zero
        // must be refused too.
        Assert.Null(await Ask<ApiDungeon.Types.result>(HttpMethod.Post, "dungeon/", """{"dungeonId": 1, "reduceInfo": {"0101": 1}}"""));

        var first = await Fight(1, won: true, """{"101": 1}""");
        // FirstFinish is true because this is the first win of stage 1. It goes with larger
        // rewards than a repeated win brings.
        Assert.Equal((true, true), (first.Win, first.FirstFinish));
        // The triples are id, new amount and difference. Item 101 falls by the one taken along to
        // 2, money rises from 12480 by 200 to 12680, experience from 760 by 30 to 790, and item
        // 102 from 2 by 2 to 4. Money and experience have id 0, since they are told apart by type.
        // The order of the changes is checked as well.
        Assert.Equal([(101, 2, -1), (0, 12680, 200), (0, 790, 30), (102, 4, 2)], first.ResChange.Select(change => ((int)change.BaseRes.Id, change.BaseRes.Count, change.BaseRes.CountDelta)));
        // Winning again gives only 80 of money and 10 of experience: 12680 + 80 = 12760 and 790 +
        // 10 = 800. No item changes, as nothing was taken along and the items of the first win are
        // not given again. These sums would also be off if asking twice for the first reward had
        // paid it twice.
        Assert.Equal([12680 + 80, 800], (await Fight(1, won: true)).ResChange.Select(change => (int)change.BaseRes.Count));
        // Stage 2 can be started now because stage 1 has been won. A lost fight to which nothing
        // was taken changes nothing.
        Assert.Empty((await Fight(2, won: false)).ResChange);

        // The player had one map.
        await Fight(2, won: false, """{"105": 1}""");
        // What is taken along is used up even if the fight is lost. An item whose amount reaches
        // zero leaves the list instead of staying with a count of 0. The comma in the searched
        // text keeps longer ids that begin with 105 from matching.
        Assert.DoesNotContain("\"id\": 105,", await _client.GetStringAsync($"{_server.Address}/zvk/item/"));
    }

    /// <summary>
    /// The player is signed in, so the refusal concerns the change itself and not a missing key.
    /// </summary>
    [Theory]
    [InlineData("item/101", """{"count": 99}""")]
    [InlineData("actor/1", """{"level": 99}""")]
    public async Task Players_can_not_give_themselves_things_or_levels(string route, string wish)
    {
        SignIn();
        Assert.False((await _client.PatchAsync($"{_server.Address}/zvk/{route}/", new StringContent(wish))).IsSuccessStatusCode);
    }

    /// <summary>
    /// The goods at position 1 cost 60. The request carries the cost that the client showed, so 60
    /// is sold, while 50 is refused rather than charged at the real price.
    /// </summary>
    [Theory]
    [InlineData(60, true)]
    [InlineData(50, false)]
    public async Task A_purchase_needs_the_price_that_the_player_saw(int seen, bool sold)
    {
        SignIn();
        // With three dollar signs only triple braces insert a value, so the double braces that
        // close the JSON objects stay as they are.
        var bought = $$$"""{"shopId": 1, "info": {"position": 1, "good": {"type": 11, "id": 101, "count": 1}, "cost": [{"type": 7, "count": {{{seen}}}}]}}""";
        Assert.Equal(sold, (await _client.PostAsync($"{_server.Address}/zvk/ShopTrade/", new StringContent(bought))).IsSuccessStatusCode);
    }

    [Fact]
    public async Task A_fight_still_ends_if_a_release_has_taken_its_stage_away()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            // This plants a fight of player 1001 that is already won (winTeam 1) but not yet paid
            // out. Its stage is 77, and one of item 101 was taken along.
            File.WriteAllText(Path.Combine(keep, "players.json"), """
                {"Day": "2026-01-01", "Changed": [{"Player": "1001", "Route": "dungeon/runs.json", "Content": {"type": "DbDungeon", "key": "dungeon_uid", "list": [
                  {"dungeonUid": 1, "baseInfo": {"dungeonId": 77, "reduceInfo": {"101": 1}}, "activeInfo": {"winTeam": 1}}]}}]}
                """);
            using var server = LoopbackServer.Start(new() { Keep = keep });
            SignIn(server);
            // Both requests must succeed although the stage is gone, the second one being a
            // repeat.
            for (var i = 0; i < 2; i++)
                Assert.True((await _client.PostAsync($"{server.Address}/zvk/dungeon/1/balance/", null)).IsSuccessStatusCode);
            // The player begins with 3 of item 101, so 2 means that the one taken along was
            // subtracted once and not again by the repeated request.
            Assert.Equal(2, STItem.Parser.ParseJson(await _client.GetStringAsync($"{server.Address}/zvk/item/101/")).Count);
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    /// <summary>The card after the fight shows the experience that is left, beside what the next level needs.</summary>
    [Fact]
    public async Task A_new_level_uses_up_experience()
    {
        SignIn();
        DbDungeon.Types.BalanceInfo last;
        // Repeated wins give little experience, so it takes several fights. The loop ends only
        // when a fight raises the level, and last is then the fight that did it.
        do
            last = await Fight(1, won: true);
        while (last.PlayerLevel == last.PlayerLevelBeforeBalance);
        // Last picks the final change of experience in the list, which is the state after the
        // level was paid for. Here the experience is used up exactly, so 0 is left.
        Assert.Equal((13u, 0), (last.PlayerLevel, last.ResChange.Last(static change => change.BaseRes.Type == (uint)ResourceType.ResPlayerExp).BaseRes.Count));
    }

    [Fact]
    public async Task Every_fixture_of_the_sample_game_can_be_served()
    {
        // Options without settings name the folder of the sample game, so a fixture added there is
        // tested without a change here.
        var folder = new ServerOptions().Fixtures;
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
        {
            // The route is the file's path inside the folder without its extension:
            // Shop/1/Goods.json becomes Shop/1/Goods.
            var route = Path.ChangeExtension(Path.GetRelativePath(folder, file), null);
            // Files below push are not asked for over HTTP. They are read through Fixtures by
            // their bare name, and each must yield at least one message.
            if (route.StartsWith("push"))
                Assert.NotEmpty(new Fixtures(folder, _server.Address).Pushes(Path.GetFileName(route)));
            else
                Assert.Contains((await _client.GetAsync($"{_server.Address}/{route}")).StatusCode, new[] { HttpStatusCode.OK, HttpStatusCode.NotExtended });
        }
    }

    [Fact]
    public async Task The_configuration_has_working_addresses_of_all_servers()
    {
        // No SignIn comes before this, so the configuration and the addresses in it have to answer
        // without a player's key.
        var configuration = GameDynamicConfig.Parser.ParseJson(await _client.GetStringAsync($"{_server.Address}/config"));
        foreach (var entry in configuration.Entries)
        {
            // The next line appends a route directly to this address, which works only if it ends
            // in a slash. Where a slash is added by hand below, TrimEnd keeps it from being
            // doubled.
            Assert.EndsWith("/", entry.NotifyDataServerUrls[0]);
            Assert.Equal("3", (await _client.GetStringAsync(entry.NotifyDataServerUrls[0] + "notifynew/lastarticleid/")).Trim());
            Assert.NotEmpty(await _client.GetStringAsync(entry.UserAgreementUrls[0]));
            Assert.Contains("zvk:hide", await _client.GetStringAsync($"{entry.NotifyServerUrls[0].TrimEnd('/')}/?x=1&app=zvk_mobile"));
            Assert.Empty(PatchVersionInfo.Parser.ParseJson(await _client.GetStringAsync($"{entry.UpdateCheckUrls[0].TrimEnd('/')}/clientupdate/?version=1.0.0")).History);
            var world = ReqDir.Types.result.Parser.ParseJson(await _client.GetStringAsync(entry.DirServerUrls[0] + "Dir/")).DirWorld.WorldInfo;
            // Address[4..] drops the letters "http" and keeps the rest, so putting "ws" in front
            // gives the websocket address of the same host and port.
            Assert.Equal(($"{_server.Address}/", $"ws{_server.Address[4..]}/push/"), (world.ZvkUrl, world.PushUrl));
        }
    }

    [Fact]
    public async Task A_new_player_gets_an_account_by_following_two_links()
    {
        var offer = await _client.GetStringAsync($"{_server.Address}/signup?source=SceneLogin&platform=1");
        // The first page offers a link, and its address is the text between the first href quotes.
        // Following it leads to the page with the new account.
        var link = offer.Split("href=\"")[1].Split('"')[0];
        var page = await _client.GetStringAsync(link);
        // Opening the link again must show the same account and password, so that reloading the
        // page does not make another account.
        Assert.Equal(page, await _client.GetStringAsync(link));
        // The success address ends in name=value pairs joined by &. They are cut apart without URL
        // decoding, so the test relies on values that need none.
        var message = page.Split("zvk:signup-success?")[1].Split('"')[0].Split('&').ToDictionary(pair => pair.Split('=')[0], pair => pair.Split('=')[1]);
        var password = page.Split("Password: <b>")[1].Split('<')[0];
        // The new account works in both ways: with the token from the address, and below with the
        // entry and the password that the page shows.
        Assert.Contains(message["entry"], await _client.GetStringAsync($"{_server.Address}/Auth/{message["token"]}/"));
        var reply = await _client.PostAsync($"{_server.Address}/Auth/", new StringContent($$"""{"entry": "{{message["entry"]}}", "password": "{{password}}"}"""));
        Assert.True(reply.IsSuccessStatusCode);
    }

    /// <summary>Any web page that the player looks at can send this request. The addresses in the reply are those of this run only.</summary>
    [Fact]
    public async Task A_request_without_a_key_does_not_change_what_players_get_after_a_restart()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            using (var first = LoopbackServer.Start(new() { Keep = keep }))
            {
                // This has to come before SignIn, while the client still has no key in its
                // headers. If the server kept the result as a change, the reply after the restart
                // would hold the address of the first server.
                await _client.PostAsync($"{first.Address}/Dir/", null);
                SignIn(first);
                // A change by a signed-in player gives the server something to save, so the
                // restart really begins from saved data.
                await _client.PatchAsync($"{first.Address}/zvk/mail/", new StringContent("""{"attachmentsGot": true}"""));
            }
            using var restarted = LoopbackServer.Start(new() { Keep = keep });
            Assert.Contains($"\"{restarted.Address}/\"", await _client.GetStringAsync($"{restarted.Address}/Dir/"));
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    [Fact]
    public async Task What_players_own_survives_a_restart_of_the_server()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            using (var first = LoopbackServer.Start(new() { Keep = keep }))
            {
                // The three posts leave different kinds of traces: money spent, applications
                // turned into friends, and a fight that has begun but has no outcome.
                SignIn(first);
                await Post(first, "zvk/ShopTrade", new ApiShopTrade { ShopId = 1, Index = 1, BuyCount = 1 });
                await Post(first, "zvk/applylist", new ApiRelationApplyList { TargetList = { "lotte", "nila" }, IsAgree = true });
                await Post(first, "zvk/dungeon", new ApiDungeon { DungeonId = 1 });
            }
            // This stands for a save that was cut off halfway. The leftover file must neither be
            // read as the belongings nor hinder the start.
            File.WriteAllText(Path.Combine(keep, "players.json.new"), "half");
            using var restarted = LoopbackServer.Start(new() { Keep = keep });
            SignIn(restarted);
            // One purchase at 60 leaves 12480 - 60 = 12420. Both applicants are now friends, in
            // the order in which they were accepted, and the list of applications is empty.
            Assert.Contains("12420", await _client.GetStringAsync($"{restarted.Address}/zvk/baseresource/"));
            Assert.Matches("lotte.*nila", await _client.GetStringAsync($"{restarted.Address}/zvk/friendlist/"));
            Assert.Equal("[]", await _client.GetStringAsync($"{restarted.Address}/zvk/applylist/"));
            // The fight that began before the restart is won now.
            using var won = await _client.PatchAsync($"{restarted.Address}/zvk/dungeon/1/active/", new StringContent("""{"request": {"winTeam": 1}}"""));
            Assert.True(won.IsSuccessStatusCode);
            // The reward can be asked for only after the outcome is known, and Post fails the test
            // if it is refused.
            await Post(restarted, "zvk/dungeon/1/balance", new ApiDungeonBalance());
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }

        // Takes the route without its closing slash, adds it, and asserts success, so a refused
        // step fails at once and not in a later comparison.
        async Task Post(LoopbackServer server, string route, IMessage message) =>
            Assert.True((await _client.PostAsync($"{server.Address}/{route}/", new StringContent(JsonFormatter.Default.Format(message)))).IsSuccessStatusCode);
    }

    [Fact]
    public async Task Changed_letters_also_reach_those_who_have_read_them()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        var options = new ServerOptions { Keep = Path.Combine(folder, "keep"), Fixtures = Path.Combine(folder, "files") };
        Directory.CreateDirectory(options.Fixtures);
        try
        {
            // Each round is a release with its own mail.json, followed by the reply it should
            // give; absent fields print as nothing. Letter 1 is marked as read at the end of round
            // one. So in round two it takes the new sender Wren but stays read, although the file
            // says false, while letter 3 goes with the file. In round three letter 1 stays
            // although the file lacks it, because the player has changed it, and untouched letter
            // 2 follows the file back to Pim.
            foreach (var (letters, expected) in new[]
            {
                ("""{"id": 1, "senderName": "Oda"}, {"id": 2, "senderName": "Pim"}, {"id": 3}""", "1 Oda , 2 Pim , 3  "),
                ("""{"id": 1, "senderName": "Wren", "read": false}, {"id": 2, "senderName": "Tobo"}""", "1 Wren true, 2 Tobo "),
                ("""{"id": 2, "senderName": "Pim"}, {"id": 3}""", "1 Wren true, 2 Pim , 3  "),
            })
            {
                File.WriteAllText(Path.Combine(options.Fixtures, "mail.json"), $$"""{"type": "DbMail", "list": [{{letters}}]}""");
                using var server = LoopbackServer.Start(options);
                SignIn(server);
                var mail = JsonNode.Parse(await _client.GetStringAsync($"{server.Address}/zvk/mail/"))!.AsArray();
                Assert.Equal(expected, string.Join(", ", mail.Select(letter => $"{letter!["id"]} {letter["senderName"]} {letter["read"]}")));
                // The change is made after the comparison, so it shows only in the next round,
                // when a new server reads it from the keep folder.
                await _client.PatchAsync($"{server.Address}/zvk/mail/1/", new StringContent("""{"read": true}"""));
            }
            // Letters that the file tells apart by another field can't be compared with those that players have.
            File.WriteAllText(Path.Combine(options.Fixtures, "mail.json"), """{"type": "DbMail", "key": "sender_name", "list": [{"id": 1, "senderName": "Oda"}]}""");
            using var last = LoopbackServer.Start(options);
            SignIn(last);
            // With the key changed to sender_name the player's own copy is used as it is, so Wren
            // is still there and not replaced by Oda.
            Assert.Contains("Wren", await _client.GetStringAsync($"{last.Address}/zvk/mail/"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public async Task What_a_new_release_brings_also_reaches_those_who_have_played_before()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        var options = new ServerOptions { Keep = Path.Combine(folder, "keep"), Fixtures = Path.Combine(folder, "files") };
        try
        {
            // The text for the goods leaves its last record open, since Release adds the good, the
            // limit and the closing brace.
            Release("""{"id": 101, "count": 1}, {"id": 102, "count": 2}""", """{"type": 7, "count": 100}""", """{"position": 1, "shopGoodId": 301, "cost": [{"type": 7, "count": 60}]""");
            using (var first = LoopbackServer.Start(options))
            {
                SignIn(first);
                // Item 101 is thrown away and the goods at position 1 are bought: money falls from
                // 100 to 40, item 102 rises from 2 to 3, and goods 301 have been bought once.
                await _client.DeleteAsync($"{first.Address}/zvk/item/101/");
                await _client.PostAsync($"{first.Address}/zvk/ShopTrade/", new StringContent("""{"shopId": 1, "index": 1}"""));
            }
            // Saved by a program whose items have a field more.
            var saved = Path.Combine(options.Keep, "players.json");
            // The renamed field is one that this program does not know, and reading the save must
            // get past it.
            File.WriteAllText(saved, File.ReadAllText(saved).Replace("gotTime", "polishedTime"));
            Release("""{"id": 101, "count": 1}, {"id": 102, "count": 2}, {"id": 103, "count": 5}""", """{"type": 7, "count": 100}, {"type": 5, "count": 8}""",
                """{"position": 1, "shopGoodId": 300, "cost": [{"type": 7, "count": 10}], "buyLimit": 3}, {"position": 2, "shopGoodId": 301, "cost": [{"type": 7, "count": 20}]""");
            // The first start shows 3 of item 102, 40 of money and 1 purchase. Buying at position
            // 2 for 20 makes that 4, 20 and 2 for the second start. Item 101 stays away though the
            // file lists it, while item 103 and money of type 5 are new and arrive as released.
            // Purchases follow shopGoodId, not the position, which has moved from 1 to 2.
            for (var starts = 0; starts < 2; starts++)
            {
                using var next = LoopbackServer.Start(options);
                SignIn(next);
                Assert.Equal([$"102 {3 + starts}", "103 5"], await Read(next, "item", "", "id", "count"));
                Assert.Equal(["5 8", $"7 {40 - 20 * starts}"], await Read(next, "baseresource", "result", "type", "count"));
                Assert.Equal(["300 ", $"301 {1 + starts}"], await Read(next, "Shop/1/Goods", "get", "shopGoodId", "buyCountRecord"));
                await _client.PostAsync($"{next.Address}/zvk/ShopTrade/", new StringContent("""{"shopId": 1, "index": 2}"""));
            }
            // Goods of an event leave the shop, and come back with the next event.
            foreach (var (id, shown) in ((int, string)[])[(302, "302 "), (301, "301 3")])
            {
                Release("", "", $$"""{"position": 2, "shopGoodId": {{id}}, "cost": [{"type": 7, "count": 20}]""");
                using var next = LoopbackServer.Start(options);
                SignIn(next);
                Assert.Equal([shown], await Read(next, "Shop/1/Goods", "get", "shopGoodId", "buyCountRecord"));
                // The server saves the player's copy of the shop.
                await _client.PostAsync($"{next.Address}/zvk/ShopTrade/", new StringContent("""{"shopId": 1, "index": 9}"""));
            }
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }

        void Release(string items, string money, string goods)
        {
            Directory.CreateDirectory(Path.Combine(options.Fixtures, "Shop/1"));
            File.WriteAllText(Path.Combine(options.Fixtures, "item.json"), $$"""{"type": "STItem", "key": "id", "list": [{{items}}]}""");
            File.WriteAllText(Path.Combine(options.Fixtures, "baseresource.json"), $$"""{"result": [{{money}}]}""");
            File.WriteAllText(Path.Combine(options.Fixtures, "Shop/1/Goods.json"), $$"""{"get": [{{goods}}, "good": {"type": 11, "id": 102, "count": 1}, "buyLimit": 5}]}""");
        }

        // Returns "first second" for each record, sorted, so that the comparison does not depend
        // on the order in the reply. An empty list name means that the reply itself is the array.
        // A missing field prints as nothing, which gives "300 " for goods never bought.
        async Task<string[]> Read(LoopbackServer server, string route, string list, string first, string second)
        {
            var reply = JsonNode.Parse(await _client.GetStringAsync($"{server.Address}/zvk/{route}/"))!;
            return [.. (list == "" ? reply : reply[list]!).AsArray().Select(record => $"{record![first]} {record[second]}").Order()];
        }
    }

    [Fact]
    public async Task What_players_own_returns_with_a_file_that_a_release_lacked()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        var options = new ServerOptions { Keep = Path.Combine(folder, "keep"), Fixtures = folder };
        var items = Path.Combine(folder, "item.json");
        try
        {
            File.WriteAllText(Path.Combine(folder, "mail.json"), """{"type": "DbMail", "list": [{"id": 1}, {"id": 2}]}""");
            // Item 101 is deleted while item.json is there. In the second round the file is gone,
            // and deleting a letter changes the belongings; this must not lose what is known about
            // the items. The third round brings the file back and makes another change.
            foreach (var (isThere, route) in ((bool, string)[])[(true, "item/101"), (false, "mail/1"), (true, "mail/2")])
            {
                File.Delete(items);
                if (isThere)
                    File.WriteAllText(items, """{"type": "STItem", "list": [{"id": 101}, {"id": 102}]}""");
                using var server = LoopbackServer.Start(options);
                SignIn(server);
                Assert.True((await _client.DeleteAsync($"{server.Address}/zvk/{route}/")).IsSuccessStatusCode);
            }
            using var last = LoopbackServer.Start(options);
            SignIn(last);
            // The file lists item 101 again, so its absence shows that the deletion from the first
            // round was remembered.
            Assert.DoesNotContain("\"id\": 101,", await _client.GetStringAsync($"{last.Address}/zvk/item/"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public async Task Money_of_a_kind_that_players_do_not_begin_with_is_kept_too()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(Path.Combine(folder, "baseresource.json"), """{"result": [{"type": 7, "count": 100}]}""");
            // The attachment holds money of type 12, while the purse has only type 7. Taking it
            // must add a new entry, as there is none to raise.
            File.WriteAllText(Path.Combine(folder, "mail.json"), """{"type": "DbMail", "list": [{"id": 1, "attachments": [{"baseRes": {"type": 12, "count": 30}}]}]}""");
            using var server = LoopbackServer.Start(new() { Fixtures = folder });
            SignIn(server);
            await _client.PatchAsync($"{server.Address}/zvk/mail/1/", new StringContent("""{"attachmentsGot": true}"""));
            Assert.Contains("30", await _client.GetStringAsync($"{server.Address}/zvk/baseresource/"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public async Task A_purchase_whose_reply_was_lost_happens_once()
    {
        SignIn();
        // The first purchase takes 12480 to 12420, and the same request again leaves it there. The
        // other key then pays 60, which gives 12360, and an order for two pays 120, which gives
        // 12240.
        await Buy(left: 12420);
        // For another player, who has a key of their own, the same number means another request. So does it for another purchase.
        using var other = new HttpClient();
        SignIn(_server, other);
        await Buy(left: 12420);
        await Buy(left: 12360, other);
        await Buy(left: 12240, count: 2);

        async Task Buy(int left, HttpClient? client = null, uint count = 1)
        {
            using var request = new HttpRequestMessage(HttpMethod.Post, $"{_server.Address}/zvk/ShopTrade/")
            {
                Content = new StringContent(JsonFormatter.Default.Format(new ApiShopTrade { ShopId = 1, Index = 1, BuyCount = count })),
            };
            // The number is the same in all four requests, so they differ only by key and content.
            // A repeat is one in which all three agree.
            request.Headers.Add("msgseq", "7");
            using var reply = await (client ?? _client).SendAsync(request);
            Assert.True(reply.IsSuccessStatusCode);
            // The balance is read with the first client even when the other one has bought, since
            // both see the same money.
            Assert.Contains($"{left}", await _client.GetStringAsync($"{_server.Address}/zvk/baseresource/"));
        }
    }

    [Fact]
    public async Task When_saved_belongings_are_damaged_the_version_before_is_used()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var bought = JsonFormatter.Default.Format(new ApiShopTrade { ShopId = 1, Index = 1, BuyCount = 1 });
            using (var first = LoopbackServer.Start(new() { Keep = keep }))
            {
                SignIn(first);
                // The purchases leave 12420 and then 12360, so the file and the version before it
                // hold different amounts.
                for (var i = 0; i < 2; i++)
                    await _client.PostAsync($"{first.Address}/zvk/ShopTrade/", new StringContent(bought));
            }
            File.WriteAllText(Path.Combine(keep, "players.json"), "half");
            using var restarted = LoopbackServer.Start(new() { Keep = keep });
            SignIn(restarted);
            // 12420 shows that only the last purchase is lost; 12480 would mean that the server
            // had started over. It also requires that stopping the server does not save the same
            // state a second time, which would push out the older version.
            Assert.Contains("12420", await _client.GetStringAsync($"{restarted.Address}/zvk/baseresource/"));
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    /// <summary>
    /// The cases are a null entry, a null route, null content, a type that is a number instead of a
    /// name, and an unknown kind of reply.
    /// </summary>
    [Theory]
    [InlineData("null")]
    [InlineData("""{"Player": "1001", "Route": null, "Content": {}}""")]
    [InlineData("""{"Player": "1001", "Route": "baseresource.json", "Content": null}""")]
    [InlineData("""{"Player": "1001", "Route": "item.json", "Content": {"type": 5, "list": []}}""")]
    [InlineData("""{"Player": "1001", "Route": "baseresource.json", "Reply": "Nothing", "Content": {}}""")]
    public async Task An_unreadable_entry_in_a_players_belongings_spoils_nothing_else(string copy)
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(Path.Combine(keep, "players.json"), $$"""{"Day": "2026-01-01", "Changed": [{{copy}}]}""");
            using var restarted = LoopbackServer.Start(new() { Keep = keep });
            SignIn(restarted);
            // 12480 is the untouched starting amount, so the bad entry was passed over and the
            // fixture used in its place.
            Assert.Contains("12480", await _client.GetStringAsync($"{restarted.Address}/zvk/baseresource/"));
            Assert.True((await _client.GetAsync($"{restarted.Address}/zvk/item/")).IsSuccessStatusCode);
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    [Fact]
    public async Task A_player_who_buys_something_is_told_if_it_can_not_be_saved()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            // A folder with the name of the save file makes saving fail without any need for a
            // full disk.
            Directory.CreateDirectory(Path.Combine(keep, "players.json"));
            using var server = LoopbackServer.Start(new() { Keep = keep });
            var reports = 0;
            server.Unkept += () => reports++;
            SignIn(server);
            var bought = JsonFormatter.Default.Format(new ApiShopTrade { ShopId = 1, Index = 1, BuyCount = 1 });
            // The purchase itself still succeeds, because the server holds it in memory. The
            // failure is reported through Unkept, once for this one change.
            Assert.True((await _client.PostAsync($"{server.Address}/zvk/ShopTrade/", new StringContent(bought))).IsSuccessStatusCode);
            Assert.Equal(1, reports);
            // Meanwhile there is room to save it.
            Directory.Delete(Path.Combine(keep, "players.json"));
            // Stopping the server tries again to save what is still unsaved. The using declaration
            // disposes it a second time at the end, which has to be harmless.
            server.Dispose();
            Assert.Contains("12420", File.ReadAllText(Path.Combine(keep, "players.json")));
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    [Fact]
    public async Task A_paid_order_is_confirmed_only_when_its_delivery_is_saved()
    {
        var keep = Directory.CreateTempSubdirectory().FullName;
        try
        {
            // Here the folder blocks the name players.json.new, which the server needs while
            // saving.
            var inTheWay = Directory.CreateDirectory(Path.Combine(keep, "players.json.new"));
            using var server = LoopbackServer.Start(new() { Keep = keep });
            SignIn(server);
            // This must follow SignIn, which clears all default headers. Both deliveries then
            // carry the same number, so they count as the same request sent again.
            _client.DefaultRequestHeaders.Add("msgseq", "1");
            // 507 tells the payer's side that the delivery is not yet safe and must be repeated,
            // whereas an ordinary purchase succeeds even when saving fails. The repeat must be
            // worked out anew and not answered with the remembered 507.
            Assert.Equal(507, await Deliver());
            inTheWay.Delete();
            Assert.Equal(200, await Deliver());
            // 12480 + 60 = 12540, so the order was credited once although it was sent twice.
            Assert.Contains("12540", await _client.GetStringAsync($"{server.Address}/zvk/baseresource/"));

            async Task<int> Deliver()
            {
                var paid = JsonFormatter.Default.Format(new ApiPurchaseDelevery { ProductId = "pennies.60", TransactionId = "a" });
                return (int)(await _client.PostAsync($"{server.Address}/zvk/purchasedelevery/", new StringContent(paid))).StatusCode;
            }
        }
        finally
        {
            Directory.Delete(keep, recursive: true);
        }
    }

    /// <summary>
    /// Signs in at the given server, or at the shared one, and replaces all default headers of the
    /// client. A client therefore has one key at a time: after signing in elsewhere it no longer
    /// carries the earlier one, and extra headers have to be added afterwards.
    /// </summary>
    private void SignIn(LoopbackServer? server = null, HttpClient? client = null)
    {
        var key = (server ?? _server).SignIn();
        var headers = (client ?? _client).DefaultRequestHeaders;
        headers.Clear();
        headers.Authorization = new AuthenticationHeaderValue("Token", key.Token);
        headers.Add("OpenId", key.OpenId);
        headers.Add("WorldId", "1");
    }

    /// <summary>Plays a fight from its beginning to the reward, which is asked for twice.</summary>
    private async Task<DbDungeon.Types.BalanceInfo> Fight(int stage, bool won, string used = "{}")
    {
        var run = (await Ask<ApiDungeon.Types.result>(HttpMethod.Post, "dungeon/", $$$"""{"dungeonId": {{{stage}}}, "reduceInfo": {{{used}}}}"""))!.DungeonUid;
        Assert.Equal((uint)stage, (await Ask<ApiDungeon.Types.result>(HttpMethod.Get, $"dungeon/{run}/", ""))!.BaseInfo.DungeonId);
        // Asking for the reward before the fight has an outcome must be refused.
        Assert.Null(await Ask<ApiDungeonBalance.Types.result>(HttpMethod.Post, $"dungeon/{run}/balance/", "{}"));
        // winTeam 1 means that the player has won; 2 stands for a defeat.
        await Ask<ApiDungeonActive.Types.result>(HttpMethod.Patch, $"dungeon/{run}/active/", $$$"""{"request": {"winTeam": {{{(won ? 1 : 2)}}}}}""");
        var reply = (await Ask<ApiDungeonBalance.Types.result>(HttpMethod.Post, $"dungeon/{run}/balance/", "{}"))!;
        Assert.Equal(won, reply.ChapterInfo.Single().RecordDungeons[(uint)stage].Finished);
        // The second request must give the very same reply. Callers check through later amounts
        // that it also paid nothing more.
        Assert.Equal(reply, await Ask<ApiDungeonBalance.Types.result>(HttpMethod.Post, $"dungeon/{run}/balance/", "{}"));
        return reply.BalanceInfo;
    }

    /// <summary>Sends a request and returns the reply; null when it was refused.</summary>
    private async Task<T?> Ask<T>(HttpMethod method, string route, string body) where T : class, IMessage<T>, new()
    {
        // The body is sent for GET as well, where it is empty. Any status that is not a success
        // becomes null, so tests can check refusals with Assert.Null.
        var reply = await _client.SendAsync(new(method, $"{_server.Address}/zvk/{route}") { Content = new StringContent(body) });
        return reply.IsSuccessStatusCode ? new MessageParser<T>(static () => new()).ParseJson(await reply.Content.ReadAsStringAsync()) : null;
    }

    /// <summary>
    /// Sends the whole arrangement of one floor and returns whether it was accepted. A piece given
    /// twice is listed twice, which is how a test asks for more than the player owns.
    /// </summary>
    private async Task<bool> Furnish(int floor, params uint[] pieces)
    {
        var furnitures = string.Join(',', pieces.Select(piece => $$"""{"furnitureId": {{piece}}}"""));
        var reply = await _client.PostAsync($"{_server.Address}/zvk/dorm-arrangement/", new StringContent($$"""{"arrangement": [{"floor": {{floor}}, "furnitures": [{{furnitures}}]}]}"""));
        return reply.IsSuccessStatusCode;
    }

    private static DormInfo DormInfoOf(string reply) => ApiDormInfo.Types.get.Parser.ParseJson(reply).DormInfo;
}
