using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Sound;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

// What the camera looks at while somebody acts, and stories, for which everybody waits.
public abstract partial class FightRoundBase
{
    private const float SpecialFade = 0.1f;
    private const float SpecialDelay = 0.2f;
    private const float SpecialMusic = 0.5f;

    /// <summary>How a skill is to be seen; each entry counts once, in its time.</summary>
    private List<CameraInfo> _views = [];
    private readonly List<bool> _seen = [];
    private float _viewTime;

    /// <summary>While this one runs to its target, the camera waits.</summary>
    private ActorProcess? _runner;

    // Special actions: when they show, where the round goes on, what for, and whether the others fade.
    public float m_specialShowDelay;
    public RoundStep m_specialRecordStep;
    public int m_specialTiming;
    public bool m_specialFade;

    /// <summary>The camera goes back to the whole stage.</summary>
    public void ClearCameraTarget(float speed)
    {
        ClearActorCamera();
        m_cameraAttackList.Clear();
        m_cameraTargetList.Clear();
        m_roundCamera?.SetParamList(m_cameraAttackList, m_cameraTargetList, 1, 0, 0, 0, 0, left: true, speed);
    }

    /// <summary>What the camera follows of an acting actor, found by its transform; null when it doesn't act.</summary>
    /// <param name="kind">1: itself. 2: whom it aims at.</param>
    public Transform? GetCameraTransform(int kind, Transform? findTrans)
    {
        foreach (var actor in m_activeActorList)
        {
            var found = kind switch
            {
                1 => actor.LogicTransform,
                2 => actor.GetAITargetTrans(0),
                _ => null,
            };
            if (actor.LogicTransform == findTrans)
                return found;
        }
        return null;
    }

    /// <summary>Those who act are about to show something, and the fight waits for it. False when nobody acts.</summary>
    /// <param name="time">Until then.</param>
    public bool TryPlaySpecialAction(bool fade, float time)
    {
        if (!GameDefine.g_ShowFightProcess)
            m_activeActorList.Clear();
        if (m_activeActorList.Count == 0)
            return false;
        (mStoryPlay, m_specialFade, m_specialShowDelay) = (true, fade, time + SpecialDelay);
        if (fade)
            Actions.Tracks.ShowEvents.ActorFade.Broadcast(false, SpecialFade, (int)SceneFadeEnum.SceneFadeTeamSelfTeam);
        return true;
    }

    public void StartSpecialAction(int timing)
    {
        if (!mStoryPlay)
            return;
        if (_step != RoundStep.SpecialAction)
            m_specialRecordStep = _step;
        m_specialTiming = timing;
        _step = RoundStep.SpecialAction;
        SoundManager.Instance?.ChangeMusicVolume(SpecialMusic);
        m_roundCamera?.SetParamList([.. m_activeActorList.Select(static actor => actor.RenderTransform)], [], 0.9f, 0, 0, 0, 0.5f, left: true, 1);
    }

    private void ClearActorCamera()
    {
        _views = [];
        _seen.Clear();
        (_viewTime, _runner) = (0, null);
    }

    /// <summary>The first of those who act decides how all are seen.</summary>
    private void PointCamera(ActorProcess actor)
    {
        _views = GameLogic.GetSkillCameraInfo(actor.m_gameInfo.IsWeapon ? actor.m_gameInfo.m_weaponSkillId : actor.GetCurrentCameraID());
        _seen.Clear();
        _seen.AddRange(Enumerable.Repeat(false, _views.Count));
        _runner = (actor.IsLinkCombo() ? actor.HaveLinkActor() : !actor.IsAssist()) ? actor : null;
    }

    private void UpdateActorCamera(float delta)
    {
        if (_runner is { m_stateManager.mAutoMove: true })
            return;
        _viewTime += delta;
        for (var i = 0; i < _views.Count; i++)
        {
            if (_seen[i] || _views[i].Time - m_cameraDelay > _viewTime)
                continue;
            _seen[i] = true;
            Look(_views[i]);
        }
    }

    private void Look(CameraInfo view)
    {
        m_cameraAttackList.Clear();
        m_cameraTargetList.Clear();
        var acting = view.Actor.Count == 0
            ? m_activeActorList.Take(1).ToList()
            : [.. view.Actor.SelectMany(id => m_activeActorList.Where(actor => actor.GetActorID() == id))];
        m_cameraAttackList.AddRange(acting.Select(static actor => actor.RenderTransform));
        var target = (acting.LastOrDefault() ?? m_activeActorList.FirstOrDefault())?.GetAITargetActor();
        if (target is not null && view.Single != 0)
            m_cameraTargetList.Add(target.RenderTransform);
        else if (target is not null)
            m_cameraTargetList.AddRange(ActorManager.Instance!.GetAllTargetActor(target.GetActorType()).Select(static actor => actor.RenderTransform));
        var whole = view.Fov <= 0;
        if (whole)
        {
            m_cameraAttackList.Clear();
            m_cameraTargetList.Clear();
        }
        var left = GameLogic.IsLeftTeam(FightLuaLogic.Instance!.mUseCardTeam);
        m_roundCamera?.SetParamList(m_cameraAttackList, m_cameraTargetList, whole ? 1 : view.Fov, view.XPer, view.XVal, view.YPer, view.YVal, left, 1);
    }
}
