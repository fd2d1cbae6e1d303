using System.Collections;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Flow;

/// <summary>
/// The phases of a round. Scripts set the next one. While one lasts, the fight calls the script's function for it in each fixed step, such as
/// UpdateWaitCard.
/// </summary>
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
/// A fight in rounds, with cards. Scripts decide what happens. This class lets actors play their cards, points the camera at them, and ends
/// the fight when a team has fallen.
/// </summary>
public abstract partial class FightRoundBase : FightBase
{
    private const string Tag = "GamePlay";

    /// <summary>The speed with which the camera returns to the whole stage before an action.</summary>
    private const float ReadySpeed = 0.95f;

    private const float EffectPause = 0.1f;
    private const int EffectsPerFrame = 2;

    /// <summary>Sequences that continue in each fixed step, whatever the frame rate.</summary>
    private readonly List<IEnumerator> _stepSequences = [];
    private int _announcedRound = -1;
    private RoundStep _step;

    public static new FightRoundBase? Instance => FightBase.Instance as FightRoundBase;

    // Scripts keep the state of the round here. The camera follows the active actors, and fades treat them apart from the others.
    public List<ActorProcess> m_lastActorList = [];
    public List<ActorProcess> m_activeActorList = [];
    public List<ActorProcess> m_cardActorList = [];
    public CameraFightRound? m_roundCamera;
    public bool m_autoFight;

    /// <summary>Players can click idle actors. Scripts set it in each step in which that is so.</summary>
    public bool m_enableActorClick;
    public List<Transform> m_cameraAttackList = [];
    public List<Transform> m_cameraTargetList = [];
    public List<int> m_actorRunSequence = [];
    public List<int> m_actorWaitSequence = [];

    /// <summary>The ids of the actors that have acted in this round. The winners are chosen from them.</summary>
    public List<int> m_actionActorList = [];
    public float m_waitAssistUITime;

    /// <summary>The game time when the effects of a card began to load; 0 when they are loaded.</summary>
    public float m_resourceTime;

    /// <summary>How many seconds earlier than its table says the camera moves.</summary>
    public float m_cameraDelay;

    public RoundStep GetRoundStep() => _step;
    public void SetRoundStep(RoundStep step) => _step = step;

    /// <summary>Whether windows may show the state of the round.</summary>
    public bool EnableUpdateUI() => !IsRoomLeave() && _step is not (RoundStep.None or RoundStep.WinPose or RoundStep.GameEnd);

    public int GetSelfTeam() => FightLuaLogic.Instance!.mSelfTeam;

    public bool IsShowUITeam(int team, string? player) => FightLuaLogic.Instance!.RecordFight
        || (team == GetSelfTeam() && (string.IsNullOrEmpty(player) || FightLuaLogic.Instance.IsSelfPlayer(player)));

    /// <summary>Whether nobody acts, and no result has to be shown.</summary>
    public bool CanShowUseCardResult() => _step == RoundStep.WaitRoundEnd && m_activeActorList.Count == 0 && !FightLuaLogic.Instance!.mUseCardResult;

    /// <summary>Starts a new round: all actors return to their places.</summary>
    public void ChangeGameStateWrap(int round, int team) => StartInSteps(ChangeGameState(round, team));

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

    /// <summary>Prepares the next action: resets the camera and loads the effects of the acting actors.</summary>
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
        var running = _stepSequences.Count;
        Handler(_step)?.Invoke(delta);
        // After the script's function, which would otherwise never run in the step RoundStart. Sequences that it has just started wait for
        // the next step.
        for (var i = 0; running > 0; running--)
        {
            if (_stepSequences[i].MoveNext())
                i++;
            else
                _stepSequences.RemoveAt(i);
        }
    }

    protected override void LateUpdateImpl(float delta)
    {
        if (m_enableActorClick)
            CheckActorClick();
    }

    /// <param name="sequence">Continues after each yield in the next step.</param>
    private void StartInSteps(IEnumerator sequence)
    {
        if (sequence.MoveNext())
            _stepSequences.Add(sequence);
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
        GameDebug.LogInfo("GameLogic", $"Effects began to load at {m_resourceTime} s");
        yield return EffectPoolManager.Instance!.InitPoolInFight(async: true, EffectPause, EffectsPerFrame);
        GameDebug.LogInfo("GameLogic", $"Effects were ready after {GameTime.time - m_resourceTime} s");
        m_resourceTime = 0;
    }
}
