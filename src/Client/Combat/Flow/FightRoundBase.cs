using System.Collections;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Flow;

/// <summary>The steps of a round. Scripts say which one follows.</summary>
public enum RoundStep
{
    None = 0,
    SpecialAction = 1,
    RoundStart = 2,
    RoundBuff = 3,
    WaitCard = 4,
    OneShow = 5,
    OneStart = 6,
    WaitBulletEnd = 7,
    WaitOneEnd = 8,
    WaitRoundEnd = 9,
    RoundEnd = 10,
    WinPose = 11,
    GameEnd = 12,
}

/// <summary>
/// A fight in rounds, with cards. Scripts decide; here actors do what their cards say, the camera looks at them, and the fight ends when a
/// side has fallen.
/// </summary>
public abstract partial class FightRoundBase : FightBase
{
    private const string Tag = "GamePlay";

    /// <summary>How fast the camera goes back to the whole stage before somebody acts.</summary>
    private const float ReadySpeed = 0.95f;

    private const float EffectPause = 0.1f;
    private const int EffectsInFrame = 2;

    /// <summary>What the fight has begun and goes on with in each step, whatever frames come between.</summary>
    private readonly List<IEnumerator> _underWay = [];
    private int _announcedRound = -1;
    private RoundStep _step;

    public static new FightRoundBase? Instance => FightBase.Instance as FightRoundBase;

    // Scripts keep here what they know of the round. Those who act are looked at, and fade the others.
    public List<ActorProcess> m_lastActorList = [];
    public List<ActorProcess> m_activeActorList = [];
    public List<ActorProcess> m_cardActorList = [];
    public CameraFightRound? m_roundCamera;
    public bool m_autoFight;

    /// <summary>For one step: players can touch those who have nothing to do.</summary>
    public bool m_enableActorClick;
    public List<Transform> m_cameraAttackList = [];
    public List<Transform> m_cameraTargetList = [];
    public List<int> m_actorRunSequence = [];
    public List<int> m_actorWaitSequence = [];

    /// <summary>Who has acted in this round; one of them has won if the others fall.</summary>
    public List<int> m_actionActorList = [];
    public float m_waitAssistUITime;

    /// <summary>Since when the effects of a card load; 0 when they are there.</summary>
    public float m_resourceTime;

    /// <summary>The camera moves so many seconds earlier than its table says.</summary>
    public float m_cameraDelay;

    public RoundStep GetRoundStep() => _step;
    public void SetRoundStep(RoundStep step) => _step = step;

    /// <summary>Windows may show the round.</summary>
    public bool EnableUpdateUI() => !IsRoomLeave() && _step is not (RoundStep.None or RoundStep.WinPose or RoundStep.GameEnd);

    public int GetSelfTeam() => FightLuaLogic.Instance!.mSelfTeam;

    public bool IsShowUITeam(int team, string? player) => FightLuaLogic.Instance!.RecordFight
        || (team == GetSelfTeam() && (string.IsNullOrEmpty(player) || FightLuaLogic.Instance.IsSelfPlayer(player)));

    /// <summary>Nobody acts, and nothing has to be shown.</summary>
    public bool CanShowUseCardResult() => _step == RoundStep.WaitRoundEnd && m_activeActorList.Count == 0 && !FightLuaLogic.Instance!.mUseCardResult;

    /// <summary>A new round: everybody goes back to their place.</summary>
    public void ChangeGameStateWrap(int round, int team) => GoOnInSteps(ChangeGameState(round, team));

    public IEnumerator ChangeGameState(int round, int team)
    {
        FightEvents.BackgroundCamera.Broadcast(true);
        GameDebug.LogInfo(Tag, $"ChangeGameState : {round} : {team}");
        _step = RoundStep.RoundStart;
        foreach (var actor in m_actorRunSequence)
            GameDebug.LogWarning(Tag, actor);
        m_actorRunSequence.Clear();
        m_actionActorList.Clear();
        yield return null;
        _step = RoundStep.RoundBuff;
        ActorManager.Instance!.AllActorRunBack(null);
        if (round == _announcedRound)
            yield break;
        _announcedRound = round;
        FightEvents.GameRound.Broadcast(round);
    }

    /// <summary>Makes ready what the acting ones are going to show.</summary>
    public void RunOneActorCommandWrap() => StartRoutine(RunOneActorCommand());

    protected override void InitImpl()
    {
        Listen(FightEvents.ActorAlpha, SetActorAlpha);
        Listen(FightEvents.AITarget, SetActorAITarget);
        mWindowName = "FightRound";
    }

    protected override void InstallImpl() => m_roundCamera = SceneFight.Instance!.mFightCamera.Get<CameraFightRound>();
    protected override void StartImpl() => FightLuaLogic.Instance!.FightRoundBaseStartImpl();
    protected override void PlayStoryImpl(int id) => StartSpecialAction(0);
    protected override void UpdateRenderImpl(float delta) => UpdateActorCamera(delta);

    protected override void UpdateLogicImpl(float delta)
    {
        m_enableActorClick = false;
        var begun = _underWay.Count;
        Handler(_step)?.Invoke(delta);
        // After the script, or it would never hear that a round starts. What it has begun just now waits for the next step.
        for (; begun > 0; begun--)
        {
            if (!_underWay[begun - 1].MoveNext())
                _underWay.RemoveAt(begun - 1);
        }
    }

    protected override void LateUpdateImpl(float delta)
    {
        if (m_enableActorClick)
            CheckActorClick();
    }

    /// <param name="moment">Yields for a step.</param>
    private void GoOnInSteps(IEnumerator moment)
    {
        if (moment.MoveNext())
            _underWay.Add(moment);
    }

    private static Action<float>? Handler(RoundStep step)
    {
        var scripts = FightLuaLogic.Instance!;
        return step switch
        {
            RoundStep.SpecialAction => scripts.UpdateSpecialAction,
            RoundStep.RoundStart => scripts.UpdateRoundStart,
            RoundStep.RoundBuff => scripts.UpdateRoundBuff,
            RoundStep.WaitCard => scripts.UpdateWaitCard,
            RoundStep.OneShow => scripts.UpdateOneShow,
            RoundStep.OneStart => scripts.UpdateOneStart,
            RoundStep.WaitBulletEnd => scripts.UpdateWaitBulletEnd,
            RoundStep.WaitOneEnd => scripts.UpdateWaitOneEnd,
            RoundStep.WaitRoundEnd => scripts.UpdateWaitRoundEnd,
            RoundStep.RoundEnd => scripts.UpdateRoundEnd,
            RoundStep.WinPose => scripts.UpdateWinPose,
            RoundStep.GameEnd => scripts.UpdateGameEnd,
            _ => null,
        };
    }

    private IEnumerator RunOneActorCommand()
    {
        ClearCameraTarget(ReadySpeed);
        _step = RoundStep.OneShow;
        if (GameDefine.g_LoadEffectType is 2 or 3)
            m_activeActorList.ForEach(static actor => actor.PreLoadEffectResource());
        m_resourceTime = GameTime.time;
        yield return EffectPoolManager.Instance!.InitPoolInFight(async: true, EffectPause, EffectsInFrame);
        GameDebug.LogInfo("GameLogic", $"Effects were ready after {GameTime.time - m_resourceTime} s");
        m_resourceTime = 0;
    }
}
