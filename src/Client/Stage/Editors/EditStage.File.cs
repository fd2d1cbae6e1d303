using System.Globalization;
using System.Xml.Linq;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Editors;

// Reads and writes the stage's file, in the folder of sources and not in the built game.
public sealed partial class EditStage
{
    public override string ExportXML()
    {
        if (IsIdle || !CanSave(out var id))
            return "";
        return Save(PathOf(StageFile.Folder), () =>
        {
            var stage = StageFile.Write(stageName, id, sceneName, MakeInfo());
            foreach (var (kind, parts) in LoaderStage.g_StagePartTable)
                Write(stage, kind, parts);
            return stage.Source.Document!;
        });
    }

    /// <summary>
    /// Gets the number in the stage's name. Without one, or without its scene, the next build would refuse the stage: then the editor says so.
    /// </summary>
    private bool CanSave(out int number)
    {
        var fault = !int.TryParse(stageID, NumberStyles.None, CultureInfo.InvariantCulture, out number) ? $"{stageName}: 场景名错误, \"_\" + 数字"
            : ResourceManager.Instance?.GetBytes(SceneFile.Folder + sceneName + StageFile.Suffix) is null ? $"{sceneName}: 没有这个场景"
            : "";
        if (fault != "")
            Refuse(fault);
        return fault == "";
    }

    /// <summary>Writes the name, the template and the place of a part. Its own settings belong below the returned element.</summary>
    public XElement SavePartObject(Transform part, XDocument document, XElement element, string path)
    {
        var partElement = new PlaceElement(element).Put("Name", part.Name).Put("Asset", path);
        return LoaderStage.PutPose(partElement, part.LocalPose).Source;
    }

    public static void OnDelegateWriteDoor(Transform part, XElement script) => Write<StageDoor>(part, script);
    public static void OnDelegateWriteBlockTrigger(Transform part, XElement script) => Write<StageBlockTrigger>(part, script);
    public static void OnDelegateWriteMonsterWave(Transform part, XElement script) => Write<StageMonsterWave>(part, script);
    public static void OnDelegateWriteDestoryObject(Transform part, XElement script) => Write<StageDestroyObject>(part, script);
    public static void OnDelegateWriteStatic(Transform part, XElement script) => Write<StageStatic>(part, script);
    public static void OnDelegateWriteUnReachArea(Transform part, XElement script) => Write<StageUnReachArea>(part, script);

    /// <summary>
    /// Opens the stage, or makes a new one. Returns false when the stage's file can't be read: saving would then overwrite it, so the editor
    /// stays idle.
    /// </summary>
    private bool Open()
    {
        sceneName = "";
        var file = PathOf(StageFile.Folder);
        if (!File.Exists(file))
        {
            sceneName = stageName.Split('_')[0];
            if (sceneName != "")
                LoaderStage.CreateGameStage(stageName, sceneName);
            GameDebug.Log(Tag, "创建场景");
            return true;
        }
        try
        {
            LoaderStage.LoadXMLFromFile(file);
            var stage = new StageFile(PlaceElement.Parse(File.ReadAllBytes(file)));
            if (stage.Source.Source.Elements().Count() != LoaderStage.g_StagePartTable.Values.Sum(static parts => parts.PartList.Count))
                throw stage.Source.Wrong("has parts that can't be made here");
            sceneName = stage.Scene;
            GameDebug.Log(Tag, "载入场景");
            return true;
        }
        catch (Exception error) when (error is PlaceFileException or IOException or UnauthorizedAccessException)
        {
            Refuse($"{file}, {error.Message}");
            return false;
        }
    }

    private void Write(PlaceElement stage, STAGE_PART kind, StagePartData parts)
    {
        var id = 0;
        foreach (var part in parts.OnWrite is null ? [] : parts.RootObj!.Children)
        {
            if (part.Get<StagePartBase>() is not { } settings)
                continue;
            // The file can't hide a part, so its author sees at once what the game will show.
            part.Active = true;
            var component = SavePartObject(part.Transform, stage.Source.Document!, stage.Add($"Stage{kind}").Source, parts.AssetPath);
            var script = new PlaceElement(component).Add("Script").Put("ID", ++id).Put("LogicID", settings.logicID);
            parts.OnWrite!(part.Transform, script.Source);
        }
    }

    private static void Write<T>(Transform part, XElement script) where T : StagePartBase => part.Owner.Get<T>()?.Write(new(script));

    private void TakeInfo(StageInfo info)
    {
        (stageRect, bornPoint, bornDir) = (info.mStageRect, info.mBornPoint, info.mBornDir);
        (cameraRange, cameraOffPos, cameraFov) = (info.mCameraRange, info.mCameraOffPos, info.mCameraFov);
        (shadowType, shadowColor, shadowAmbient, shadowLightDir) = (info.mShadowType, info.mShadowColor, info.mShadowAmbient, info.mShadowLightDir);
        (startStory, endStory, stageTime) = (info.mStartStory, info.mEndStory, info.mStageTime);
    }

    private StageInfo MakeInfo() => new()
    {
        mStageRect = stageRect,
        mBornPoint = bornPoint,
        mBornDir = bornDir,
        mCameraRange = cameraRange,
        mCameraOffPos = cameraOffPos,
        mCameraFov = cameraFov,
        mShadowType = shadowType,
        mShadowColor = shadowColor,
        mShadowAmbient = shadowAmbient,
        mShadowLightDir = shadowLightDir,
        mStartStory = startStory,
        mEndStory = endStory,
        mStageTime = stageTime,
    };
}
