using System.Xml.Linq;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Client.Stage.Places;

/// <summary>
/// Builds stages from their files: the scene with their scenery, floor and walls, and the parts that stand on them. All objects belong to
/// the current scene and are destroyed with it.
/// </summary>
public static partial class LoaderStage
{
    private const string Tag = "Loader";

    /// <summary>The root of all parts on the stage, with a child for each kind.</summary>
    public static SceneObject? g_RootStage;
    public static SceneObject? g_RootScene;
    public static SceneObject? g_RootCollider;

    /// <summary>The front of the scenery, before the actors; null when the scene has none.</summary>
    public static SceneObject? g_RootFront;

    /// <summary>The settings of the current stage. This is always the same object.</summary>
    public static readonly StageInfo g_StageInfo = new();

    /// <summary>
    /// Loads a stage. When there is no such stage, everything stays as it is. A mistake in its file is logged, and ends the loading there.
    /// </summary>
    public static void LoadGameStage(string stageName)
    {
        if (string.IsNullOrEmpty(stageName))
            return;
        if (ResourceManager.Instance?.GetBytes(StageFile.Folder + stageName + StageFile.Suffix) is not { } data)
        {
            GameDebug.LogWarning(Tag, $"No Stage : {stageName}");
            return;
        }
        try
        {
            LoadXMLFromData(data);
        }
        catch (PlaceFileException error)
        {
            GameDebug.LogError(Tag, $"{stageName}{StageFile.Suffix}, {error.Message}");
        }
    }

    public static void LoadXMLFromData(byte[]? data)
    {
        if (data is { Length: > 0 })
            LoadStageXML(PlaceElement.Parse(data));
    }

    public static void LoadXMLFromFile(string fileName)
    {
        fileName = Folders.Own(fileName, toRead: true);
        if (File.Exists(fileName))
            LoadXMLFromData(File.ReadAllBytes(fileName));
    }

    /// <exception cref="PlaceFileException">The file is wrong. Objects that were made before stay.</exception>
    public static void LoadStageXML(XDocument doc)
    {
        var file = new StageFile(doc);
        var id = file.Id;
        GameDebug.Log(Tag, file.Name);
        CreateGameStage(file.Name, file.Scene);
        g_StageInfo.mStageID = id;
        var rect = g_StageInfo.mStageRect = file.Rect;
        SetColliderTransform(rect.X, rect.Y, rect.Z, rect.W);
        file.CopyTo(g_StageInfo);
        foreach (var (kind, parts) in g_StagePartTable)
            Place(file.PartsOf(kind), parts);
        GameUtility.ChangeObjectLayer(g_RootStage, LoaderScene.g_SceneObjMask);
    }

    /// <summary>Makes a stage without parts, and loads its scene.</summary>
    public static void CreateGameStage(string stageName, string sceneName)
    {
        ClearStage();
        CreateColliderBase();
        g_RootStage = new SceneObject($"{stageName}_Logic");
        foreach (var (kind, parts) in g_StagePartTable)
            parts.RootObj = new SceneObject($"Root_{kind}", g_RootStage);
        LoaderScene.LoadGameScene(sceneName, OnSceneLoadComplete);
    }

    public static void OnSceneLoadComplete(SceneObject? sceneObj)
    {
        if (!GameDefine.g_EnableFog && Surroundings.Current is { } surroundings)
            surroundings.Fog = false;
        if (sceneObj is null)
        {
            GameDebug.LogWarning(Tag, "No SceneObj");
            return;
        }
        GameUtility.SetRenderLayer(sceneObj, GameLogic.g_LayerSceneMain);
        g_RootFront = sceneObj.Children is [var first, ..] ? first.Child("FRONT") : null;
        GameUtility.SetRenderLayer(g_RootFront, GameLogic.g_LayerSceneFront);
        g_RootScene = sceneObj;
        if (g_RootStage is not null)
            g_RootStage.Transform.Rotation = sceneObj.Transform.Rotation;
        GameDebug.Log(Tag, "Scene Load Complete");
    }

    /// <summary>Resets everything about the current stage. Its objects are destroyed with their scene.</summary>
    public static void ClearStage()
    {
        g_RootStage = g_RootScene = g_RootCollider = g_RootFront = null;
        g_StageInfo.ClearInfo();
        ClearStagePart(destroy: false);
    }
}
