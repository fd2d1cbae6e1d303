using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// Makes a scene file of a scene laid out by hand, and opens that file the next time: an object named like the scene has all pieces right
/// below it, and the light is called "Directional Light". Its camera flies with W, S, A, D, Q and E, and looks about while the right mouse button is held.
/// </summary>
public sealed class EditScene : SourceEditor
{
    private const float Speed = 25;

    /// <summary>Degrees for a pixel that the mouse moves in a second.</summary>
    private const float TurnSpeed = 12;

    private static readonly (Key Key, Vector3 Way)[] _ways =
        [(Key.W, Vector3.UnitZ), (Key.S, -Vector3.UnitZ), (Key.A, -Vector3.UnitX), (Key.D, Vector3.UnitX), (Key.Q, Vector3.UnitY), (Key.E, -Vector3.UnitY)];

    private Vector2 _look;
    private bool _isUnreadable;

    public Transform? mainCam { get; private set; }
    public string sceneName => Edited;

    /// <summary>Saves the scene and gives the path of its file; empty on failure, and then the old file stays.</summary>
    public string ExportXML()
    {
        if (_isUnreadable)
            return Refuse($"{PathOf(SceneFile.Folder)}: 请先改正, 再打开");
        if (World.Find(sceneName) is { } root && World.Find("Directional Light")?.Get<Light>() is { } light)
            return Save(PathOf(SceneFile.Folder), () => Write(root, light));
        return Refuse("No SceneRoot or No lightObj");
    }

    /// <summary>How files name the template of a piece, or of another thing in its folder.</summary>
    public string GetPathName(SceneObject piece, string name) =>
        piece.Name.Split('_', 2) is [var group, _]
            ? StoredPath.Of($"Scene/Main/{group}/{(name == "" ? piece.Name : name)}")
            : throw new FormatException($"{piece.Name}: 物体名错误, 组名 + \"_\"");

    protected override void OnCreated()
    {
        mainCam = Owner.Child("Main Camera")?.Transform;
        mainCam?.Owner.Get<Camera>()?.Background = Color.Black;
        // It came with the scene, but is no piece of it.
        Owner.SetParent(null);
    }

    protected override void OnStart()
    {
        Open();
        World.FindComponents<Light>().ForEach(static light => light.Enabled = false);
    }

    protected override void OnFrame()
    {
        if (mainCam is null)
            return;
        foreach (var (key, way) in _ways)
        {
            if (Keyboard.IsDown(key))
                mainCam.Position += Vector3.Transform(way, mainCam.Rotation) * Speed * GameTime.deltaTime;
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
            Export(ExportXML);
    }

    /// <summary>What was saved last counts, not what the scene began as. A file that can't be read stays as it is.</summary>
    private void Open()
    {
        var file = PathOf(SceneFile.Folder);
        if (!File.Exists(file))
            return;
        try
        {
            var document = PlaceElement.Parse(File.ReadAllBytes(file));
            LoaderScene.LoadSceneXML(document, TakeOver);
            var scene = new SceneFile(document);
            if (World.Find(sceneName)?.Children.Count != scene.Pieces.Count())
                throw scene.Source.Wrong("has pieces that can't be made here");
        }
        catch (Exception error) when (error is PlaceFileException or IOException or UnauthorizedAccessException)
        {
            _isUnreadable = true;
            Refuse($"{file}, {error.Message}");
        }
    }

    /// <summary>The light stands beside the pieces here, not among them.</summary>
    private void TakeOver(SceneObject? saved)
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
