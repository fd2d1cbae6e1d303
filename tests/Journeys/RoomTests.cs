/*
 * Arranges furniture with mouse and keys and checks that the saved room survives restarts, failing
 * saves and slow answers. Most steps run through Arrange, which opens the room and starts
 * arranging, and Find, which reads a piece from the game's data as "x y mirrored". Each test has
 * its own server. Faults are set on it only after the steps that need it to work, so their place
 * in a test matters. The mouse positions fit a window of 1280x720.
 */
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Furnishes the player's room, and looks at it again after the next start.</summary>
public sealed class RoomTests : IDisposable
{
    private const int Chest = 204, Table = 209;

    /// <summary>
    /// The same button starts arranging and saves. This text ends after the first click, so the
    /// next click on Save stores the room.
    /// </summary>
    private const string Arrange = """
        wait City/Ways/Room
        click City/Ways/Room
        wait Room/Right/Save
        step 20
        click Room/Right/Save
        step 30
        """;

    /// <summary>
    /// The route of the request that stores a room. The tests use it to make that request fail and
    /// to find it among those the server received.
    /// </summary>
    private const string Save = "dorm-arrangement";

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;
    /// <summary>
    /// Both visits of a test talk to this one server, so what the first one saves is there for the
    /// second.
    /// </summary>
    private readonly LoopbackServer _server = LoopbackServer.Start();

    public void Dispose()
    {
        _server.Dispose();
        Directory.Delete(_data, recursive: true);
    }

    [Fact]
    public void Furniture_that_was_moved_turned_or_put_away_is_still_so_at_the_next_start()
    {
        using (var first = new Visit(_data, "1280x720", _server.Address))
        {
            first.Do(TownTests.SignIn);
            first.Do(Arrange);
            // The table before anything is touched: x 4, y 3, not mirrored. The later checks
            // compare with this place.
            Assert.Equal("4 3 false", Find(first, Table));
            // The first click hits the narrow stove in its middle. Later a slot is clicked twice, though it holds a single piece.
            first.Do("""
                mouse 895 380 click
                click Room/Hand/Done
                mouse 774 344 click
                click Room/Hand/PutAway
                click Room/Below/Tray/Slots/Slot
                click Room/Below/Tray/Slots/Slot
                click Room/Hand/PutAway
                mouse 143 656 down
                mouse 300 600
                mouse 639 469
                step 10
                mouse 639 469 up
                """);
            first.Picture("room-tray");
            // Picks up the table and holds it at its new place for the picture. The button is
            // released only at the start of the next block.
            first.Do("""
                mouse 697 421 down
                mouse 640 410
                mouse 582 402
                step 10
                """);
            first.Picture("room-moved");
            first.Do("""
                mouse 582 402 up
                click Room/Hand/Turn
                mouse 582 402 down
                mouse 889 402
                step 10
                """);
            first.Picture("room-taken");
            // Lets go of the table where another piece stands. The hint below shows that the place
            // was refused.
            first.Do("""
                mouse 889 402 up
                step 5
                """);
            first.Picture("room-refused");
            Assert.StartsWith("Something is standing there", first.Read("Hint", "Paper/Text"));
            // With the keyboard: selects the bed, then the table, and moves the table to the lower right.
            first.Do("""
                step 30
                click Room/Hand/Done
                key Tab
                step 5
                key Tab
                step 5
                key Enter
                key Right
                step 10
                """);
            first.Picture("room-keys");
            first.Do("""
                key Enter
                click Room/Right/Save
                step 60
                """);
            // Differs from "4 3 false" in all three parts: the table was moved, and turned once.
            // Reading it after Save shows what was stored, not what was only dragged.
            Assert.Equal("3 4 true", Find(first, Table));
            Assert.Equal("5 5 false", Find(first, Chest));
            // Drags the table back, and then closes the window of the program.
            first.Do("""
                click Room/Right/Save
                step 30
                mouse 582 402 down
                mouse 560 390
                mouse 544 383
                step 10
                mouse 544 383 up
                script CS.Application.MayClose()
                step 60
                """);
            first.Leave();
        }
        // Starts with the folder and the server of the first visit, and needs no signing in.
        using var second = new Visit(_data, "1280x720", _server.Address);
        second.Do(Arrange);
        // The last click on Save stored "3 4 true". Only the save made on closing can have brought
        // x to 2, so this proves that closing keeps unsaved changes.
        Assert.Equal("2 4 true", Find(second, Table));
        second.Picture("room-next-day");
        second.Leave();
    }

