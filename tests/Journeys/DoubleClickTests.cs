using System.Collections.Concurrent;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Players who click again before they see what the first click did.</summary>
public sealed class DoubleClickTests : IDisposable
{
    /// <summary>Frames from one click to the next, 33 to 300 ms.</summary>
    private static readonly int[] _pauses = [2, 5, 11, 18];

    /// <summary>How often Escape may be needed to get back to the town, even out of a whole cartoon.</summary>
    private const int LongestWayBack = 60;

    /// <summary>
    /// Functions for the test. Next() finds a button that wasn't pressed yet, and where it is. In lists only the first two rows count, and
    /// buttons that leave a window come last. After the first fight it forgets the buttons that lead to it, and so finds the fight with the
    /// pad. Heard() returns what has happened since its last call.
    /// </summary>
    private const string Functions = """
        local root = CS.UIBaseProcess.Instance.Owner
        local late = { Map = 1, Fight = 1, ByItself = 1, No = 1, Enter = 2, Leave = 2, Close = 2, Back = 2 }
        local known, heard, isBack = {}, {}, false

        local function Path(place)
          if place.Name == "Message" then return "Message '" .. place:Child("Card/Text"):Get(CS.Label).text .. "'" end
          if place.Parent == root or place:Get(CS.UILuaWindow) then return place.Name end
          if place.Parent.Name == "Lying" or place.Parent.Name == "Chosen" then return "FightRound/" .. place.Name end
          local isSecond = false
          for i = 0, place.SiblingIndex - 1 do
            local other = place.Parent.Children[i]
            isSecond = isSecond or other.Active and other.Name == place.Name
          end
          return Path(place.Parent) .. "/" .. place.Name .. (isSecond and "#2" or "")
        end

        local function Words(place)
          local words = ""
          for _, label in pairs(place:GetAllBelow(CS.Label)) do words = words .. label.text:gsub("[%d ]", "") end
          return words
        end

        function Top()
          local top = CS.UIWindowManager.Instance:WindowStackOnTop()
          return top and top.Name
        end

        local function IsButton(place)
          if place.Name == "Yes" and (Top() == "City" or Top() == "Settings") then return false end
          local listener = place:Get(CS.EventListener)
          return listener and listener.onClick or place:Get(CS.Button) or place:Get(CS.PopupList) or place:Get(CS.Toggle)
        end

        function Next()
          local eye, found, at, rank = CS.EventCamera.current, nil, nil, 9
          for _, area in pairs(root:GetAllBelow(CS.BoxCollider2D)) do
            local place, path = area.Owner, Path(area.Owner)
            local own = late[place.Name] or place:Get(CS.Toggle) and 1 or 0
            if own < rank and not known[path] and IsButton(place) then
              local point = eye.camera:WorldToScreen(place.Transform:ToWorld(CS.Vector3(area.offset.X, area.offset.Y, 0)))
              if point.X > 0 and point.Y > 0 and eye:Find(CS.Vector2(point.X, point.Y)) == place and CS.UIWindowManager.Instance:Listens(place) then
                found, at, rank = path, point.X .. ", " .. point.Y, own
              end
            end
          end
          if found then known[found] = true end
          if found and not isBack and found:find "Leave the lamps.*/Yes" then
            isBack = true
            for path in pairs(known) do
              if path:find "Pause" or path:find "Leave" or path:find "Ways/Map" or path:find "Quay/1" then known[path] = nil end
            end
          end
          return found and found .. "\t" .. at or ""
        end

        function Heard()
          local all = table.concat(heard, "\t")
          heard = {}
          return all
        end

        local function Hear(event)
          return CS.GameEvent.Instance:Register(event, function(it)
            local name = it[0].Name
            if name ~= "Hint" and name ~= "Waiting" then heard[#heard + 1] = name .. " opens or closes" end
          end)
        end
        Ears = { Hear "UI/WindowInited", Hear "UI/WindowUninited" }
        CS.EventCamera.pressed = function(place, down)
          if down then heard[#heard + 1] = "press on " .. Path(place) .. " " .. Words(place) end
        end
        """;

    private static readonly string[] _all =
    [
        "Login", "City", "Letters", "News", "LineUp", "Bag", "Friends", "Shop", "Room", "Chat", "Settings", "BrowserToolbar", "Map", "Stage",
        "FightRound", "FightMain", "FightPause", "Cartoon",
    ];

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    /// <summary>
    /// Presses every button, through all windows and in a fight. Nothing may be bought, asked for, opened or closed twice, or undone by the
    /// second click.
    /// </summary>
    [Fact]
    public void A_double_click_on_any_button_does_one_thing()
    {
        using var server = LoopbackServer.Start();
        var asked = new ConcurrentQueue<string>();
        server.Logged += line =>
        {
            if (!line.Contains(" GET "))
                asked.Enqueue(line);
        };
        // Nobody looks at the pictures: a small window is faster.
        using var visit = new Visit(_data, "64x36", server.Address);
        visit.Do("wait Login/Card/Enter\ntype keeper\nkey Tab\ntype lantern\nstep 60");
        visit.Run(Functions);
        var (met, wrong) = (new HashSet<string>(), new List<string>());
        while (FindButton(visit) is [var button, var place])
        {
            var pause = _pauses[met.Count % _pauses.Length];
            met.Add(button);
            asked.Clear();
            var click = $"script for _, phase in ipairs {{ 'Began', 'Ended' }} do CS.InputFeed.Touch(0, CS.TouchPhase[phase], CS.Vector2({place})) end";
            visit.Do($"script Heard()\n{click}\nstep {pause}\n{click}\nstep 25");
            var heard = visit.Ask("Heard()").Split('\t').ToLookup(static entry => entry.StartsWith("press"));
            string[] done = [.. heard[true].Distinct(), .. heard[false], .. asked];
            if (heard[true].Distinct().Count() > 1 || done.Distinct().Count() < done.Length)
                wrong.Add($"{button}, {pause} frames apart: {string.Join("; ", done)}");
            // Until the cards are dealt.
            if (button == "Stage/Card/Cards")
                visit.Do("wait FightRound\nskip 300");
        }
        Assert.Equal("City", visit.Ask("Top()"));
        visit.Leave();
        Assert.True(wrong.Count == 0, string.Join('\n', wrong));
        Assert.Empty(_all.Except(met.Select(static button => button.Split('/')[0])));
        // These two can only be found if a drop-down stays open, and a chosen card stays chosen.
        Assert.Contains("Settings/Card/Frames/Choice/List/30", met);
        Assert.Contains("FightRound/Right/Tray/Strike", met);
    }

    /// <summary>
    /// Finds a button that wasn't pressed yet, and its place: in the open window or behind it. Null when all have been pressed.
    /// </summary>
    private static string[]? FindButton(Visit visit)
    {
        for (var (steps, rests) = (0, 0); steps < LongestWayBack && rests < 2; steps++)
        {
            if (visit.Ask("Next()").Split('\t') is { Length: 2 } found)
                return found;
            // The town may still be loading.
            var isTown = visit.Ask("Top()") == "City";
            rests += isTown ? 1 : 0;
            visit.Do(isTown ? "step 60" : "key Escape\nstep 25");
        }
        return null;
    }
}
