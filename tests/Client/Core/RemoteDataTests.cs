/*
 * Runs the data table against a real loopback server. DataBindingManager collects what is bound,
 * synced or reported as changed during a frame, sends it as requests through BrannockManager, and
 * stores the answers under paths such as zvk/mail/3, where bound callbacks hear of them. The tests
 * compare two records: Asked, the targets the server has seen, and _received, what the callbacks
 * wrote. WhileUnanswered holds an answer back to test what happens in the meantime.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Rest;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Scripting;
using Zvk.Server;

namespace Zvk.Tests.Client.Core;

/// <summary>The player's letters, which the loopback server has, and how they come into the data table.</summary>
public sealed class RemoteDataTests : GameTest
{
    private sealed class Reader : DelegatedBehaviour;

    private readonly LoopbackServer _server = LoopbackServer.Start();
    private readonly Reader _reader;
    private readonly List<string> _received = [];

    public RemoteDataTests()
    {
        // In stepped mode a frame lets background work finish, so a fixed number of frames is
        // enough for an answer to arrive.
        GameLoop.Stepped = true;
        // On a busy machine the server may need longer for its first client than a client waits.
        GameTime.Device = new ManualTime();
        var facade = AppFacade.Instance;
        facade.StartUp(new SceneObject("root"));
        facade.AddManager<Loom>();
        facade.AddManager<ResourceManager>();
        facade.AddManager<LuaManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<DataBindingManager>();
        facade.AddManager<BrannockManager>();
        var key = _server.SignIn();
        BrannockManager.Instance!.ConfigBearerAuth(key.Token).ConfigOpenId(key.OpenId).ConfigWorldId(1).GameServerUrl = _server.Address;
        _reader = Make<Reader>();
    }

    private static DataBindingManager Table => DataBindingManager.Instance!;

    private string[] Asked => [.. _server.Requests.Select(request => request.Target)];

    /// <summary>
    /// The game is taken down first, while the server it talks to still exists.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Records_that_are_bound_in_one_frame_come_with_a_single_request()
    {
        _reader.RegisterGameEvent("zvk/mail/", ids => _received.Add($"event {((LuaTable)ids[0]!).Length}"));
        var first = Make<Reader>();
        Bind("zvk/mail/3", first);
        // This number is beyond the range of an int and no letter has it, so it has to travel
        // unharmed and end as null.
        Bind("zvk/mail/4000000000");
        Bind("zvk/mail/1");
        Bind("zvk/mail/1");
        first.Destroy(); // The other bindings still need the request.
        Frames(3);

        // Three different ids make one request, in the order of binding; the second binding of
        // letter 1 adds no id but gets its own callback. Letter 3 is stored although its reader is
        // gone, and the event counts the missing id too.
        Assert.Equal(["/zvk/mail/?perPage=3&uids=3,4000000000,1"], Asked);
        Assert.Equal(["zvk/mail/1 1", "zvk/mail/1 1", "event 3"], _received);
        Assert.Equal(3, _reader.GetDataAs<LuaTable>("zvk/mail/3")!.Get<int>("id"));
        Assert.Null(_reader.GetData("zvk/mail/4000000000"));

        // The record is already in the table, so binding it again sends nothing.
        Bind("zvk/mail/1");
        Frames(3);
        Assert.Single(Asked);
    }

    [Fact]
    public void A_list_in_several_pages_arrives_whole_also_after_one_has_failed()
    {
        var broken = true;
        // Returning null leaves the request to the server's usual answer; only page 2 fails, and
        // only while broken is set.
        _server.Answer("mail", request => broken && request.Query["page"] == "2" ? HttpReply.Error(404, "lost") : null!);
        _reader.Bind("zvk/mail", list => _received.Add($"{(list as LuaTable)?.Length}"));
        void Fetch() => Table.SyncRemote(_reader.GameRequest("zvk/mail").Page(1, 2));

        Fetch();
        Frames(4);
        Assert.Empty(_received);

        broken = false;
        Fetch();
        Frames(6);
        Assert.Equal(["6"], _received);
        Assert.Null(_reader.GetData("zvk/mail/temp"));
        // The six letters fill three pages of two. The first attempt ends at page 2, the second
        // starts over: 2 + 3 = 5 requests.
        Assert.Equal(5, Asked.Length);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)] // The login page of a network answers instead of the server.
    public void A_server_that_was_out_of_reach_is_asked_again(bool answered)
    {
        var away = true;
        _server.Answer("baseinfo", _ => away ? HttpReply.Text("Welcome to our café") : null!);
        // In one case no connection is possible; in the other an answer arrives, but it is plain
        // text. Neither may be stored or block the next attempt.
        _server.Reachable = answered;
        void Fetch() => Table.SyncRemote(Impatient(_reader.GameRequest("zvk/baseinfo")));
        Fetch();
        Frames(3);
        Assert.Null(_reader.GetData("zvk/baseinfo"));

        away = false;
        _server.Reachable = true;
        Fetch();
        Frames(3);
        Assert.NotNull(_reader.GetData("zvk/baseinfo"));
    }

    [Fact]
    public void A_list_that_changes_while_its_pages_come_is_fetched_again_afterwards()
    {
        _reader.Bind("zvk/mail", list => _received.Add($"{(list as LuaTable)?.Length}"));
        // In the very frame that brings the first page.
        _reader.Bind("zvk/mail/temp", _ =>
        {
            // Only the first page may report the change; without this condition the later ones
            // would report it again.
            if (Asked.Length == 1)
                Table.HandleRemoteChanged("zvk/mail", lazy: false);
        });
        Table.SyncRemote(_reader.GameRequest("zvk/mail").Page(1, 4));
        Frames(8);
        Assert.Equal(["6", "6"], _received);
        Assert.Equal(["/zvk/mail?page=1&perPage=4", "/zvk/mail?page=2&perPage=4", "/zvk/mail"], Asked);
    }

    [Fact]
    public void A_list_that_is_asked_for_in_every_frame_still_arrives()
    {
        _reader.Bind("zvk/mail", list => _received.Add($"{(list as LuaTable)?.Length}"));
        for (var i = 0; i < 8; i++)
        {
            // Asking again must not restart a fetch whose second page is still to come, or the
            // list would never be complete.
            Table.SyncRemote(_reader.GameRequest("zvk/mail").Page(1, 4));
            Frames(1);
        }
        Assert.Contains("6", _received);
    }

    [Fact]
    public void While_a_request_is_under_way_only_the_newest_of_the_others_waits()
    {
        WhileUnanswered("zvk/baseinfo", () =>
        {
            for (var i = 0; i < 4; i++)
            {
                Table.SyncRemote(_reader.GameRequest("zvk/baseinfo").Query("n", i));
                // Of two requests for the same path in one frame the first counts, so n=-1 is not
                // sent. Across frames the later one replaces the one that waits: n=0 is under way,
                // n=1 and n=2 are dropped, and n=3 follows.
                Table.SyncRemote(_reader.GameRequest("zvk/baseinfo").Query("n", -1));
                Frames(1);
            }
        });
        Assert.Equal(["/zvk/baseinfo?n=0", "/zvk/baseinfo?n=3"], Asked);
    }

    [Fact]
    public void What_is_used_up_while_an_older_answer_is_on_its_way_does_not_come_back()
    {
        WhileUnanswered("zvk/item", () =>
        {
            Table.HandleRemoteChanged("zvk/item/101", lazy: false);
            Table.HandleRemoteChanged("zvk/item/102", lazy: false);
            Frames(1);
            // The answer under way still contains item 102. It must not be added again, and the
            // follow-up request asks only for 101.
            Table.HandleRemoteDeleted("zvk/item/102");
            Table.HandleRemoteChanged("zvk/item/101", lazy: false);
            Frames(1);
        });
        Assert.Equal(1, Count("zvk/item"));
        Assert.Equal(["/zvk/item/?perPage=2&uids=101,102", "/zvk/item/?perPage=1&uids=101"], Asked);
    }

    [Theory]
    [InlineData("zvk/item")]
    [InlineData("zvk/item/101")]
    public void What_is_used_up_and_received_again_while_an_older_answer_is_on_its_way_stays(string older)
    {
        Table.SyncRemote(_reader.GameRequest("zvk/item"));
        Frames(3);
        var count = Count("zvk/item");
        WhileUnanswered("zvk/item", () =>
        {
            Table.SyncRemote(_reader.GameRequest(older));
            Frames(1);
            Table.HandleRemoteDeleted("zvk/item/102");
            Frames(1);
            // This request is newer than the deletion, so its answer may bring 102 back. Only
            // answers to requests made before the deletion have to leave it out, hence the
            // unchanged count.
            Table.SyncRemote(_reader.GameRequest("zvk/item"));
        });
        Assert.Equal(count, Count("zvk/item"));
    }

    [Fact]
    public void Changes_that_the_server_reports_reach_records_and_their_lists()
    {
        Table.SyncRemote(_reader.GameRequest("zvk/mail"));
        Table.SyncRemote(_reader.GameRequest("zvk/friendlist"));
        Frames(3);
        var (letters, friends) = (Count("zvk/mail"), Count("zvk/friendlist"));
        // Friends are addressed by playerId, not by their position in the list.
        var friend = _reader.GetDataAs<LuaTable>("zvk/friendlist")!.Get<LuaTable>(1)!.Get<string>("playerId");

        _reader.SetData("zvk/mail/2", "old");
        Table.HandleRemoteChanged("zvk/mail/2", lazy: true); // Nothing is bound to this record, so it isn't fetched.
        // One change that isn't lazy is enough to have the unbound letter fetched; the lazy ones
        // around it neither prevent that nor add a request.
        foreach (var lazy in (ReadOnlySpan<bool>)[true, false, true])
            Table.HandleRemoteChanged("zvk/mail/4", lazy);
        _reader.Bind("zvk/mail/5", static _ => { });
        Table.HandleRemoteChanged("zvk/mail/5", lazy: true);
        Table.HandleRemoteDeleted("zvk/mail/1");
        Table.HandleRemoteDeleted("zvk/mail/3");
        Table.HandleRemoteDeleted($"zvk/friendlist/{friend}");
        Table.HandleRemoteDeleted("zvk/achievement/404");
        // Bound after the deletion but in the same frame, and still told of it, although this list
        // was not loaded before.
        _reader.Bind("zvk/achievement", _ => _received.Add("achievements"));
        Frames(3);

        Assert.Null(_reader.GetData("zvk/mail/2"));
        Assert.Equal("/zvk/mail/?perPage=2&uids=4,5", Asked[^1]);
        Assert.NotNull(_reader.GetData("zvk/mail/4"));
        Assert.Equal((letters - 2, friends - 1), (Count("zvk/mail"), Count("zvk/friendlist")));
        Assert.Equal(["achievements"], _received);
    }

    [Fact]
    public void A_new_record_joins_its_list_also_if_it_was_asked_for_before()
    {
        _reader.SetData("zvk/mail", LuaManager.Instance!.NewTable());
        _reader.Bind("zvk/mail", list => _received.Add($"list {((LuaTable)list!).Length}"));
        Bind("zvk/mail/5");
        // The binding has already asked for this letter. The report adds no second request, but it
        // makes the letter join the list.
        Table.HandleRemoteChanged("zvk/mail/5", lazy: false);
        Frames(3);
        Assert.Equal(["zvk/mail/5 5", "list 1"], _received);
        Assert.Single(Asked);
    }

    [Fact]
    public void Records_that_were_asked_for_by_name_join_their_list_until_they_are_used_up()
    {
        Bind("zvk/item/101");
        Bind("zvk/item/102");
        Bind("zvk/item/103"); // The player has none.
        Frames(3);
        Assert.Equal(["zvk/item/101 101", "zvk/item/102 102"], _received);
        Assert.Equal(2, Count("zvk/item"));

        // A server reports what was used up with a count of 0.
        LuaManager.Instance!.DoString("require('Town/goods').Mirror { { baseRes = { type = 11, id = 102, count = 0 } } }");
        Frames(3);
        Assert.Equal(1, Count("zvk/item"));

        // Another computer has used up the rest.
        _reader.SetData("zvk/item", LuaManager.Instance!.NewTable());
        Assert.Null(_reader.GetData("zvk/item/101"));
    }

    [Fact]
    public void Records_without_a_declared_key_are_told_apart_by_their_order()
    {
        // The ids run downwards, so records assigned in sorted order would end up under each
        // other's path.
        foreach (var id in (int[])[404, 402])
            Table.SyncRemote(_reader.GameRequest($"zvk/achievement/{id}").Pack().Merge2Summary(true));
        Frames(3);
        Assert.Equal((404, 402), (_reader.GetDataAs<LuaTable>("zvk/achievement/404")!.Get<int>("id"), _reader.GetDataAs<LuaTable>("zvk/achievement/402")!.Get<int>("id")));
        Assert.Contains("Undefined key for BINDING_CONFIG, Can't sync summary zvk/achievement/", string.Join('\n', Logged));
    }

    /// <summary>The server only answers requests for the resource when all of this has happened.</summary>
    private void WhileUnanswered(string resource, Action happens)
    {
        using var isOver = new ManualResetEventSlim();
        _server.Answer(resource, _ =>
        {
            isOver.Wait();
            return null!;
        });
        // The held answer cannot arrive, so frames must not wait for it. The event is set before
        // stepping is switched on again, because otherwise the next frame would wait for an answer
        // that is still held.
        GameLoop.Stepped = false;
        happens();
        isOver.Set();
        GameLoop.Stepped = true;
        Frames(5);
    }

    /// <summary>
    /// The list must have been loaded; a missing one fails here instead of counting as empty.
    /// </summary>
    private int Count(string name) => _reader.GetDataAs<LuaTable>(name)!.Length;

    private void Bind(string name, Reader? reader = null)
    {
        reader ??= _reader;
        // Writes the bound path next to the id in the answer, so a record delivered to the wrong
        // binding shows. A null, for a record that doesn't exist, is passed over.
        reader.BindRemote(reader.GameRequest(name), letter =>
        {
            if (letter is LuaTable record)
                _received.Add($"{name} {record["id"]}");
        });
    }

    /// <summary>
    /// Without retries and without a reset of the game, a failure is final within the few frames
    /// that the test runs.
    /// </summary>
    private static BrannockRequest Impatient(BrannockRequest request)
    {
        request.maxRetryCount = 0;
        return request.ResetGameWhenFailed(false);
    }
}