    [Fact]
    public void A_room_that_could_not_be_saved_waits_until_the_server_is_back()
    {
        using var visit = new Visit(_data, "1280x720", _server.Address);
        visit.Do($"{TownTests.SignIn}\n{Arrange}\nmouse 697 421 click\nclick Room/Hand/Turn");
        _server.Faults.Add(Save, Fault.Refuse);
        // Tries twice, because a failed save must leave the button ready for another try.
        for (var i = 0; i < 2; i++)
        {
            visit.Do("click Room/Right/Save\nstep 5");
            Assert.StartsWith("That didn’t work", visit.Read("Hint", "Paper/Text"));
        }
        // Saving works again from here on. Only then is the delay added, or Clear would remove it
        // as well.
        _server.Faults.Clear();
        // Players can open the room again before the server has sent it. It must not be the old one.
        _server.Faults.Add("zvk/dorm", Fault.Delay, 3000);
        visit.Do("click Room/Right/Save\nrun 1");
        // Only the turn matters here, so the position is left out.
        Assert.EndsWith("true", Find(visit, Table));
    }

    [Theory]
    [InlineData(Fault.Status)]
    [InlineData(Fault.Refuse)]
    public void The_game_stays_open_if_the_room_cannot_be_saved_when_it_closes(Fault fault)
    {
        using var visit = new Visit(_data, "1280x720", _server.Address);
        visit.Do($"{TownTests.SignIn}\n{Arrange}\nmouse 697 421 click\nclick Room/Hand/Turn");
        // Set after the room was opened and changed, so that the save on closing is the one that
        // fails.
        _server.Faults.Add(Save, fault, 500);
        visit.Do("script CS.Application.MayClose()\nstep 60");
        Assert.Equal("false", visit.Ask("CS.Application.IsQuitting"));
        // Without this the test would also pass if the game stayed open without having tried to
        // save.
        Assert.Contains(_server.Requests, static request => request.Route == Save);
    }

    [Fact]
    public void The_room_can_be_arranged_only_when_its_furniture_has_arrived()
    {
        using var visit = new Visit(_data, server: _server.Address);
        visit.Do(TownTests.SignIn);
        // Comes after signing in, so that it slows down only the request made below.
        _server.Faults.Add("zvk/dorm", Fault.Delay, 3000);
        // Removes the furniture already loaded, so that opening the window has to ask the server
        // again.
        visit.Do("""
            script CS.DataBindingManager.Instance:SetData("zvk/dorm", nil) CS.UIWindowManager.Instance:AcquireWindow("Room")
            run 0.5
            """);
        Assert.Equal("false", visit.Ask("""CS.UIWindowManager.Instance:FindWindow("Room").Owner:Child("Right/Save"):Get(CS.ImageButton).isEnabled"""));
        visit.Do("step 30\nclick Room/Right/Save\nstep 30\nclick Room/Right/Save\nstep 30");
        // Saved without a change, the table must still be at its first place. A save made before
        // the furniture came could not give this result.
        Assert.Equal("4 3 false", Find(visit, Table));
        visit.Leave();
    }

    /// <summary>Where a piece stands in the saved room, and whether it is mirrored.</summary>
    private static string Find(Visit visit, int piece) => visit.Ask($"""
        (function()
          for _, kept in ipairs(CS.DataBindingManager.Instance:GetData("zvk/dorm").dormInfo.floorDetail[1].floorArrangement.furnitures) do
            if kept.furnitureId == {piece} then
              return ("%d %d %s"):format(kept.position.x, kept.position.y, kept.flip)
            end
          end
        end)()
        """);
}
