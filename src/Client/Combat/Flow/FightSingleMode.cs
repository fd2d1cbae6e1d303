using Zvk.Client.Combat.Actors;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Input;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

/// <summary>A fight in which the player moves one actor with the pad.</summary>
public sealed class FightSingleMode : FightBase
{
    public static new FightSingleMode? Instance => FightBase.Instance as FightSingleMode;

    public CameraFightSingle? mSingleCamera;

    /// <summary>Adds the record of the player's actor. The scripts make the actor, like all others.</summary>
    public void CreateMainActor(int actorID)
    {
        var stage = LoaderStage.g_StageInfo;
        var record = new ActorGameInfo
        {
            m_actorType = ACTOR_TYPE.AT_MainPlayer,
            m_bornPos = stage.mBornPoint,
            m_bornDir = GameDefine.GetQuaternion(stage.mBornDir),
        };
        record.DebugInit(actorID);
        ActorManager.Instance!.GetGameInfoList().Add(record);
    }

    protected override void InitImpl()
    {
        mSingleCamera = SceneFight.Instance!.mFightCamera.Get<CameraFightSingle>();
        mWindowName = "FightMain";
    }

    protected override void InstallImpl() => CreateMainActor(FightConfig.Instance!.m_TestActor);

    /// <summary>The keys 1 to 9 send the inputs from InputCardCmd10001 on, which cards send in other fights.</summary>
    protected override void UpdateInputImpl(float delta)
    {
        for (var number = 0; number < 9; number++)
        {
            if (Keyboard.WasPressed(Key.Digit1 + number))
                PadInputManager.Instance?.AddUICmd(InputCmdEnum.InputCardCmd10001 + number, 0);
        }
    }
}
