using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Actors;

// What an actor has to do in a round, with whom, and its way there and back.
public sealed partial class ActorProcess
{
    private enum WayBack
    {
        None,
        Run,
        Blink,
    }

    /// <summary>Assists stand a little nearer to the camera than whom they help.</summary>
    private static readonly Vector3 _besideTarget = new(0, 0, -0.1f);

    private readonly List<ActorProcess> _partners = [];
    private readonly List<int> _skills = [];
    private readonly HashSet<int> _seenHp = [];
    private ActorProcess? _target;
    private int _link;
    private int _attacks;
    private int _resultHp;
    private bool _winPose;
    private bool _assists;

    /// <summary>Begins as soon as the actor stands.</summary>
    private WayBack _wayBack;
    private bool _runsBack;

    /// <summary>The seat that it was told to attack in this round.</summary>
    public int roundTargetAISeat { get; private set; }

    public void InstallAITargetActor(ActorProcess? target) => _target = target;

    public ActorProcess? GetAITargetActor() => _target;

    /// <param name="randomTarget">Other than 0 asks the fight to choose one first.</param>
    public Transform? GetAITargetTrans(int randomTarget)
    {
        if (randomTarget != 0)
            FightEvents.AITarget.Broadcast(this, randomTarget);
        return _target?.LogicTransform;
    }

    /// <summary>The transform of the fighter whom this one assists.</summary>
    public Transform? GetOwnerTrans() => ActorManager.Instance?.GetLinkMainActor(this)?.LogicTransform;

    public void AddLinkActor(ActorProcess process) => _partners.Add(process);

    public bool HaveLinkActor() => _partners.Count > 0;

    /// <summary>The actor has begun its action, so its partners may follow.</summary>
    public void NotifyLinkAction()
    {
        foreach (var partner in _partners)
            partner.m_input.SetAutoRunWait(false);
    }

    /// <summary>Which skills it shows in this round: those of a link, or of so many plain and special cards.</summary>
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

    /// <summary>0, with a warning, when it has attacked more often than it has skills.</summary>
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

    /// <summary>The health that the round leaves it: no hit takes more.</summary>
    public void SetRoundResultHp(int val) => _resultHp = val;

    public int GetRoundResultHP() => _resultHp;

    /// <summary>False the first time that it is asked.</summary>
    public bool IsRecordHp(int index) => !_seenHp.Add(index);

    /// <summary>The actor comes to help, and leaves when it has nothing more to do.</summary>
    public void NotifyAssistAttack() => _assists = true;

    public bool IsAssistAttack() => _assists;

    /// <param name="dir">0 leaves it as it faces.</param>
    public void InitAssistAttackPos(Vector3 targetPos, int dir) =>
        m_stateManager.InitController(targetPos + _besideTarget, dir == 0 ? LogicTransform.Rotation : GameDefine.GetQuaternion(new(dir, 0)));

    public void RoundBlinkForward(Vector3 pos)
    {
        m_stateManager.SendActionCommand(ActionNameDef.Blink);
        m_stateManager.InitController(GameDefine.GetBornPoint(pos with { Y = 0 }), m_gameInfo.m_bornDir);
    }

    /// <summary>Back to its place in the line as soon as it stands: on foot, or from farther away in a blink.</summary>
    public void RoundBlinkBack()
    {
        if (!_active)
            GameDebug.LogWarning(Tag, "run here?");
        if (IsInRoundBornPoint())
            return;
        _wayBack = Math.Abs(m_gameInfo.m_bornPos.X - LogicTransform.Position.X) <= GameDefine.RUN_BLINK_DIS ? WayBack.Run : WayBack.Blink;
        _runsBack = false;
        UpdateRunBack();
    }

    public bool IsInRoundBornPoint() => IsActorStand()
        && Math.Abs(LogicTransform.Position.X - m_gameInfo.m_bornPos.X) <= 0.0001f
        && LogicTransform.Rotation.Near(m_gameInfo.m_bornDir);

    public bool IsRoundRunBack() => _runsBack || _wayBack != WayBack.None;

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

    /// <summary>A new round begins.</summary>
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
        if (!_assists || !IsActorActionEnd())
            return;
        _assists = false;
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
                _runsBack = true;
                m_stateManager.SetAutoTarget(m_gameInfo.m_bornPos, first: false);
                break;
            case WayBack.Blink:
                m_stateManager.SendActionCommand(ActionNameDef.Blink);
                ResetToBornPoint();
                break;
        }
        _wayBack = WayBack.None;
        if (!_runsBack || m_stateManager.mAutoMove)
            return;
        if (!_active)
            GameDebug.LogWarning(Tag, "run here?");
        _runsBack = false;
        ResetToBornPoint();
    }
}
