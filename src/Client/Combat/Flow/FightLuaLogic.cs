using System.Collections;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>The result of the scripts' setup of a fight.</summary>
public enum FightInitState
{
    None = 0,
    InitSucceed = 1,
    InitFailed = 2,
}

/// <summary>
/// Connects a fight with its scripts: their functions, and the state that both sides share. The script on this object decides turns, damage
/// and who appears; the one on its child "MainLogic" plays for players who let the game play by itself.
/// </summary>
public sealed class FightLuaLogic : SingletonBehaviour<FightLuaLogic>
{
    private const string Tag = "GameLogic";

    /// <summary>Seconds after which a fight on a server that hasn't begun is given up.</summary>
    private const float LongestStart = 65;

    /// <summary>The number of the reason "time-out", for the window that says why the fight is over.</summary>
    private const int LeftForTimeOut = 9;

    /// <summary>The effect of the last cards is still being shown.</summary>
    public bool mUseCardResult;

    /// <summary>Whose cards are played: 1 or 2.</summary>
    public int mUseCardTeam;
    public int mGameRound;
    public int mWinTeam;
    public string mLastPlayerID = "";

    /// <summary>Set by the scripts. Loading waits while it is None.</summary>
    public FightInitState mInitState;
    public DungeonType mDungeonType;
    public string mPlayerID = "";
    public int mSelfTeam;
    public LuaTable? mTargetTable;
    public FightActiveData? mFightRecordData;

    /// <summary>The fight is a replay: the cards of both teams can be seen.</summary>
    public bool RecordFight;

    /// <summary>The functions of the round script.</summary>
    public LuaTable? mFightRoundSandBox;
    public FightClientData mFightClientData = new();

    /// <summary>Set by the scripts when the fight may begin. Loading waits for it.</summary>
    public bool mGameStart;

    // The scripts' functions, by their names. Their errors are logged, not thrown, except for those that only scripts call:
    // BevTreeUpdateFunc, IsAllActorReady and DamageResultBuff.
    public Func<LuaTable?, LuaTable?, LuaTable?>? BevTreeUpdateFunc;
    public Action<float> UpdateWaitCard = null!;
    public Action<float> UpdateOneShow = null!;
    public Action<float> UpdateRoundBuff = null!;
    public Action<float> UpdateWaitOneEnd = null!;
    public Action<float> UpdateWaitBulletEnd = null!;
    public Action<float> UpdateOneStart = null!;
    public Action<float> UpdateWaitRoundEnd = null!;
    public Action<float> UpdateRoundEnd = null!;
    public Action<float> UpdateWinPose = null!;
    public Action<float> UpdateGameEnd = null!;
    public Action<float> UpdateRoundStart = null!;
    public Action<float> UpdateSpecialAction = null!;

    /// <summary>
    /// How much a hit hurts: skill and action of the attacker, team and seat of the victim, and a list for effects to add. It answers in the
    /// form of a <see cref="DamageOutput"/>; without an answer the hit does no harm.
    /// </summary>
    public Func<int, string, int, int, List<EffectObjectData>, LuaTable?>? GetDamageResult;
    public Action InitGameLogic = null!;
    public Action LoadGameEnd = null!;

    /// <summary>The player has clicked an idle actor: its id.</summary>
    public Action<int> DoPoseAction = null!;
    public Func<bool>? IsAllActorReady;
    public Func<ActorGameInfo, SceneObject?> CreateGameActor = null!;
    public Action<LuaTable?, ActorProcess, List<EffectObjectData>>? DamageResultBuff;

    /// <summary>Called with true when loading begins, and with false when the fight is left.</summary>
    public Action<bool> SetWebSocketState = null!;

    /// <summary>Called when an actor falls, so that scripts can show it.</summary>
    public Action<ActorProcess>? ActorEffect;
    public Action CreateAllActors = null!;
    public Action FightRoundBaseStartImpl = null!;

    private Routine? _timeOut;
    private bool _isScripted;

    public FightInitState InitState => mInitState;
    public int SelfTeam => mSelfTeam;

    public int EnemyTeam => mSelfTeam switch
    {
        0 => 0,
        1 => 2,
        _ => 1,
    };

