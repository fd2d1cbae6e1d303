using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>A scene laid out by hand, and its file.</summary>
public sealed class EditSceneTests : EditorTest
{
    private const string Scene = "Quay";

    private static string FilePath => Path.Combine(Folders.Source!, SceneFile.Folder + Scene + StageFile.Suffix + ".xml");

    public EditSceneTests() => Open(Scene, nameof(EditScene));

    [Fact]
    public void It_says_what_the_game_already_knows_of_the_scene()
    {
        Assert.Equal(FilePath, World.FindComponent<EditScene>()!.ExportXML());
        Assert.Equal(ResourceManager.Instance!.GetText(SceneFile.Folder + Scene + StageFile.Suffix), File.ReadAllText(FilePath));
    }

    [Fact]
    public void What_was_saved_is_there_the_next_time()
    {
        var crate = ResourceManager.Instance!.InstantiateTemplate("Scene/Main/Quay/Quay_Crate", new(1, 0, 2), Quaternion.Identity)!;
        crate.SetParent(World.Find(Scene));
        World.FindComponent<EditScene>()!.ExportXML();
        var before = File.ReadAllText(FilePath);

        Open(Scene, nameof(EditScene));
        Assert.Equal(new(1, 0, 2), World.Find(Scene)!.Children[^1].Transform.Position);
        World.FindComponent<EditScene>()!.ExportXML();
        Assert.Equal(before, File.ReadAllText(FilePath));
    }

    [Fact]
    public void A_new_scene_keeps_the_light_of_the_one_it_began_as()
    {
        Open("Pier", nameof(EditScene));
        Assert.Contains("\"Quay_Lamps\"", File.ReadAllText(World.FindComponent<EditScene>()!.ExportXML()));
    }

    [Fact]
    public void A_file_that_cannot_be_read_stays()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(FilePath)!);
        File.WriteAllText(FilePath, "<Root>");
        Open(Scene, nameof(EditScene));
        Assert.Equal("", World.FindComponent<EditScene>()!.ExportXML());
        Assert.Equal("<Root>", File.ReadAllText(FilePath));
    }

    [Fact]
    public void Pieces_without_a_group_have_no_template_and_the_oldFilePath_stays()
    {
        var editor = World.FindComponent<EditScene>()!;
        editor.ExportXML();
        var before = File.ReadAllText(FilePath);
        var tree = new SceneObject("tree", World.Find(Scene));
        Assert.Equal("", editor.ExportXML());
        Assert.Equal(before, File.ReadAllText(FilePath));

        tree.Name = "G_tree";
        tree.Transform.Euler = new(0, -90, 0);
        editor.ExportXML();
        var piece = new SceneFile(PlaceElement.Parse(File.ReadAllBytes(FilePath))).Pieces.Last();
        Assert.Equal(("Assets/AssetBundle/Scene/Main/G/G_tree.object", 270), (piece.Asset, piece.Source.Child("Transform").Child("Rotation").Vector().Y), (a, b) => a.Item1 == b.Item1 && MathF.Abs(a.Item2 - b.Item2) < 0.01f);
    }
}
