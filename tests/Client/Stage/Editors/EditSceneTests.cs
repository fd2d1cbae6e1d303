/*
 * Opens the scene Quay in the scene editor, changes its objects in the world and compares the
 * exported file with the game's own text or with an earlier export. The constructor opens the
 * scene, so each test starts with it loaded. ExportXML returns the path that it wrote, or an empty
 * string when it refuses, and a refusal has to leave the disk as it was.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>The editor of scenes, and the files that it saves.</summary>
public sealed class EditSceneTests : EditorTest
{
    private const string Scene = "Quay";

    /// <summary>
    /// The source folder starts without this file, so until an export the scene comes from the
    /// game's resources.
    /// </summary>
    private static string FilePath => Path.Combine(Folders.Source!, SceneFile.Folder + Scene + StageFile.Suffix + ".xml");

    public EditSceneTests() => Open(Scene, nameof(EditScene));

    [Fact]
    public void A_scene_saved_without_a_change_has_the_same_file_as_in_the_game()
    {
        Assert.Equal(FilePath, World.FindComponent<EditScene>()!.ExportXML());
        Assert.Equal(ResourceManager.Instance!.GetText(SceneFile.Folder + Scene + StageFile.Suffix), File.ReadAllText(FilePath));
    }

    [Fact]
    public void A_piece_that_swings_is_saved_where_it_was_put()
    {
        // Swing moves the piece while the frames run. The export has to write the place where the
        // piece rests, not the one where it happens to be, or the text would differ from the
        // game's.
        World.Find(Scene)!.Child("Quay_Town")!.Add<Swing>().MoveY = new(1, 5, 0.25f);
        Frames(3);
        World.FindComponent<EditScene>()!.ExportXML();
        Assert.Equal(ResourceManager.Instance!.GetText(SceneFile.Folder + Scene + StageFile.Suffix), File.ReadAllText(FilePath));
    }

    [Fact]
    public void A_piece_added_to_a_scene_is_there_when_the_scene_is_opened_again()
    {
        var crate = ResourceManager.Instance!.InstantiateTemplate("Scene/Main/Quay/Quay_Crate", new(1, 0, 2), Quaternion.Identity)!;
        crate.SetParent(World.Find(Scene));
        World.FindComponent<EditScene>()!.ExportXML();
        var before = File.ReadAllText(FilePath);

        // Opening the scene again builds it from the file just saved. The crate was added last, so
        // it comes back as the last child, and a second export must give the same text.
        Open(Scene, nameof(EditScene));
        Assert.Equal(new(1, 0, 2), World.Find(Scene)!.Children[^1].Transform.Position);
        World.FindComponent<EditScene>()!.ExportXML();
        Assert.Equal(before, File.ReadAllText(FilePath));
    }

    [Fact]
    public void A_new_scene_keeps_the_light_map_of_the_scene_it_was_made_from()
    {
        Open("Pier", nameof(EditScene));
        // The test sets no light map for Pier, so the name in its file can come only from the
        // scene that served as the model.
        Assert.Contains("\"Quay_Lamps\"", File.ReadAllText(World.FindComponent<EditScene>()!.ExportXML()));
    }

    [Fact]
    public void A_scene_file_that_can_not_be_read_is_not_overwritten()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
        // The root element is not closed, so this is not well-formed XML.
        File.WriteAllText(FilePath, "<Root>");
        Open(Scene, nameof(EditScene));
        Assert.Equal("", World.FindComponent<EditScene>()!.ExportXML());
        Assert.Equal("<Root>", File.ReadAllText(FilePath));
    }

    [Fact]
    public void The_button_saves_hidden_pieces_but_none_that_the_game_could_not_load()
    {
        var town = World.Find(Scene)!.Child("Quay_Town")!;
        // No template has the new name, so the export is refused. As nothing was saved before, no
        // file may appear.
        town.Name = "Quay_Houses";
        Press(21, 4);
        Assert.False(File.Exists(FilePath));

        town.Name = "Quay_Town";
        // An inactive piece is still part of the scene, so the file must be the same as with the
        // piece showing.
        town.Active = false;
        Press(21, 4);
        Assert.Equal(ResourceManager.Instance!.GetText(SceneFile.Folder + Scene + StageFile.Suffix), File.ReadAllText(FilePath));
    }

    [Fact]
    public void A_scene_with_a_piece_that_belongs_to_no_group_is_not_saved()
    {
        var editor = World.FindComponent<EditScene>()!;
        editor.ExportXML();
        var before = File.ReadAllText(FilePath);
        // The group is taken from the part of the name before the underscore, and "tree" has none.
        // The earlier export gives a file to compare with, which shows that the refusal left it
        // alone.
        var tree = new SceneObject("tree", World.Find(Scene));
        Assert.Equal("", editor.ExportXML());
        Assert.Equal(before, File.ReadAllText(FilePath));

        tree.Name = "G_tree";
        // The angle is written as its positive equivalent: -260 + 360 = 100. The group G also
        // becomes the folder of the asset.
        tree.Transform.Euler = new(0, -260, 0);
        editor.ExportXML();
        var piece = new SceneFile(PlaceElement.Parse(File.ReadAllBytes(FilePath))).Pieces.Last();
        Assert.Equal(("Assets/AssetBundle/Scene/Main/G/G_tree.object", "100"), (piece.Asset, piece.Source.Child("Transform").Child("Rotation").Text("Y")));
    }
}