    protected override void InitSingleton()
    {
        if (Get<LuaInjector>()?.Sandbox is not { } script)
            return;
        BevTreeUpdateFunc = Owner.Child("MainLogic")?.Get<LuaInjector>()?.Sandbox?.Get<Func<LuaTable?, LuaTable?, LuaTable?>>("bevtreeUpdate");
        var hooks = new FightHooks(script);
        _isScripted = hooks.Find<Action>(nameof(InitGameLogic)) is not null;
        InitGameLogic = hooks.Of(nameof(InitGameLogic));
        LoadGameEnd = hooks.Of(nameof(LoadGameEnd));
        DoPoseAction = hooks.Of<int>(nameof(DoPoseAction));
        IsAllActorReady = hooks.Find<Func<bool>>(nameof(IsAllActorReady));
        CreateGameActor = hooks.Ask<ActorGameInfo, SceneObject>(nameof(CreateGameActor));
        DamageResultBuff = hooks.Find<Action<LuaTable?, ActorProcess, List<EffectObjectData>>>(nameof(DamageResultBuff));
        ActorEffect = hooks.Of<ActorProcess>(nameof(ActorEffect));
        CreateAllActors = hooks.Of(nameof(CreateAllActors));
        SetWebSocketState = hooks.Of<bool>(nameof(SetWebSocketState));
        FightRoundBaseStartImpl = hooks.Of(nameof(FightRoundBaseStartImpl));
        GetDamageResult = hooks.Ask<int, string, int, int, List<EffectObjectData>, LuaTable>(nameof(GetDamageResult));
        UpdateWaitCard = hooks.Of<float>(nameof(UpdateWaitCard));
        UpdateOneShow = hooks.Of<float>(nameof(UpdateOneShow));
        UpdateRoundBuff = hooks.Of<float>(nameof(UpdateRoundBuff));
        UpdateWaitOneEnd = hooks.Of<float>(nameof(UpdateWaitOneEnd));
        UpdateWaitBulletEnd = hooks.Of<float>(nameof(UpdateWaitBulletEnd));
        UpdateOneStart = hooks.Of<float>(nameof(UpdateOneStart));
        UpdateWaitRoundEnd = hooks.Of<float>(nameof(UpdateWaitRoundEnd));
        UpdateRoundEnd = hooks.Of<float>(nameof(UpdateRoundEnd));
        UpdateWinPose = hooks.Of<float>(nameof(UpdateWinPose));
        UpdateGameEnd = hooks.Of<float>(nameof(UpdateGameEnd));
        UpdateRoundStart = hooks.Of<float>(nameof(UpdateRoundStart));
        UpdateSpecialAction = hooks.Of<float>(nameof(UpdateSpecialAction));
        hooks.Of("InitLogicData")();
        hooks.Of("InitEffectData")();
    }

    protected override void DestroySingleton()
    {
        // A script that still holds this component would keep these alive, and itself with them.
        mFightRoundSandBox = mTargetTable = null;
        BevTreeUpdateFunc = null;
        GetDamageResult = null;
        IsAllActorReady = null;
        DamageResultBuff = null;
        ActorEffect = null;
    }

    /// <summary>Starts the scripts' setup, and waits until it has succeeded or failed.</summary>
    public IEnumerator InitGameWrap()
    {
        // The script couldn't be loaded, so it would never set mInitState.
        if (!_isScripted)
        {
            FightBase.Instance!.LeaveGameLua(nameof(SceneCity));
            yield break;
        }
        _timeOut = StartRoutine(StartGameTimeOut(LongestStart));
        InitGameLogic();
        while (mInitState == FightInitState.None)
            yield return null;
    }

    /// <summary>Waits until the scripts say that the fight may begin: on a server, when all players have loaded.</summary>
    public IEnumerator LoadGameEndWrap()
    {
        LoadGameEnd();
        while (!mGameStart && mInitState == FightInitState.InitSucceed)
            yield return null;
        StopRoutine(_timeOut);
    }

    /// <summary>Gives up a fight on a server that hasn't begun after <paramref name="time"/> seconds.</summary>
    public IEnumerator StartGameTimeOut(float time)
    {
        yield return new Seconds(time);
        if (GameLogic.IsLocalMode())
            yield break;
        GameDebug.LogInfo(Tag, $"process time out {mGameStart}");
        if (mGameStart)
            yield break;
        mInitState = FightInitState.InitFailed;
        SetData("FightNetModeLeaveReason", LeftForTimeOut);
    }

    public bool IsSelfPlayer(string player) => GameLogic.IsLocalMode() || mDungeonType != DungeonType.TeamPve || player == mPlayerID;

    /// <summary>Shows a number over an actor. It is written to the data table, which the windows of the fight watch.</summary>
    /// <param name="type">1 for physical damage, 2 for magical damage, 3 for healing.</param>
    public void FightRoundHudText(int type, int val, ActorProcess actor, bool critical, bool showZero, object? param)
    {
        var number = LuaManager.Instance!.NewTable();
        number.Set("type", type);
        number.Set("val", val);
        number.Set("actorProcess", actor);
        number.Set("critical", critical);
        number.Set("showZero", showZero);
        if (param is not null)
            number.Set("param", param);
        SetData("FightUI/HudText", number);
    }

    public bool NoDamage() => FightConfig.Instance?.NoDeadMode == true;

    public void SetTeamCardData(int team, int state)
    {
        if (team == 1)
            mFightClientData.Team1CardState = state;
        else
            mFightClientData.Team2CardState = state;
    }
}
