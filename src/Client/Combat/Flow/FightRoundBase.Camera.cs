using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Sound;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Flow;

// The camera while actors act, and special actions, for which the fight waits.
public abstract partial class FightRoundBase
{
    // For special actions: the seconds in which other actors fade, the seconds until the action shows, and the share of the music's volume.
    private const float SpecialFade = 0.1f;
    private const float SpecialDelay = 0.2f;
    private const float SpecialMusic = 0.5f;

    /// <summary>The camera settings of the current skill. Each is applied once, at its time.</summary>
    private List<CameraInfo> _views = [];
    private readonly List<bool> _applied = [];
    private float _viewTime;

    /// <summary>The camera waits while this actor runs to its target.</summary>
    private ActorProcess? _runner;

    // Special actions: seconds until they show, the step to return to, when they show (for scripts), and whether the other actors fade.
    public float m_specialShowDelay;
    public RoundStep m_specialRecordStep;
    public int m_specialTiming;
    public bool m_specialFade;

    /// <summary>Lets the camera return to the whole stage.</summary>
    public void ClearCameraTarget(float speed)
    {
        ClearActorCamera();
        m_cameraAttackList.Clear();
        m_cameraTargetList.Clear();
        m_roundCamera?.SetParamList(m_cameraAttackList, m_cameraTargetList, 1, 0, 0, 0, 0, left: true, speed);
    }

    /// <summary>
    /// The transform to follow for an acting actor, which is found by its own transform. Null when the actor isn't acting.
    /// </summary>
    /// <param name="kind">1 for the actor itself, 2 for its target.</param>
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

    /// <summary>Announces a special action of the acting actors. The fight waits for it. Returns false when nobody is acting.</summary>
    /// <param name="time">Seconds until it begins.</param>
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
        _applied.Clear();
        (_viewTime, _runner) = (0, null);
    }

    /// <summary>Loads the camera settings for the skill of an actor, the first of those who act. They count for all of them.</summary>
    private void PointCamera(ActorProcess actor)
    {
        _views = GameLogic.GetSkillCameraInfo(actor.m_gameInfo.IsWeapon ? actor.m_gameInfo.m_weaponSkillId : actor.GetCurrentCameraID());
        _applied.Clear();
        _applied.AddRange(Enumerable.Repeat(false, _views.Count));
        _runner = (actor.IsLinkCombo() ? actor.HaveLinkActor() : !actor.IsAssist()) ? actor : null;
    }

    private void UpdateActorCamera(float delta)
    {
        if (_runner is { m_stateManager.mAutoMove: true })
            return;
        _viewTime += delta;
        for (var i = 0; i < _views.Count; i++)
        {
            if (_applied[i] || _views[i].Time - m_cameraDelay > _viewTime)
                continue;
            _applied[i] = true;
            ApplyView(_views[i]);
        }
    }

    private void ApplyView(CameraInfo view)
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
        var showsAll = view.Fov <= 0;
        if (showsAll)
        {
            m_cameraAttackList.Clear();
            m_cameraTargetList.Clear();
        }
        var left = GameLogic.IsLeftTeam(FightLuaLogic.Instance!.mUseCardTeam);
        m_roundCamera?.SetParamList(m_cameraAttackList, m_cameraTargetList, showsAll ? 1 : view.Fov, view.XPer, view.XVal, view.YPer, view.YVal, left, 1);
    }
}
