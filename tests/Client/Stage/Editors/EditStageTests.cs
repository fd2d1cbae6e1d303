/*
 * Opens stages in the stage editor, exports them and reads the files back. Edit loads a stage by
 * name and returns its editor, and FileOf gives the path where the export is expected. Some tests
 * write a file there first, so the folder is made in the constructor. The tests cover exact round
 * trips, the values of a new stage, refusals that must leave a file untouched, and the question
 * whether the window may close.
 */
using System.Numerics;
using System.Text;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>The editor of stages saves what it shows, and changes nothing else in the file.</summary>
public sealed class EditStageTests : EditorTest
{
    public EditStageTests()
    {
        // Authors name the folder from where they are.
        Folders.Source = Path.GetRelativePath(Environment.CurrentDirectory, Folders.Source!);
        Directory.CreateDirectory(Path.GetDirectoryName(FileOf(""))!);
    }

    public override void Dispose()
    {
        base.Dispose();
        // The colour of shadows outlasts every stage.
        LoaderStage.g_StageInfo.mShadowColor = GameDefine.SHADOW_COLOR;
    }

    /// <summary>
    /// Pairs each shipped stage file with three turns of its scene, so a new stage file is tested
    /// without a change here.
    /// </summary>
    public static TheoryData<string, int> Stages => new(
        from file in Directory.GetFiles(Path.Combine(Folders.BuiltIn, "Patch/assetbundle/data/stagefile"))
        from turn in new[] { 0, 90, 215 }
        select (Path.GetFileName(file), turn));

    [Theory]
    [MemberData(nameof(Stages))]
    public void A_stage_saved_without_a_change_keeps_its_file_even_if_its_scene_is_turned(string file, int turn)
    {
        var resources = ResourceManager.Instance!;
        var shipped = Encoding.UTF8.GetString(resources.GetResource<TextAsset>($"assetbundle/data/stagefile/{file}")!.Bytes);
        var stage = new StageFile(PlaceElement.Parse(Encoding.UTF8.GetBytes(shipped)));
        // The turn is put into the text of the scene and the result is cached under a name of its
        // own, so the shipped scene stays as it is. The stage is pointed at that name below.
        var scene = resources.GetText(SceneFile.Folder + stage.Scene + StageFile.Suffix)!.Replace("Rotate=\"0\"", $"Rotate=\"{turn}\"");
        resources.CacheResource("assetbundle/data/scenefile/turned_xml", null, new TextAsset("turned", Encoding.UTF8.GetBytes(scene)));
        // Only the name of the scene differs from the shipped text. The export must reproduce this
        // text exactly, so positions have to be converted back from the turned scene without loss.
        var before = shipped.Replace($"Scene=\"{stage.Scene}\"", "Scene=\"Turned\"");
        File.WriteAllText(FileOf(stage.Name), before);

        var editor = Edit(stage.Name);
        // Makes sure that the turn has reached the scene. Without it the comparison below would
        // say nothing about turned scenes.
        Assert.Equal(turn, LoaderStage.g_RootScene!.Transform.Euler.Y, 0.01f);
        Assert.Equal(FileOf(stage.Name), editor.ExportXML());
        Assert.Equal(before, File.ReadAllText(FileOf(stage.Name)));
    }

    [Fact]
    public void A_new_stage_is_saved_with_its_parts()
    {
        var editor = Edit("Quay_7");
        // The position is chosen to show how it is written: x is cut to two decimals, 1.239 to
        // 1.23 and not 1.24, and the height of 4 becomes 0.
        var door = LoaderScene.GetSceneTemplate(LoaderStage.g_StagePartTable[STAGE_PART.Door].AssetPath, new(1.239f, 4, -2), Quaternion.Identity, "")!;
        door.SetParent(LoaderStage.g_StagePartTable[STAGE_PART.Door].RootObj);
        door.Get<StageDoor>()!.doorID = 3;
        editor.stageRect.X = -30.5f;
        // The height of 2 is not kept either: BornPointY is read back as 0.
        editor.bornPoint = new(1, 2, 3);
        Frames(2);
        editor.ExportXML();

        var file = new StageFile(PlaceElement.Parse(File.ReadAllBytes(FileOf("Quay_7"))));
        var part = file.PartsOf(STAGE_PART.Door).Single();
        // The number 7 and the scene Quay were never set here, they follow from the name Quay_7.
        // Of the rectangle just the first value was changed, the other three are those that a new
        // stage starts with.
        Assert.Equal((7, "Quay", new(-30.5f, 25, -10, 10)), (file.Id, file.Scene, file.Rect));
        // The door's number appears twice in the file, in the name of the part and as LogicID in
        // its settings.
        Assert.Equal(("StageDoor,[3]", new(1.23f, 0, -2), "3"), (part.Text("Name"), LoaderStage.PoseOf(part).Position, LoaderStage.SettingsOf(part).Text("LogicID")));
        Assert.Equal("0", file.Source.Text("BornPointY"));
    }

