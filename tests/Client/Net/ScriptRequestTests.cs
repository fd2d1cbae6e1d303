/*
 * Runs Lua snippets as the game's scripts would and checks what they get back from a local server.
 * The constructor gives Lua a component named this and a function tell, which appends a line to
 * the table heard; the tests run code through Run and read the lines through Heard. Most tests
 * step through frames by hand, while those that need retries or a push connection let real time
 * pass.
 */
using System.Text;
using Google.Protobuf;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Rest;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Server;

namespace Zvk.Tests.Client.Net;

/// <summary>Scripts send requests and messages to the servers of the sample game.</summary>
public sealed class ScriptRequestTests : GameTest
{
    /// <summary>
    /// Field initialisers run before any constructor, that of the base class included, so the
    /// address is ready when the manager is set up.
    /// </summary>
    private readonly LoopbackServer _server = LoopbackServer.Start();
    /// <summary>
    /// The very table that Lua knows as heard. A script has to add to it; if it assigned a new
    /// table to the name, the tests would go on reading the old one.
    /// </summary>
    private readonly LuaTable _heard;

    public ScriptRequestTests()
    {
        Make<Loom>();
        Make<ResourceManager>();
        var lua = Make<LuaManager>();
        Make<GameEvent>();
        Make<DataBindingManager>();
        Make<UIBaseProcess>();
        var holder = new SceneObject("BrannockManager");
        holder.Add<BrannockErrorHandler>();
        holder.Add<BrannockManager>().GameServerUrl = _server.Address;

        var key = _server.SignIn();
        // Must come before the script below, which already calls this:SetData.
        lua.Env!.Globals.Set("this", Make<LuaHookBehaviour>());
        // The doubled dollar sign makes {{ }} the interpolation and leaves single braces to Lua.
        // table.concat accepts only strings and numbers, so scripts pass type(x) to tell where a
        // value may be nil or a table.
        lua.DoString($$"""
            heard = {}
            function tell(...) heard[#heard + 1] = table.concat({ ... }, " ") end
            this:SetData("accountCache", { openId = "{{key.OpenId}}", accessToken = "{{key.Token}}" })
            this:SetData("worldId", 1)
            """);
        _heard = lua.Env.Globals.Get<LuaTable>("heard")!;
        GameLoop.Stepped = true;
    }

