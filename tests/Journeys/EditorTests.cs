namespace Zvk.Tests.Journeys;

/// <summary>Whoever draws a new piece of furniture marks its cells by clicking.</summary>
public sealed class EditorTests : IDisposable
{
    private const string Crate = """
        # A crate that carries a lamp.
        crate
          [IsometricBox]
            term: Desk
            occupationAreaData:
              - 0 0
              - 1 0
            m_bound: 2 1 1

          # Its lid.
          Picture
            at: 1 2 3

        """;

    private const string Marked = """
        # A crate that carries a lamp.
        crate
          [IsometricBox]
            term: Desk
            occupationAreaData:
              - 0 0
              - 0 1
            m_bound: 2 1 1
            placeAreaData:
              - 1 0

          # Its lid.
          Picture
            at: 1 2 3

        """;

    private readonly string _folder = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Clicked_cells_come_into_the_template_and_nothing_else_changes()
    {
        var file = Path.Combine(Directory.CreateDirectory(Path.Combine(_folder, "game/Furniture")).FullName, "crate.template");
        File.WriteAllText(file, Crate);
        using var visit = new Visit(Path.Combine(_folder, "data"), "1280x720", more: ["--scene", "FurnitureEdit", "--source", Path.Combine(_folder, "game")]);
        visit.Do("""
            wait Canvas/ButtonNext
            click Canvas/ButtonNext
            mouse 745 448 click
            click Canvas/ButtonOverlap
            mouse 745 501 click
            mouse 745 448 click
            click Canvas/ButtonPlace
            mouse 745 448 click
            """);
        visit.Picture("editor");
        visit.Do("click Canvas/ButtonSave");
        Assert.Equal(Marked, File.ReadAllText(file));

        visit.Do("click Canvas/ButtonNext");
        Assert.Equal("1", visit.Ask("""math.floor(CS.World.Find("FurnitureEdit"):Get(CS.IsometricRoot).boxList[0].placeAreaData[0].X)"""));
        visit.Leave();
    }
}
