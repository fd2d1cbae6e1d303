using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Stage.Places;

/// <summary>
/// Builds the scenery of a stage from a scene file: pieces, sky, light and fog. All of it is there when the call returns.
/// </summary>
public static class LoaderScene
{
    public delegate void LoaderSceneDelegate(SceneObject? scene);

    private const string Tag = "Loader";
    private const string WayPoints = "Logic/Scene/PathWay";
    private const float LightHeight = 50;

    /// <summary>Factors on the light of every scene.</summary>
    public static float g_RealAmbientAdd = 1;
    public static float g_RealLightAdd = 1;

    /// <summary>Colliders whose names begin like this are walls.</summary>
    public static string g_SceneColliderWall = "Collider_Wall";

    /// <summary>The suffix of all template names of pieces. "Low" loads lighter ones.</summary>
    public static string g_SceneLoadType = "";

    /// <summary>The layers of the things, the floor and the walls of a stage.</summary>
    public static int g_SceneObjMask => Layers.Find(GameLogic.g_LayerColliderObject);
    public static int g_SceneBaseMask => Layers.Find(GameLogic.g_LayerColliderPlane);
    public static int g_SceneWallMask => Layers.Find(GameLogic.g_LayerColliderWall);

    /// <summary>
    /// Loads a scene and calls back with its root. When there is no such scene or its file is wrong, that is only logged.
    /// </summary>
    public static void LoadGameScene(string sceneName, LoaderSceneDelegate? callback)
    {
        GameDebug.Log(Tag, sceneName);
        if (ResourceManager.Instance?.GetBytes(SceneFile.Folder + sceneName + StageFile.Suffix) is not { } data)
        {
            GameDebug.LogWarning(Tag, $"No Scene: {sceneName}");
            return;
        }
        try
        {
            LoadXMLFromData(data, callback);
        }
        catch (PlaceFileException error)
        {
            GameDebug.LogError(Tag, $"{sceneName}{StageFile.Suffix}, {error.Message}");
        }
    }

    public static void LoadXMLFromData(byte[]? data, LoaderSceneDelegate? callback)
    {
        if (data is { Length: > 0 })
            LoadSceneXML(PlaceElement.Parse(data), callback);
    }

    public static void LoadXMLFromFile(string fileName, LoaderSceneDelegate? callback)
    {
        fileName = Folders.Own(fileName, toRead: true);
        if (File.Exists(fileName))
            LoadXMLFromData(File.ReadAllBytes(fileName), callback);
    }

    /// <exception cref="PlaceFileException">The file is wrong. Objects that were made before stay.</exception>
    public static void LoadSceneXML(XDocument doc, LoaderSceneDelegate? callback)
    {
        var file = new SceneFile(doc);
        var (name, turn) = (file.Name, file.Rotate);
        OpenTogether(file);
        var scene = new SceneObject(name);
        var surroundings = scene.Add<Surroundings>(fresh => fresh.Sky = FindSky(file));
        AddWayPoints(file);
        foreach (var piece in file.Pieces)
            Place(piece, scene);
        scene.Transform.Rotation = Angles.FromEuler(0, turn, 0);
        surroundings.LightMaps = [.. file.LightMaps.Select(static map => ResourceManager.Instance!.GetTexture(SceneFile.LightMapOf(map)))];
        file.CopyTo(surroundings);
        surroundings.AmbientLight = Strengthen(surroundings.AmbientLight);
        AddLight(file, scene);
        callback?.Invoke(scene);
    }

    /// <summary>Makes an object from the template that a stored path names. The suffix is added to the template's name.</summary>
    public static SceneObject? GetSceneTemplate(string path, Vector3 position, Quaternion rotation, string suffix) =>
        StoredPath.TemplateOf(path) is { } template ? Make(template + suffix, position, rotation) : null;

    internal static SceneObject? Make(string template, Vector3 position, Quaternion rotation) =>
        ResourceManager.Instance?.InstantiateTemplateAndResetShader(template, position, rotation);

    /// <summary>
    /// Lets several cores open the pieces and light maps ahead of their use: one after the other they would take much longer.
    /// </summary>
    private static void OpenTogether(SceneFile file)
    {
        var pieces = file.Pieces.Select(static piece => StoredPath.TemplateOf(piece.Asset)).OfType<string>().Select(static template => template + g_SceneLoadType);
        ResourceManager.Instance!.OpenTogether(pieces.Concat(file.LightMaps.Select(SceneFile.LightMapOf)));
    }

    /// <summary>A copy of the file's sky, or the current sky when it has none.</summary>
    private static Material? FindSky(SceneFile file) =>
        file.Sky is { } name && ResourceManager.Instance!.GetMaterial(name) is { } sky ? new(sky) { Name = sky.Name } : Surroundings.Current?.Sky;

    private static void AddWayPoints(SceneFile file)
    {
        var asset = file.PathWay;
        if (Make(WayPoints, Vector3.Zero, Quaternion.Identity) is { } points)
            points.Name = "PathWay";
        else
            GameDebug.LogWarning(Tag, asset);
    }

    private static void Place(SceneFile.Piece piece, SceneObject scene)
    {
        if (Make(piece.Template + g_SceneLoadType, piece.Position, piece.Rotation) is not { } made)
        {
            GameDebug.LogWarning(Tag, piece.Asset);
            return;
        }
        made.Name = piece.Name;
        made.SetParent(scene);
        SetLight(made.GetAllBelow<MeshRenderer>(), piece.Renders);
    }

    /// <summary>
    /// Sets the light maps of a piece's meshes, which the file lists in the order of the object tree. A mesh with another name in the file
    /// gets none. If the file lists more or fewer meshes, no mesh does.
    /// </summary>
    private static void SetLight(List<MeshRenderer> meshes, PlaceElement[] renders)
    {
        if (meshes.Count != renders.Length)
        {
            GameDebug.LogWarning(Tag, $"renderList.Length = {meshes.Count}");
            GameDebug.LogWarning(Tag, $"rendXMLList.Length = {renders.Length}");
            return;
        }
        foreach (var (mesh, render) in meshes.Zip(renders))
        {
            if (mesh.Name == render.Text("Name"))
            {
                (mesh.LightMapIndex, mesh.LightMapArea) = SceneFile.LightOf(render);
                continue;
            }
            GameDebug.LogError(Tag, $"render.name = {mesh.Name}");
            GameDebug.LogError(Tag, $"rendXMLName = {render.Text("Name")}");
        }
    }

    private static Color Strengthen(Color light) => new(
        Math.Clamp(light.R * g_RealAmbientAdd, 0, 1), Math.Clamp(light.G * g_RealAmbientAdd, 0, 1), Math.Clamp(light.B * g_RealAmbientAdd, 0, 1));

    /// <summary>Adds the scene's light, which scripts can read. It lights nothing by itself.</summary>
    private static void AddLight(SceneFile file, SceneObject scene)
    {
        var lamp = new SceneObject($"{scene.Name}_Light");
        var light = lamp.Add<Light>();
        lamp.Transform.Position = new(0, LightHeight, 0);
        lamp.Transform.Rotation = file.CopyTo(light);
        light.Intensity *= g_RealLightAdd;
        lamp.SetParent(scene);
        light.Enabled = false;
    }
}
