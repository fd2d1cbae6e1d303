using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Reads a long chat as players do.</summary>
public sealed class ChatTests : IDisposable
{
    /// <summary>A function that adds chat lines with the given numbers. They are of uneven length, and begin with their number.</summary>
    private const string Talk = """
        function Talk(from, to)
          local chat = require "Town/chat"
          for i = from, to do
            chat.Hear {
              channel = 1, senderId = i % 3 == 0 and "pim" or "oda", sender = "townsfolk_pim_name", localStr = "",
              content = i .. (" and so on"):rep(i * 7 % 23),
            }
          end
        end
        """;

    /// <summary>
    /// A function that returns the first and the last visible number, and what is wrong with the lines between: a gap, a line twice.
    /// </summary>
    private const string Look = """
        function Look()
          local talk = CS.UIWindowManager.Instance:FindWindow("Chat").Owner:Child("Card/Talk")
          local panel, seen = talk:Get(CS.Panel), {}
          for _, line in pairs(talk:Child("Items").Children) do
            if line.Active and panel:IsVisible(line:Get(CS.Widget)) then
              local words = line:Child("Theirs/Text"):Get(CS.Label).text
              table.insert(seen, { number = tonumber(words:match("^%d+")), y = line.Transform.LocalPosition.Y, height = line:Get(CS.Widget).height })
            end
          end
          table.sort(seen, function(a, b) return a.y > b.y end)
          local high, wrong = panel.clipOffset.Y + panel.clipSize.Y / 2 - 12, ""
          if seen[1].y < high - 12 then
            wrong = " gap above"
          end
          if seen[#seen].y - seen[#seen].height > high - panel.clipSize.Y + 36 then
            wrong = wrong .. " gap below"
          end
          for i = 2, #seen do
            local before, line = seen[i - 1], seen[i]
            if line.number ~= before.number + 1 or math.abs(before.y - before.height - 8 - line.y) > 1 then
              wrong = wrong .. " after " .. before.number
            end
          end
          return seen[1].number .. "-" .. seen[#seen].number .. wrong
        end
        """;

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void A_chat_of_five_thousand_lines_scrolls_without_gaps_or_repeated_lines()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do(TownTests.SignIn);
        visit.Run($"{Talk} {Look} Talk(1, 5000)");
        visit.Do("click City/Talk/Chat\nwait Chat/Card/Close\nstep 15");
        Assert.EndsWith("-5000", visit.Ask("Look()"));

        // The list is thrown back several times, and looked at while it moves.
        for (var round = 0; round < 4; round++)
        {
            foreach (var (phase, y) in new[] { ("Began", 500), ("Moved", 400), ("Moved", 250), ("Ended", 250) })
                visit.Do($"script CS.InputFeed.Touch(0, CS.TouchPhase.{phase}, CS.Vector2(400, {y}))\nstep");
            for (var look = 0; look < 3; look++)
            {
                visit.Do("step 4");
                Assert.Matches(@"^\d+-\d+$", visit.Ask("Look()"));
            }
        }
        visit.Do("script CS.InputFeed.MoveMouse(CS.Vector2(400, 400)) CS.InputFeed.Scroll(CS.Vector2(0, 20))\nstep 40\nstep 60\nstep 60");
        var read = visit.Ask("Look()");
        Assert.Matches(@"^4[89]\d\d-4[89]\d\d$", read);

        // New lines come, and the oldest are dropped: what is being read stays where it is.
        visit.Do("script Talk(5001, 5012)\nstep 5");
        Assert.Equal(read, visit.Ask("Look()"));
        visit.Picture("chat-read");
        visit.Do("click Chat/Card/ToTheEnd/Button\nstep 15");
        Assert.EndsWith("-5012", visit.Ask("Look()"));

        // At the end of the list new lines can be seen as they come.
        visit.Do("script Talk(5013, 5030)\nstep 60");
        Assert.EndsWith("-5030", visit.Ask("Look()"));
        visit.Picture("chat-end");
        visit.Leave();
    }

    [Fact]
    public void A_line_that_has_to_be_sent_again_still_comes_before_the_next_one()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(TownTests.SignIn);
        server.Faults.Add("zvk/chat", Fault.Refuse, times: 1);
        visit.Do("script local chat = require 'Town/chat' chat.Say('1', chat.town) chat.Say('2', chat.town)");
        visit.Await(() => Said().Length >= 3);
        Assert.Equal(["1", "1", "2"], Said());

        // A line that never arrives doesn't send the player back to the harbour. It is in the field again, and can be sent.
        server.Faults.Add("zvk/chat", Fault.Refuse);
        visit.Do("click City/Talk/Chat\nwait Chat/Card/Close\nclick Chat/Card/Write/Own\ntype 3\nkey Enter\nrun 4");
        var sent = Said().Length;
        server.Faults.Clear();
        Assert.Equal("nil", visit.Ask("tostring(CS.UIWindowManager.Instance:FindWindow('Message'))"));
        visit.Do("key Enter\nrun 2");
        Assert.Equal(["3"], Said().Skip(sent));

        string[] Said() => [.. server.Requests.Where(static request => request.Route == "chat").Select(static request => ((ApiChat)request.Read(ApiChat.Descriptor)).Content)];
    }

    [Fact]
    public void What_comes_during_a_fight_is_there_afterwards()
    {
        using var server = LoopbackServer.Start();
        using var visit = new Visit(_data, server: server.Address);
        visit.Do(TownTests.SignIn);
        visit.Do("script require 'Town/stages'.Go(1, false)\nwait FightRound/Hand");
        Whisper("hanne");
        var asked = server.Requests.Count;
        server.Sessions[0].Send(new ScMails());
        visit.Await(() => server.Requests.Skip(asked).Any(static request => request.Route == "mail"));
        visit.Do("script CS.FightBase.Instance:LeaveGameLua 'SceneCity'\nwait City/Talk/Chat\nclick City/Talk/Chat\nwait Chat/Card/Close");
        visit.Do("click Chat/Card/Tabs/Whispers\nclick Chat/Card/Write/Own\ntype Soon");
        // The whisper is for the one whom it answers, whoever else whispers meanwhile.
        Whisper("pim");
        Assert.Equal("hanne", Answered("key Enter"));
        // What was begun in another tab is for the newest one.
        visit.Do("click Chat/Card/Tabs/Town\nclick Chat/Card/Write/Own\ntype Well");
        Whisper("oda");
        Assert.Equal("oda", Answered("click Chat/Card/Tabs/Whispers\nkey Enter"));

        string Answered(string commands)
        {
            var before = server.Requests.Count;
            visit.Do(commands);
            visit.Await(() => Said().Any());
            return ((ApiChat)Said().Last().Read(ApiChat.Descriptor)).TargetId;

            IEnumerable<HttpRequest> Said() => server.Requests.Skip(before).Where(static request => request.Route == "chat");
        }

        void Whisper(string who)
        {
            var before = Whispers();
            server.Sessions[0].Send(new WorldMessage { Channel = (uint)EChatChannel.Private, SenderId = who, Sender = who, Content = "Psst" });
            visit.Await(() => Whispers() != before);
        }

        string Whispers() => visit.Ask("#require('Town/chat').whispers.lines");
    }
}