    public override void Dispose()
    {
        // The server goes last, so it is still there while the base class cleans up.
        base.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Scripts_can_ask_for_items_by_page_or_by_id()
    {
        Run("""
            local function ids(items)
              local list = {}
              for i, item in ipairs(items) do list[i] = item.id end
              tell(table.unpack(list))
            end
            this:GameRequest("zvk/item"):Page(2, 4):Get(ids)
            this:GameRequest("zvk/item"):Query("uids", "209,101"):Get(ids)
            """);
        Frames(2);

        // The two replies may arrive in either order, so the lines are sorted. Within a line the
        // order counts: the items come as asked for, 209 before 101.
        Assert.Equal(["111 113 202 204", "209 101"], Heard().Order());
    }

    [Fact]
    public void A_lua_table_can_be_the_filter_of_a_request()
    {
        Run("""this:GameRequest("zvk/item"):Filter("type", { 2, 7 }):Get(function() end)""");
        Frames(2);
        // Unescaping and removing spaces keeps the test independent of how the JSON is spaced.
        Assert.Equal("""/zvk/item?filter={"type":[2,7]}""", Uri.UnescapeDataString(_server.Requests.Single().Target).Replace(" ", ""));
    }

    [Fact]
    public void A_reply_of_an_unknown_type_reaches_the_callback_as_nil()
    {
        // Latin1 maps each byte to one character, so the binary message can pass through a string
        // unchanged.
        var answer = new RestfulResponse { Type = RestfulResponse.Types.ResponseType.Message, Message = new() { Type = "NewerThanTheGame" } };
        using var server = new RawServer(RawServer.Ok(Encoding.Latin1.GetString(answer.ToByteArray()), "content-type: application/wireformat\r\n"));
        BrannockManager.Instance!.GameServerUrl = server.Url;
        Run("""this:GameRequest("zvk/item"):Get(function(items) tell("got", type(items)) end)""");
        Frames(2);
        Assert.Equal(["got nil"], Heard());
    }

    /// <summary>
    /// A web page, JSON that breaks off, and two bodies that are no valid answer despite their
    /// content type. In each case neither callback may run: "refused" would tell the script that
    /// the server had made a decision.
    /// </summary>
    [Theory]
    [InlineData("text/html", "<html>Sign in to the café's network</html>")]
    [InlineData("application/json", "{\"result\": ")]
    [InlineData("application/wireformat", "lamp")]
    [InlineData("application/wireformat", "\u0012\u0002\u0012\u0000")]
    public void A_reply_that_no_game_server_would_send_counts_as_a_network_error(string type, string body)
    {
        using var server = new RawServer(RawServer.Ok(body, $"content-type: {type}\r\n"));
        BrannockManager.Instance!.GameServerUrl = server.Url;
        Run("""
            this:RegisterGameEventAuto("ShowMessageOK", function() tell "starts over" end)
            this:GameRequest("zvk/ShopTrade"):Post({}, function() tell "bought" end, function() tell "refused" end)
            """);
        Frames(2);
        Assert.Equal(["starts over"], Heard());
    }

    [Fact]
    public void A_failure_that_its_callback_does_not_handle_reaches_all_scripts()
    {
        // Set without a number of times, since both requests below have to fail.
        _server.Faults.Add("/zvk/item", Fault.Status, 403);
        Run("""
            this:RegisterGameEventAuto("HandleBrannockError", function(status, body) tell("for all", status, type(body)) end)
            local function fail(handled) return function(body) tell("callback", type(body)) return handled end end
            this:GameRequest("zvk/item"):Get(function() tell("never") end, fail(true))
            this:GameRequest("zvk/item"):Get(nil, fail(false))
            """);
        Frames(2);

        // Three lines, not four: the callback that returned true kept its failure from the other
        // scripts, and only the one that returned false let it through.
        Assert.Equal(["callback table", "callback table", "for all 403 table"], Heard().Order());
    }

    [Fact]
    public void More_of_the_input_is_locked_the_more_often_a_request_fails()
    {
        GameLoop.Stepped = false;
        // The first three attempts fail and the fourth gets the items, so one lock is added for
        // each attempt before the last.
        _server.Faults.Add("/zvk/item", Fault.Status, 500, times: 3);
        Run("""
            this:Bind("LockInputFlags", function(flags) tell(flags) end)
            local request = this:GameRequest("zvk/item")
            request.retryTimeBase = 100
            request:Get(function(items) tell("at last", #items) end)
            """);

        // Three growing locks, the callback's line and the final 0 make five; the other lines are
        // changes on the way back, whose values are not checked.
        Wait(() => _heard.Length >= 7);
        var (first, second, third) = ((int)LockInputFlag.NetworkLoading, (int)LockInputFlag.NetworkLoading2, (int)LockInputFlag.NetworkLoading3);
        // The flags add up: an earlier one stays set when the next joins it.
        Assert.Equal([$"{first}", $"{first + second}", $"{first + second + third}"], Heard().Take(3));
        Assert.Contains("at last 10", Heard());
        // The input may be unlocked just before the callback runs, or just after.
        Assert.Equal("0", Heard().Last(line => !line.StartsWith("at last")));
    }

    [Fact]
    public void Scripts_receive_pushed_messages_and_can_send_their_own()
    {
        GameLoop.Stepped = false;
        // On a busy machine the server may need longer for its first client than a client waits.
        GameTime.Device = new ManualTime();
        BrannockManager.Instance!.PushServerUrl = _server.PushAddress;
        const string Listen = """
            this:RegisterWebSocketLuaListener(CS.WebSocketTag.PushService, "ScLoginBegin", function(message) tell("welcome", message.playerId) end)
            """;
        Run($$"""{{Listen}} this:WebSocketSendLua(CS.WebSocketTag.PushService, "CsLogin", { device = "desk" })""");
        Wait(() => _heard.Length > 0);
        Assert.StartsWith("welcome ", Heard().Single());

        // As a window that is closed and opened again.
        Run($"this:ClearUp() {Listen}");
        // Single also shows that ClearUp left the connection open, so the new listener needs no
        // new login.
        _server.Sessions.Single().Send(new ScLoginBegin());
        Wait(() => _heard.Length > 1);
        // Had the first listener survived ClearUp, this one message would have been heard twice
        // and the table would hold three lines.
        Assert.Equal(2, _heard.Length);
    }

    private static void Run(string code) => LuaManager.Instance!.DoString(code);

    /// <summary>
    /// Lua arrays start at 1, hence the range.
    /// </summary>
    private string[] Heard() => [.. Enumerable.Range(1, _heard.Length).Select(i => _heard.Get<string>(i)!)];
}
