using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Animation;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// The editor for scenes. It writes the objects of a scene to a scene file, and opens that file the next time. The pieces stand directly
/// below an object with the scene's name; the light is called "Directional Light". The camera flies with W, S, A, D, Q and E, and turns
/// while the right mouse button is held.
/// </summary>
public sealed class EditScene : SourceEditor
{
    private const float Speed = 25;

    /// <summary>Degrees a second for each pixel that the mouse moves in a frame.</summary>
    private const float TurnSpeed = 12;

    private static readonly (Key Key, Vector3 Direction)[] _moveKeys =
        [(Key.W, Vector3.UnitZ), (Key.S, -Vector3.UnitZ), (Key.A, -Vector3.UnitX), (Key.D, Vector3.UnitX), (Key.Q, Vector3.UnitY), (Key.E, -Vector3.UnitY)];

    private Vector2 _look;
    private bool _isFileBroken;

    public Transform? mainCam { get; private set; }
    public string sceneName => Edited;

    public override string ExportXML()
    {
        if (_isFileBroken)
            return Refuse($"{PathOf(SceneFile.Folder)}: 请先改正, 再打开");
        if (World.Find(sceneName) is { } root && World.Find("Directional Light")?.Get<Light>() is { } light)
            return Save(PathOf(SceneFile.Folder), () => Write(root, light));
        return Refuse("No SceneRoot or No lightObj");
    }

    /// <summary>The path with which files name the template of a piece, or another template in its folder.</summary>
    public string GetPathName(SceneObject piece, string name) =>
        piece.Name.Split('_', 2) is [var group, _]
            ? StoredPath.Of($"Scene/Main/{group}/{(name == "" ? piece.Name : name)}")
            : throw new FormatException($"{piece.Name}: 物体名错误, 组名 + \"_\"");

    protected override void OnCreated()
    {
        mainCam = Owner.Child("Main Camera")?.Transform;
        mainCam?.Owner.Get<Camera>()?.Background = Color.Black;
        // The editor came with the scene, but isn't one of its pieces.
        Owner.SetParent(null);
    }

    protected override void OnStart()
    {
        Open();
        World.FindComponents<Light>().ForEach(static light => light.Enabled = false);
    }

    protected override void OnFrame()
    {
        // A piece that swings couldn't be moved, and would be saved where it is at this moment.
        foreach (var piece in World.Find(sceneName)?.Children ?? [])
            piece.Get<Swing>()?.Enabled = false;
        if (mainCam is null)
            return;
        foreach (var (key, direction) in _moveKeys)
        {
            if (Keyboard.IsDown(key))
                mainCam.Position += Vector3.Transform(direction, mainCam.Rotation) * Speed * GameTime.deltaTime;
        }
        if (Mouse.WasPressed(MouseButton.Right))
            _look = new(mainCam.Euler.X, mainCam.Euler.Y);
        if (!Mouse.IsDown(MouseButton.Right))
            return;
        _look += new Vector2(-Mouse.Delta.Y, Mouse.Delta.X) * TurnSpeed * GameTime.deltaTime;
        mainCam.Rotation = Angles.FromEuler(_look.X, _look.Y, 0);
    }

    protected override void DrawPanel()
    {
        Gui.Box(0, 0, 15, 8, "场景名: " + sceneName);
        if (Gui.Button(15, 0, 12, 8, "保存场景"))
            Export(ExportWhole);
    }

    /// <summary>
    /// Saves the scene if the game can load it. A file only names the templates of its pieces, so it can't have a piece with another name, or
    /// one that was changed inside.
    /// </summary>
    private string ExportWhole()
    {
        foreach (var piece in World.Find(sceneName)?.Children ?? [])
        {
            var fresh = piece.Name.Contains('_') ? LoaderScene.GetSceneTemplate(GetPathName(piece, ""), Vector3.Zero, Quaternion.Identity, suffix: "") : null;
            // The file can neither hide a piece nor resize it, so its author sees at once what the game will show.
            piece.Active = true;
            piece.Transform.LocalScale = fresh?.Transform.LocalScale ?? Vector3.One;
            var isSame = fresh is not null && MeshesOf(fresh).SequenceEqual(MeshesOf(piece));
            fresh?.DestroyNow();
            if (!isSame)
                return Refuse($"{piece.Name}: 和模板不一致, 名字和里面的物体都不能改");
        }
        return ExportXML();

        static IEnumerable<string> MeshesOf(SceneObject piece) => piece.GetAllBelow<MeshRenderer>().Select(static mesh => mesh.Name);
    }

    /// <summary>
    /// Opens the scene's file, if there is one, in place of what the scene was started with. A file that can't be read is never
    /// overwritten.
    /// </summary>
    private void Open()
    {
        var file = PathOf(SceneFile.Folder);
        if (!File.Exists(file))
            return;
        try
        {
            var document = PlaceElement.Parse(File.ReadAllBytes(file));
            LoaderScene.LoadSceneXML(document, ReplaceScene);
            var scene = new SceneFile(document);
            if (World.Find(sceneName)?.Children.Count != scene.Pieces.Count())
                throw scene.Source.Wrong("has pieces that can't be made here");
        }
        catch (Exception error) when (error is PlaceFileException or IOException or UnauthorizedAccessException)
        {
            _isFileBroken = true;
            Refuse($"{file}, {error.Message}");
        }
    }

    /// <summary>
    /// Replaces the objects of the scene with those from the file. In the editor the light stands beside the pieces, not among them.
    /// </summary>
    private void ReplaceScene(SceneObject? saved)
    {
        foreach (var old in World.Roots.Where(root => root.Name == sceneName && root != saved).ToArray())
            old.DestroyNow();
        World.Find("Directional Light")?.DestroyNow();
        saved!.Name = sceneName;
        var light = saved.Children[^1];
        light.SetParent(null);
        light.Name = "Directional Light";
    }

    private XDocument Write(SceneObject root, Light light)
    {
        var scene = SceneFile.Write(sceneName, root.Transform.Euler.Y, Surroundings.Current ?? new(), light);
        scene.Add("PathWay").Put("Asset", root.Children is [var first, ..] ? GetPathName(first, "PathWay") : "");
        foreach (var piece in root.Children)
            SceneFile.Write(scene.Add("ScenePart"), piece, GetPathName(piece, ""));
        return scene.Source.Document!;
    }
}
