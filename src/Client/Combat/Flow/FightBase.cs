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

    /// <summary>The player is leaving the fight. It is no longer updated.</summary>
    Leave = 2,
}

/// <summary>What happens when a story has ended.</summary>
public enum StoryState
{
    /// <summary>The fight begins.</summary>
    SS_Start = 0,

    /// <summary>The fight goes on.</summary>
    SS_ActorAction = 1,

    /// <summary>The fight is over.</summary>
    SS_End = 2,
}

/// <summary>The running fight, whatever its mode: loads it, updates it in steps, and ends it.</summary>
public abstract partial class FightBase : SingletonBehaviour<FightBase>
{
    private const string Tag = "GamePlay";

    private FightState _state;
    private RoomState _room;
    private StoryState _afterStory;

    /// <summary>A story is playing, and the fight waits for it. C# only sets this: scripts reset it.</summary>
    public bool mStoryPlay;

    /// <summary>The name of the window that shows the fight.</summary>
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

    /// <summary>Whether players can act at the moment.</summary>
    public bool EnableInput() => _state == FightState.FS_Fight;

    public bool IsRoomLeave() => _room == RoomState.Leave;

    public void UpdateFightInput(float delta)
    {
        UpdateInputImpl(delta);
        if (EnableInput())
            PadInputManager.Instance?.UpdatePadInput(delta);
    }

    /// <summary>Updates the fight by one step: first the actors whose turn it is, then all others, then bullets and attack boxes.</summary>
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

    /// <param name="state">What happens when the story has ended.</param>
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

    /// <summary>Called when the story before the fight has ended.</summary>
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
