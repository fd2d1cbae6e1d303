using System.Collections;
using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Content;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

/// <summary>
/// The scene of every fight. It makes the managers, the scripts, the cameras and the mode, loads behind the loading bar, and updates the
/// fight while it isn't paused.
/// </summary>
public sealed partial class SceneFight : SceneFightBase<SceneFight>
{
    /// <summary>The fight was started by itself, to try something out, and not from the game.</summary>
    public static bool s_Standalone;

    /// <summary>The camera for effects over the whole picture, which belong below its first child.</summary>
    public SceneObject? mEffectCamera;

    /// <summary>Moves <see cref="mCamera"/>.</summary>
    public CameraBase mFightCamera = null!;
    public Camera mCamera = null!;
    public SceneObject? mPlayerInput;

    // The scene's template is still being made: OnCreated of its other components may not have been called yet.
    public override void Enter()
    {
        LuaManager.Instance!.CollectScripts();
        Owner.Add<FrameManager>();
        Owner.Add<BulletPoolManager>();
        Owner.Add<AttackBoxManager>();
        Owner.Add<ActorManager>();
        ResourceManager.Instance!.InstantiateTemplateAndResetShader("Logic/Scene/FightLuaObject", Vector3.Zero, Quaternion.Identity);
        Owner.Add<FightTest>();
        CommandManager.Instance!.ResetActorActionCommand();
        Listen(ShowEvents.CameraShake, OnShakeCamera);
        Listen(ShowEvents.CameraFov, OnCameraFov);
        ListenToFades();
        mPlayerInput = Owner.Child("PadInput");
        mPlayerInput?.Add<PadInputManager>().SetPadInputActive(false);
        SetMode(Get<FightConfig>()!);
        CreateCameras();
        Owner.Add(GameDefine.g_FightLogic[GameLogic.g_GameMode]);
    }

    public override IEnumerator Init()
    {
        yield return null;
        FightBase.Instance!.InitFight();
        UIBaseProcess.Instance?.SetMultiTouch(true);
        UIBaseProcess.Instance?.SwitchUICameraProjection(orthographic: true);
    }

    public override void Tick(float delta)
    {
        UpdateSceneFade(delta);
        UpdateActorFade(delta);
        if (!EnableTick() || FightBase.Instance is not { } fight)
            return;
        fight.UpdateFightInput(delta);
        if (!GameDefine.g_FrameUpdate)
            fight.UpdateFightLogic(delta);
        fight.UpdateFightRender(delta);
    }

    public override void LogicTick(float delta)
    {
        if (GameDefine.g_FrameUpdate && EnableTick())
            FightBase.Instance?.UpdateFightLogic(delta);
    }

    public override void LateTick(float delta)
    {
        if (EnableTick())
            FightBase.Instance?.LateUpdateFight(delta);
    }

    /// <summary>Whether there is a fight that can be paused.</summary>
    public bool EnablePauseGame() => CameraAnimEnd() && FightBase.Instance?.EnableInput() == true;

    /// <summary>Sets the modes of the fight. If it was started without a stage, stage and switches come from its configuration.</summary>
    private void SetMode(FightConfig config)
    {
        var type = GetData("FightDungeonType") is { } asked ? (DungeonType)Convert.ToInt32(asked, CultureInfo.InvariantCulture) : config.m_TestDungeonType;
        FightLuaLogic.Instance!.mDungeonType = type;
        var chain = GetDataAs<bool>("Standalone/EnableDungeonChain");
        s_Standalone = chain || GameLoading.Instance!.StageName == "";
        if (s_Standalone)
            ChooseTestStage(config, type, chain);
        else
            config.DisableAllDebugOption();

        var remote = !s_Standalone && type is DungeonType.RivarAredPvp or DungeonType.TeamPve or DungeonType.FriendPvp or DungeonType.Rd;
        GameLogic.g_GameMode = config.m_GameMode;
        GameLogic.g_NetMode = remote ? NET_MODE.NM_REMOTE : NET_MODE.NM_LOCAL;
        NeverPauses = !GameLogic.IsLocalMode();
        GameLogic.g_InputMode = GameLogic.IsRoundMode() ? INPUT_MODE.IM_UI : INPUT_MODE.IM_Joystick;
    }

    private void ChooseTestStage(FightConfig config, DungeonType type, bool chain)
    {
        SetData("FightDungeonType", (long)type);
        var loading = GameLoading.Instance!;
        if (chain && loading.StageName != "")
        {
            SetData("WindowDungeon/DungeonId", StageNumber(loading.StageName));
            return;
        }
        if (XlsxDataManager.Data?.DungeonMonster.Get(config.m_TestStage) is { } row)
            SetData("Standalone/EnableDungeonChain", row.NextDungeonId > 0);
        SetData("WindowDungeon/DungeonId", config.m_TestStage);
        loading.StageName = config.m_TestStage.ToString(CultureInfo.InvariantCulture);
    }

    private void CreateCameras()
    {
        mEffectCamera = ResourceManager.Instance!.InstantiateTemplateAndResetShader("Logic/Scene/CameraEffect", new(0, 25000, 0), Quaternion.Identity);
        mEffectCamera?.SetParent(Owner);
        var camera = GameLogic.CreateGameCamera()!;
        camera.SetParent(Owner);
        mFightCamera = (CameraBase)camera.Add(GameDefine.g_FightCamera[GameLogic.g_GameMode]);
        mCamera = camera.Get<Camera>()!;
        SetCameraEnable(false);
    }
}
