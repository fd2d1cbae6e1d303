using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Actors;

// What an actor does in a round: its skills, its target and partners, and the way there and back.
public sealed partial class ActorProcess
{
    private enum WayBack
    {
        None,
        Run,
        Blink,
    }

    /// <summary>Where an assist appears, relative to its target: a little nearer to the camera.</summary>
    private static readonly Vector3 _besideTarget = new(0, 0, -0.1f);

    private readonly List<ActorProcess> _partners = [];
    private readonly List<int> _skills = [];
    private readonly HashSet<int> _recordedHp = [];
    private ActorProcess? _target;

    /// <summary>The row of the table ActorLink, a skill that several actors carry out together; 0 while the actor acts alone.</summary>
    private int _link;
    private int _attacks;
    private int _resultHp;
    private bool _winPose;
    private bool _isAssisting;

    /// <summary>How the actor returns to its place. It starts as soon as the actor stands.</summary>
    private WayBack _wayBack;
    private bool _isRunningBack;

    /// <summary>The seat that it was told to attack in this round.</summary>
    public int roundTargetAISeat { get; private set; }

    public void InstallAITargetActor(ActorProcess? target) => _target = target;

    public ActorProcess? GetAITargetActor() => _target;

    /// <param name="randomTarget">The seat of a new target, which the fight chooses first; 0 keeps the current target.</param>
    public Transform? GetAITargetTrans(int randomTarget)
    {
        if (randomTarget != 0)
            FightEvents.AITarget.Broadcast(this, randomTarget);
        return _target?.LogicTransform;
    }

    /// <summary>The transform of the fighter that this actor assists.</summary>
    public Transform? GetOwnerTrans() => ActorManager.Instance?.GetLinkMainActor(this)?.LogicTransform;

    public void AddLinkActor(ActorProcess process) => _partners.Add(process);

    public bool HaveLinkActor() => _partners.Count > 0;

    /// <summary>Call it when the actor has started its action: its partners may follow now.</summary>
    public void NotifyLinkAction()
    {
        foreach (var partner in _partners)
            partner.m_input.SetAutoRunWait(false);
    }

    /// <summary>Sets the skills that the actor shows in this round: those of a link, or those for its plain and special cards.</summary>
    public void SetRoundComboInfo(int linkID, int card, int s_card, int seat)
    {
        _link = linkID;
        roundTargetAISeat = seat;
        if (IsLinkCombo())
        {
            _skills.AddRange(GameLogic.GetSkillIDByActorLink(linkID, GetActorID()));
            m_input.SetAutoRunWaitTime(GameLogic.GetSkillDelayByActorLink(linkID, GetActorID()));
            return;
        }
        _skills.Clear();
        _skills.AddRange(m_gameInfo.IsWeapon ? [m_gameInfo.m_weaponSkillId] : GameLogic.GetSkillIDList(GetActorID(), card, s_card));
        m_input.SetAutoRunWaitTime(-1);
    }

    public bool IsLinkCombo() => _link > 0;

    /// <summary>
    /// The skill of the current attack. It is 0, with a warning, when the actor has attacked more often than it has skills.
    /// </summary>
    public int GetCurrentSkillID()
    {
        var index = IsLinkCombo() ? 0 : _attacks;
        if (index < _skills.Count)
            return _skills[index];
        GameDebug.LogWarning(Tag, $"no skill index = {index}");
        return 0;
    }

    public int GetCurrentCameraID() => IsLinkCombo() ? _link : GetCurrentSkillID();

    public void AddRoundAttackCount(int count) => _attacks += count;

    /// <summary>Sets the health that the actor has after this round. No hit takes it below that.</summary>
    public void SetRoundResultHp(int val) => _resultHp = val;

    public int GetRoundResultHP() => _resultHp;

    /// <summary>Returns false the first time that it is called with an index, then true.</summary>
    public bool IsRecordHp(int index) => !_recordedHp.Add(index);

    /// <summary>Marks the actor as an assist that takes part now. It leaves when it has nothing more to do.</summary>
    public void NotifyAssistAttack() => _isAssisting = true;

    public bool IsAssistAttack() => _isAssisting;

    /// <param name="dir">1 faces right, −1 left, 0 keeps the facing.</param>
    public void InitAssistAttackPos(Vector3 targetPos, int dir) =>
        m_stateManager.InitController(targetPos + _besideTarget, dir == 0 ? LogicTransform.Rotation : GameDefine.GetQuaternion(new(dir, 0)));

    public void RoundBlinkForward(Vector3 pos)
    {
        m_stateManager.SendActionCommand(ActionNameDef.Blink);
        m_stateManager.InitController(GameDefine.GetBornPoint(pos with { Y = 0 }), m_gameInfo.m_bornDir);
    }

    /// <summary>Sends the actor back to its place as soon as it stands, with a run or from farther away with a blink.</summary>
    public void RoundBlinkBack()
    {
        if (!_active)
            GameDebug.LogWarning(Tag, "run here?");
        if (IsInRoundBornPoint())
            return;
        _wayBack = Math.Abs(m_gameInfo.m_bornPos.X - LogicTransform.Position.X) <= GameDefine.RUN_BLINK_DIS ? WayBack.Run : WayBack.Blink;
        _isRunningBack = false;
        UpdateRunBack();
    }

    public bool IsInRoundBornPoint() => IsActorStand()
        && Math.Abs(LogicTransform.Position.X - m_gameInfo.m_bornPos.X) <= 0.0001f
        && LogicTransform.Rotation.Near(m_gameInfo.m_bornDir);

    public bool IsRoundRunBack() => _isRunningBack || _wayBack != WayBack.None;

    public void ResetToBornPoint()
    {
        m_stateManager.InitController(GameDefine.GetBornPoint(m_gameInfo.m_bornPos), m_gameInfo.m_bornDir);
        m_visual.SetActorRenderOrder(GetUniqueID());
        m_visual.SetOrderEnable(false);
    }

    /// <summary>Plays "winpose" when the fight is over.</summary>
    public void SetWinPose() => _winPose = true;

    public bool PlayWinPose()
    {
        if (_winPose)
            m_stateManager.SendActionCommand(ActionNameDef.WinPose);
        return _winPose;
    }

    /// <summary>Resets the actor for a new round.</summary>
    public void ResetRoundState()
    {
        _target = null;
        _partners.Clear();
        m_input.ClearInputCommand(clearbuffer: true);
        ResetToBornPoint();
        m_stateManager.mSoundOdds = 1;
        _attacks = _link = _resultHp = 0;
        roundTargetAISeat = 0;
        _skills.Clear();
        m_visual.ResetActorColor();
        m_visual.SetAlpha(1);
        m_visual.SetFootEffectVisible(true);
    }

    private void UpdateAssist()
    {
        if (!_isAssisting || !IsActorActionEnd())
            return;
        _isAssisting = false;
        m_stateManager.ClearSpeed();
        ResetToBornPoint();
    }

    private void UpdateRunBack()
    {
        if (!IsActorStand())
            return;
        switch (_wayBack)
        {
            case WayBack.Run:
                _isRunningBack = true;
                m_stateManager.SetAutoTarget(m_gameInfo.m_bornPos, first: false);
                break;
            case WayBack.Blink:
                m_stateManager.SendActionCommand(ActionNameDef.Blink);
                ResetToBornPoint();
                break;
        }
        _wayBack = WayBack.None;
        if (!_isRunningBack || m_stateManager.mAutoMove)
            return;
        if (!_active)
            GameDebug.LogWarning(Tag, "run here?");
        _isRunningBack = false;
        ResetToBornPoint();
    }
}
