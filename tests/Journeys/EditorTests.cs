/*
 * Drives the developers' scenes through Visit, with mouse positions that only fit the 1280x720
 * window. The furniture and stage editors work on a source folder, and are judged by the file they
 * write there and by what they show afterwards. The animation view and the fight code screen save
 * nothing here, so Lua expressions ask for their state. Each visit is left before the next one
 * opens.
 */
namespace Zvk.Tests.Journeys;

/// <summary>The editors and views for developers.</summary>
public sealed class EditorTests : IDisposable
{
    /// <summary>
    /// The whole file is compared after saving, so the comments, the blank line and the untouched
    /// keys are here to show that they survive.
    /// </summary>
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

    /// <summary>
    /// Differs from Crate in two places: the second occupied cell is 0 1 instead of 1 0, and
    /// placeAreaData is new.
    /// </summary>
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

    /// <summary>
    /// xUnit makes a new instance for each test, so no test sees the files of another.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void The_furniture_editor_writes_the_clicked_cells_into_the_template_and_changes_nothing_else()
    {
        var file = Path.Combine(Directory.CreateDirectory(Path.Combine(_folder, "game/Furniture")).FullName, "crate.template");
        File.WriteAllText(file, Crate);
        using var visit = new Visit(Path.Combine(_folder, "data"), "1280x720", more: ["--scene", "FurnitureEdit", "--source", Path.Combine(_folder, "game")]);
        // Going by the expected file, 745 448 hits cell 1 0 and 745 501 hits cell 0 1. After
        // ButtonOverlap a click marks a free cell and clears a marked one; after ButtonPlace it
        // marks 1 0 in the other list. The click before either button must leave no trace in the
        // file.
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
        // The crate is the only template in the folder, so it is the one asked about after Next.
        // Its first place cell is 1 0, hence X is 1.
        Assert.Equal("1", visit.Ask("""math.floor(CS.World.Find("FurnitureEdit"):Get(CS.IsometricRoot).boxList[0].placeAreaData[0].X)"""));
        visit.Leave();
    }

    [Fact]
    public void A_door_and_a_crate_placed_in_the_stage_editor_are_there_the_next_time()
    {
        var game = Directory.CreateDirectory(Path.Combine(_folder, "game")).FullName;
        // The test creates only the game folder, so loading this file further down works only if
        // the editor has written it.
        var file = Path.Combine(game, "Data/StageFile/Quay_5_XML.xml");
        // The block ends the first visit before the file is read and the same scene is opened
        // again.
        using (var visit = Open("Quay_5"))
        {
            // Clicks the buttons that add a door and a crate, drags the crate aside, and clicks the button that saves.
            visit.Do("""
                step 30
                script CS.World.Find("Quay_5"):Get(CS.EditStage).stageRect = CS.Vector4(-14, 14, -13, -3)
                mouse 64 97 click
                mouse 205 97 click
                step 30
                mouse 640 600 down
                mouse 400 610
                mouse 400 610 up
                """);
            visit.Picture("stage-editor");
            visit.Do("""
                mouse 240 30 click
                step 2
                """);
            visit.Picture("stage-editor-saved");
            Assert.True(visit.HasLoaded("cimgui"));
            visit.Leave();
        }
        var stage = System.Xml.Linq.XDocument.Load(file).Root!.Element("Stage")!;
        Assert.Equal(["StageDoor", "StageStatic"], stage.Elements().Select(static part => part.Name.LocalName));
        Assert.Contains("/Quay_Crate.", File.ReadAllText(file), StringComparison.Ordinal);
        // At the far edge: nearer to the camera, the game would show a huge door.
        Assert.Equal("-300", stage.Element("StageDoor")!.Descendants("Position").Single().Attribute("Z")!.Value);

        using var again = Open("Quay_5");
        again.Do("step 30");
        // One child under each root: neither part was lost, and neither was added twice.
        Assert.Equal("1 1", again.Ask("""CS.World.Find("Root_Door").Children.Count .. " " .. CS.World.Find("Root_Static").Children.Count"""));
        // The drag went from 640, the middle of the window, to 400, so the crate has to come back
        // left of zero. The invariant culture is needed because Lua writes a decimal point.
        Assert.True(double.Parse(again.Ask("""CS.World.Find("Root_Static").Children[0].Transform.Position.X"""), System.Globalization.CultureInfo.InvariantCulture) < -1);
        again.Leave();

        Visit Open(string scene) => new(Path.Combine(_folder, "data"), "1280x720", more: ["--scene", scene, "--source", game]);
    }

    /// <summary>Opens each view as its author first sees it.</summary>
    [Fact]
    public void Views_for_developers_show_animations_stages_cartoons_and_windows()
    {
        using (var visit = Open("ActorView"))
        {
            visit.Do("""
                step 30
                mouse 1040 644 click
                type Animation/Role/mira/mira_stand
                mouse 600 400 click
                step 30
                mouse 270 80 click
                mouse 400 195 click
                """);
            visit.Picture("view-actor");
            // The object is looked up by the last part of the typed path, so this also fails if
            // the animation never appeared.
            Assert.Equal("1", visit.Ask("""math.floor(CS.World.Find("mira_stand"):Get(CS.SpriteRenderer).Material:GetFloat("_PaletteIndex"))"""));
            visit.Leave();
        }
        foreach (var scene in (string[])["Quay", "CartoonView", "UIEdit", "SceneCity"])
        {
            // Declared inside the loop, so each visit is disposed before the next scene opens on
            // the same data folder.
            using var visit = Open(scene);
            visit.Do("step 160");
            visit.Picture($"view-{scene.ToLowerInvariant()}");
            visit.Leave();
        }

        Visit Open(string scene) => new(Path.Combine(_folder, "data"), "1280x720", more: ["--scene", scene, "--source", _folder]);
    }

    [Fact]
    public void Commands_of_a_fight_code_are_dragged_into_their_order()
    {
        using var visit = new Visit(Path.Combine(_folder, "data"), "1280x720", more: ["--scene", "FightCode"]);
        visit.Do("wait FCodeMain/Card/Blocks/Jump");
        // Slots in the row are 224 apart, from -336. With no commands End stands in the first
        // slot; Walk has the same X before it is dragged. With two commands in the row, End moves
        // on to 112.
        Assert.Equal("-336 -336", Places(visit, "Blocks/Walk", "End"));
        visit.Do("""
            step 30
            mouse 416 273 down
            mouse 440 400
            mouse 500 440
            """);
        visit.Picture("fight-code-dragged");
        // The button is still held from the commands before, so that the picture could show the
        // drag. It has to be released before the second drag begins.
        visit.Do("""
            mouse 500 440 up
            mouse 565 273 down
            mouse 400 400
            mouse 300 440
            mouse 300 440 up
            step 5
            """);
        visit.Picture("fight-code");
        // The second command was dragged in front of the first.
        Assert.Equal("-112 -336 112", Places(visit, "Blocks/Walk", "Blocks/Strike", "End"));
        visit.Leave();

        // Joins the X of each thing, rounded down, in the order asked for. Y isn't looked at, so
        // only the order along the row counts.
        static string Places(Visit visit, params string[] things) => string.Join(' ', things.Select(thing =>
            visit.Ask($"""math.floor(CS.UIWindowManager.Instance:FindWindow("FCodeMain").Owner:Child("Card/{thing}").Transform.LocalPosition.X)""")));
    }
}
