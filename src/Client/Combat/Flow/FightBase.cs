using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Ui.Windows;

namespace Zvk.Client.Combat.Flow;

public enum FightState
{
    FS_None = 0,
    FS_Story = 1,
    FS_Fight = 2,
    FS_Over = 3,
}

public enum RoomState
{
    None = 0,
    Init = 1,

    /// <summary>The fight is being left: it stands still.</summary>
    Leave = 2,
}

/// <summary>What follows a story.</summary>
public enum StoryState
{
    /// <summary>The fight begins.</summary>
    SS_Start = 0,

    /// <summary>The fight goes on.</summary>
    SS_ActorAction = 1,

    /// <summary>The fight is over.</summary>
    SS_End = 2,
}

/// <summary>The fight that goes on: its loading, its steps and its end, whatever its rules.</summary>
public abstract partial class FightBase : SingletonBehaviour<FightBase>
{
    private const string Tag = "GamePlay";

    private FightState _state;
    private RoomState _room;
    private StoryState _afterStory;

    /// <summary>A story plays, and the fight waits for it. Whoever sets this, only scripts end it.</summary>
    public bool mStoryPlay;

    /// <summary>The window in which the fight is fought.</summary>
    protected string mWindowName { get; set; } = "";

    public void InitFight()
    {
        InitImpl();
        Listen(FightEvents.ActorDead, OnActorDead);
        Listen(FightEvents.ActorBind, OnActorBind);
        Listen(FightEvents.ActorTimeScale, OnActorTimeScale);
        Listen(ShowEvents.TimeScale, OnTimeScale);
        Listen(ShowEvents.DelayedEffect, OnActorDelayShowEffect);
        UIWindowManager.Instance?.AcquireWindow(mWindowName, replaceTop: false);
        _scriptsReady = LuaManager.Instance!.ReadAhead();
    }

    /// <summary>Players can do something.</summary>
    public bool EnableInput() => _state == FightState.FS_Fight;

    public bool IsRoomLeave() => _room == RoomState.Leave;

    public void UpdateFightInput(float delta)
    {
        UpdateInputImpl(delta);
        if (EnableInput())
            PadInputManager.Instance?.UpdatePadInput(delta);
    }

    /// <summary>A step. Whoever's turn it is moves first, then all others, then what they have let fly.</summary>
    public void UpdateFightLogic(float delta)
    {
        if (IsRoomLeave())
            return;
        var (actors, bullets) = (ActorManager.Instance!, BulletPoolManager.Instance!);
        CommandManager.Instance!.ManualUpdate();
        actors.SetActiveTeam(FightLuaLogic.Instance!.mUseCardTeam);
        actors.ManualUpdateLogic(delta);
        bullets.UpdateBullet(delta);
        AttackBoxManager.Instance!.UpdateAttackBox(delta);
        actors.ManualLateUpdateLogic(delta);
        bullets.LateUpdateBullet(delta);
        UpdateLogicImpl(delta);
        actors.CollectFrameInfo();
        bullets.CollectFrameInfo();
        PadInputManager.Instance?.ClearCmdList();
    }

    public void UpdateFightRender(float delta)
    {
        if (IsRoomLeave())
            return;
        if (_state == FightState.FS_Story)
            UpdateStory();
        UpdateRenderImpl(delta);
        ActorManager.Instance!.ManualUpdateRender(delta);
        BulletPoolManager.Instance!.UpdateBulletRender(delta);
    }

    public void LateUpdateFight(float delta)
    {
        if (!IsRoomLeave())
            LateUpdateImpl(delta);
    }

    /// <param name="state">What comes after it.</param>
    public void EnterStoryState(int storyID, StoryState state)
    {
        (_afterStory, _state) = (state, FightState.FS_Story);
        PlayStoryImpl(storyID);
    }

    public void SetFightOver()
    {
        if (_state == FightState.FS_Over)
        {
            GameDebug.LogWarning(Tag, "game is over");
            return;
        }
        PadInputManager.Instance?.SetPadInputActive(false);
        _state = FightState.FS_Over;
    }

    protected sealed override void DestroySingleton() => ExitImpl();

    /// <summary>Sets <see cref="mWindowName"/>.</summary>
    protected abstract void InitImpl();

    /// <summary>Called when loading begins.</summary>
    protected abstract void InstallImpl();

    /// <summary>The story before the fight is over.</summary>
    protected virtual void StartImpl() { }

    protected virtual void ExitImpl() { }
    protected virtual void LeaveImpl() { }
    protected virtual void UpdateInputImpl(float delta) { }
    protected virtual void UpdateRenderImpl(float delta) { }
    protected virtual void UpdateLogicImpl(float delta) { }
    protected virtual void LateUpdateImpl(float delta) { }
    protected virtual void PlayStoryImpl(int id) { }

    /// <param name="step">An <see cref="ActorDeath"/>.</param>
    protected virtual void ActorDeadImpl(ActorProcess process, int step) { }

    private void UpdateStory()
    {
        if (mStoryPlay)
            return;
        _state = FightState.FS_Fight;
        PadInputManager.Instance?.ResetPadInput();
        if (_afterStory == StoryState.SS_Start)
            StartImpl();
        else if (_afterStory == StoryState.SS_End)
            SetFightOver();
    }
}
