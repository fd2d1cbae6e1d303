using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>The keeper furnishes the room in the tower, and finds it so the next day.</summary>
public sealed class RoomTests : IDisposable
{
    private const string Arrange = """
        wait City/Ways/Room
        click City/Ways/Room
        wait Room/Right/Save
        step 20
        click Room/Right/Save
        step 30
        """;

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;
    private readonly LoopbackServer _server = LoopbackServer.Start();

    public void Dispose()
    {
        _server.Dispose();
        Directory.Delete(_data, recursive: true);
    }

    [Fact]
    public void A_table_is_moved_turned_and_refused_and_stands_there_the_next_day()
    {
        using (var first = new Visit(_data, "1280x720", _server.Address))
        {
            first.Do(TownTests.SignIn);
            first.Do(Arrange);
            Assert.Equal("4 3 false", Table(first));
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
            first.Do("""
                mouse 889 402 up
                step 5
                """);
            first.Picture("room-refused");
            Assert.StartsWith("Something is standing there", first.Read("Hint", "Paper/Text"));
            first.Do("""
                step 30
                click Room/Hand/Done
                click Room/Right/Save
                step 60
                """);
            Assert.Equal("2 4 true", Table(first));
            first.Leave();
        }
        using var second = new Visit(_data, "1280x720", _server.Address);
        second.Do(Arrange);
        Assert.Equal("2 4 true", Table(second));
        second.Picture("room-next-day");
        second.Leave();
    }

    /// <summary>Where the server has it, and whether it is mirrored.</summary>
    private static string Table(Visit visit) => visit.Ask("""
        (function() for _, piece in ipairs(CS.DataBindingManager.Instance:GetData("zvk/dorm").dormInfo.floorDetail[1].floorArrangement.furnitures) do if piece.furnitureId == 209 then return ("%d %d %s"):format(piece.position.x, piece.position.y, piece.flip) end end end)()
        """.Trim());
}