    [Fact]
    public void A_stage_whose_root_was_deleted_is_not_saved()
    {
        var editor = Edit("Quay_7");
        editor.ExportXML();
        var before = File.ReadAllText(FileOf("Quay_7"));
        // With this change a successful export would write a different text, so an unchanged file
        // proves that nothing was written.
        editor.stageTime = 9;
        LoaderStage.g_RootStage!.Destroy();
        Frames(1);
        Assert.Equal("", editor.ExportXML());
        Assert.Equal(before, File.ReadAllText(FileOf("Quay_7")));
    }

    [Fact]
    public void A_stage_can_be_saved_after_all_its_doors_were_deleted_at_once()
    {
        var editor = Edit("Quay_7");
        // This object is the parent of the doors. Without it the editor must treat the stage as
        // one with no doors, and not fail or refuse.
        World.Find("Root_Door")!.Destroy();
        Frames(1);
        Assert.Equal(FileOf("Quay_7"), editor.ExportXML());
    }

    [Fact]
    public void The_window_stays_open_once_while_something_is_not_saved()
    {
        var editor = Edit("Quay_7");
        // The new stage has no file yet, so it counts as unsaved. The export clears that state,
        // and the change of stageTime brings it back.
        Assert.False(Application.MayClose!());
        editor.ExportXML();
        Assert.True(Application.MayClose!());
        editor.stageTime = 9;
        Assert.False(Application.MayClose!());
    }

    /// <summary>
    /// The first three names fail by themselves: two lack a number after the underscore, and Quey
    /// is no scene. The last two are valid names whose files lack something, a colour of shadows or
    /// a proper part, and these files must survive.
    /// </summary>
    [Theory]
    [InlineData("Quay_b", null, "")]
    [InlineData("Quay", null, "---场景名错误---")]
    [InlineData("Quey_2", null, "Quey: 没有这个场景")]
    [InlineData("Quay_2", "<Root><Stage Name=\"Quay_2\" ID=\"2\" Scene=\"Quay\"/></Root>", "has no ShadowR")]
    [InlineData("Quay_2", """<Root><Stage Name="Quay_2" ID="2" Scene="Quay" ShadowR="0" ShadowG="0" ShadowB="0" ShadowA="89"><StageChest/></Stage></Root>""", "has parts that")]
    public void A_stage_that_no_game_could_load_is_not_saved_and_unreadable_files_are_not_overwritten(string name, string? before, string warning)
    {
        if (before is not null)
            File.WriteAllText(FileOf(name), before);
        var editor = Edit(name);
        // A missing scene would be a reason of its own to refuse. It is filled in so that the case
        // fails for the reason it is meant to show.
        if (editor.sceneName == "")
            editor.sceneName = "Quay";
        Frames(1);
        Assert.Equal("", editor.ExportXML());
        // Where there was no file before, null is expected, which means that the refused export
        // has not created one.
        Assert.Equal(before, File.Exists(FileOf(name)) ? File.ReadAllText(FileOf(name)) : null);
        Assert.Contains(Logged, line => line.Contains(warning, StringComparison.Ordinal));
    }

    /// <summary>
    /// With an empty name the result is used just for its folder.
    /// </summary>
    private static string FileOf(string stage) => Path.Combine(Folders.Source!, StageFile.Folder + stage + StageFile.Suffix + ".xml");

    /// <summary>
    /// Open runs a few frames after loading, so the editor has started and shows the stage when it
    /// is returned.
    /// </summary>
    private static EditStage Edit(string stage)
    {
        Open(stage, nameof(EditStage));
        return World.FindComponent<EditStage>()!;
    }
}
