/*
 * Opens the stage viewer straight from the command line and walks through two stages. Look takes
 * pictures of a stage near, wide and at both edges, and compares where the camera stops. Again
 * presses a button of the bar and waits for the window to come back. The order matters: the quay
 * is shown only after Place was pressed, and the pictures with lower quality and fog build on it.
 */
namespace Zvk.Tests.Journeys;

/// <summary>Both stages, in the view for the people who make them.</summary>
public sealed class StageTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void The_view_of_stages_shows_both_near_and_from_edge_to_edge()
    {
        using var visit = new Visit(_data, "640x360", more: ["--window", "Stages"]);
        visit.Do("wait Stages/Bar/Way");
        Look(visit, "breakwater", "-16.0 16.0");
        Assert.Equal("0 -9, 6 -6", visit.Ask("""CS.UIWindowManager.Instance:FindWindow("Stages"):Get(CS.LuaInjector).Sandbox.FindWay()"""));
        Again(visit, "Place");
        Look(visit, "quay", "-5.0 5.0");
        Again(visit, "Quality");
        visit.Picture("stage-quay-lighter");
        Again(visit, "Fog");
        visit.Picture("stage-quay-fog");
        // Only editors need these libraries and objects.
        Assert.False(visit.HasLoaded("cimgui") || visit.HasLoaded("ImGui.NET"));
        // In Lua, joining nil to a text is an error, so tostring turns it into a word. "nil nil"
        // means that neither object exists.
        Assert.Equal("nil nil", visit.Ask("""tostring(CS.World.Find("HelpLines")) .. " " .. tostring(CS.World.Find("HelpBox"))"""));
        visit.Leave();
    }

    private static void Look(Visit visit, string name, string edges)
    {
        visit.Do("step 60");
        visit.Picture($"stage-{name}");
        visit.Do("click Stages/Bar/Open");
        // Open starts a movement of the view, and the pictures catch it after 5, 10 and 15 frames.
        foreach (var moment in (string[])["near", "wider", "whole"])
        {
            visit.Do("step 5");
            visit.Picture($"stage-{name}-{moment}");
        }
        var seen = new List<string>();
        // Left comes first, as in the expected text: "-5.0 5.0" means -5 at the left edge and 5 at
        // the right.
        foreach (var edge in (string[])["Left", "Right"])
        {
            visit.Do($"""
                step 30
                click Stages/Bar/{edge}
                step 90
                """);
            visit.Picture($"stage-{name}-{edge.ToLowerInvariant()}");
            // Read after 90 frames, when the camera should have arrived. Rounding to one digit
            // hides a small rest of the way: 15.98 counts as 16.0.
            seen.Add(visit.Ask("""string.format("%.1f", CS.Camera.Main.Transform.Position.X)"""));
        }
        Assert.Equal(edges, string.Join(' ', seen));
    }

    /// <summary>Clicks a button that opens the window again, with another scene.</summary>
    private static void Again(Visit visit, string button) => visit.Do($"""
        click Stages/Bar/{button}
        step 20
        wait Stages/Bar/{button}
        step 60
        """);
}
