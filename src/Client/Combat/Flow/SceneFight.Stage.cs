/*
 * Builds the stage of a fight during loading and then opens the fight. OnDataComplete has
 * ConfigStage load the scenery and place the cameras, waits for the fight's CompleteStage, and
 * only then switches on the cameras, which Enter left disabled. When loading ends, PlayOpening
 * activates the pad, waits for the camera's opening movement and enters the start story.
 * ConfigStage uses mCamera and mFightCamera, so Enter must have run before it.
 */
using System.Collections;
using System.Numerics;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Sound;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Stage.Places;
using Zvk.Client.Tables;
using Zvk.Engine.Graphics;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

// The stage of the fight, and its cameras.
public sealed partial class SceneFight
{
    public void SetCameraEnable(bool enable)
    {
        foreach (var camera in mCamera.Owner.GetAllBelow<Camera>(includeInactive: true))
            camera.Enabled = enable;
    }

    /// <summary>Builds the stage that a row in the table of fights names. Without one there is a plain floor.</summary>
    public void ConfigStage(string stageName)
    {
        // A name that isn't a number is looked up as 0. Without a row the stage stays empty, which
        // leads to the plain floor below.
        var row = XlsxDataManager.Data?.DungeonMonster.Get(StageNumber(stageName));
        if (row is null)
            GameDebug.LogWarning("GamePlay", $"no stage {stageName}");
        var stage = row?.StageID ?? "";
        if (row is not null && s_Standalone && FightConfig.Instance!.m_TestScene != "")
            stage = FightConfig.Instance.m_TestScene;
        SoundManager.Instance?.PlayMusic(row?.MusicID ?? "");
        LoaderScene.g_SceneLoadType = GetData("FightSceneLoadType")?.ToString() ?? "";
        LoaderStage.LoadGameStage(stage);
        if (stage == "")
        {
            ResourceManager.CreateFromResource("Develop/TestScene", Vector3.Zero, Quaternion.Identity);
            LoaderStage.CreateColliderBase();
        }

        var info = LoaderStage.g_StageInfo;
        ResetStageRect(info.mStageRect);
        GameLogic.ConfigGameCame(mCamera, info.mCameraOffPos, info.mCameraFov);
        // Replaces the limits that ResetStageRect has just set from the edges of the stage.
        mFightCamera.SetLimitX(info.mCameraRange.X, info.mCameraRange.Y);
        // ConfigGameCame has moved mCamera, so height and depth can be read only after it.
        mFightCamera.SetHeight(mCamera.Transform.Position.Y);
        mFightCamera.SetDistance(mCamera.Transform.Position.Z);
        mFightCamera.SetFov(info.mCameraFov);
    }

    /// <param name="val">Left, right, near and far edge.</param>
    public void ResetStageRect(Vector4 val)
    {
        // Left and right also bound the camera and the bullets; near and far go only to the
        // colliders.
        LoaderStage.SetColliderTransform(val.X, val.Y, val.Z, val.W);
        mFightCamera.SetLimitX(val.X, val.Y);
        BulletPoolManager.Instance!.SetBulletRange(val.X, val.Y);
    }

    /// <summary>Whether the opening movement of the camera is over.</summary>
    public bool CameraAnimEnd() => mFightCamera.CameraEnabled();

    protected override IEnumerator OnDataComplete()
    {
        ConfigStage(GameLoading.Instance!.StageName);
        yield return FightBase.Instance!.CompleteStage();
        SetCameraEnable(true);
        GameLoading.Instance?.AddLoadingProgress(100);
    }

    protected override void OnLoadingEnd() => StartRoutine(PlayOpening());

    private IEnumerator PlayOpening()
    {
        PadInputManager.Instance?.SetPadInputActive(true);
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnGamePreferencesChanged, autoTrigger: true);
        mFightCamera.InitCamera();
        // Asks again each frame, so the story can't start while the camera is still moving.
        while (!CameraAnimEnd())
            yield return null;
        FightBase.Instance!.EnterStoryState(LoaderStage.g_StageInfo.mStartStory, StoryState.SS_Start);
    }
}
