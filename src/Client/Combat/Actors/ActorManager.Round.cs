using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Schema;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Client.Combat.Actors;

// Seats, teams and targets.
public sealed partial class ActorManager
{
    private const int LastFighterSeat = 3;

    private IEnumerable<ActorProcess> Fighters => GetActorList().Where(static actor => actor.IsGameLogicActor());

    private IEnumerable<ActorProcess> Targets => GetActorList().Where(static actor => actor.IsAITargetLogicActor());

    public ActorProcess? GetActorByTeamAndSeat(int team, int seat) => GetActorList().Find(actor => actor.GetTeam() == team && actor.GetSeat() == seat);

    /// <summary>All actors of a type that can be aimed at, except those that duck.</summary>
    public List<ActorProcess> GetAllTargetActor(ACTOR_TYPE actorType) =>
        [.. Targets.Where(actor => actor.GetActorType() == actorType && !actor.m_buffLogic.HaveSpecialState(ActorSpecialState.AutoDefence))];

    /// <summary>The nearest actor of a type in front of a seat, or behind it.</summary>
    public ActorProcess? GetFixedActor(int seat, ACTOR_TYPE actorType, bool forward)
    {
        var actors = Targets.Where(actor => actor.GetActorType() == actorType);
        return forward
            ? actors.Where(actor => actor.GetSeat() >= 1 && actor.GetSeat() < seat).MaxBy(static actor => actor.GetSeat())
            : actors.Where(actor => actor.GetSeat() > seat && actor.GetSeat() <= LastFighterSeat).MinBy(static actor => actor.GetSeat());
    }

    /// <summary>
    /// The actor that a target seat stands for: an enemy, or with a negative number a member of the own team. If the seat is empty, the
    /// nearest actor in front of it counts, else the nearest behind it.
    /// </summary>
    public ActorProcess? GetRoundAITarget(ActorProcess activeProcess, int seat)
    {
        var type = seat < 0 ? activeProcess.GetActorType() : EnemyTypeOf(activeProcess);
        seat = Math.Abs(seat);
        if ((FindTarget(seat, type) ?? GetFixedActor(seat, type, forward: true)) is { } target)
            return target;
        GameDebug.LogWarning(Tag, $"run here? no actor seat = {seat}");
        target = GetFixedActor(seat, type, forward: false);
        if (target is null)
            GameDebug.LogWarning(Tag, "targetActor == null");
        return target;
    }

    /// <summary>The fighter that an assist or a weapon belongs to.</summary>
    public ActorProcess? GetLinkMainActor(ActorProcess assist)
    {
        if (!assist.IsAssist())
            return null;
        var (seat, seats) = (assist.GetBaseSeat(), GameDefine.MAX_ROUND_ACTOR_NUM);
        seat -= seat > seats ? seats : seats / 2;
        return GetActorList().Find(actor => actor.GetTeam() == assist.GetTeam() && actor.GetBaseSeat() == seat);
    }

    /// <summary>Lets the enemies in these seats duck, except the actor's own target. All other actors stop ducking.</summary>
    public void SetActorAutoDefence(List<int> list, ActorProcess activeProcess)
    {
        foreach (var actor in GetActorList())
        {
            var ducks = actor.GetActorType() == EnemyTypeOf(activeProcess) && list.Contains(actor.GetSeat()) && actor != activeProcess.GetAITargetActor();
            actor.SetAutoDefence(ducks ? 1 : 0);
        }
    }

    /// <summary>Sets the opacity of the actors that a fade type, a <see cref="SceneFadeEnum"/>, stands for.</summary>
    /// <param name="activeActorList">The acting actors. With some types they, or their targets, stay fully visible.</param>
    public void SetAllActorAlpha(float val, int type, List<ActorProcess> activeActorList)
    {
        var actingTeam = activeActorList is [.., var last] ? last.GetTeam() : 0;
        var otherTeam = actingTeam switch
        {
            0 => 0,
            1 => 2,
            _ => 1,
        };
        (int SparedTeam, bool SparesActing, bool SparesTargets)? rule = (SceneFadeEnum)type switch
        {
            SceneFadeEnum.SceneFadeTeam1 => (otherTeam, false, false),
            SceneFadeEnum.SceneFadeTeam2 => (actingTeam, false, false),
            SceneFadeEnum.SceneFadeTeamAll => (0, false, false),
            SceneFadeEnum.SceneFadeTeamSelf => (0, true, false),
            SceneFadeEnum.SceneFadeTeamTarget => (0, false, true),
            SceneFadeEnum.SceneFadeTeamSelfTarget => (0, true, true),
            SceneFadeEnum.SceneFadeTeamSelfTeam => (otherTeam, true, false),
            SceneFadeEnum.SceneFadeTeamTargetTeam => (actingTeam, false, true),
            _ => null,
        };
        if (rule is not { } fade)
            return;
        foreach (var actor in Targets)
        {
            if (fade.SparedTeam != 0 && actor.GetTeam() == fade.SparedTeam)
                continue;
            var isSpared = (fade.SparesActing && activeActorList.Contains(actor))
                || (fade.SparesTargets && activeActorList.Exists(acting => acting.GetAITargetActor() == actor));
            var alpha = isSpared ? 1 : val;
            actor.m_visual.SetAlpha(alpha);
            if (alpha is 0 or 1)
                actor.m_visual.SetFootEffectVisible(alpha == 1);
        }
    }

    /// <summary>Sends all fighters back to their places, except those in the list.</summary>
    public void AllActorRunBack(List<ActorProcess>? list)
    {
        foreach (var actor in Fighters)
        {
            if (list?.Contains(actor) != true)
                actor.RoundBlinkBack();
        }
    }

    /// <summary>
    /// Gives the fighters behind a fallen one the places in front of theirs. <see cref="FixAllActorSeat"/> then changes their seats.
    /// </summary>
    public void ResetBornPoint(int team, int seat)
    {
        foreach (var actor in Fighters)
        {
            if (actor.GetTeam() != team || actor.GetSeat() <= seat)
                continue;
            var index = GetTeamAliveNum(team, actor.GetSeat());
            actor.m_gameInfo.m_fixSeat = index + 1;
            actor.m_gameInfo.m_bornPos = GameLogic.GetRoundActorPos(team, index, assist: false);
        }
    }

    /// <summary>How many living fighters of a team sit in front of a seat.</summary>
    public int GetTeamAliveNum(int team, int seat) => Fighters.Count(actor => actor.GetTeam() == team && actor.GetSeat() < seat);

    public void FixAllActorSeat()
    {
        foreach (var actor in GetActorList())
        {
            if (actor.m_gameInfo.m_fixSeat != 0)
                actor.m_gameInfo.m_seat = actor.m_gameInfo.m_fixSeat;
        }
    }

    /// <summary>Sets the places in all records by their seats, except those of assists.</summary>
    public void FixGameBornPos()
    {
        foreach (var record in _records)
        {
            if (!record.IsAssist)
                record.m_bornPos = GameLogic.GetRoundActorPos(record.Team, record.Seat - 1, assist: false);
        }
    }

    public void ForceStand()
    {
        foreach (var actor in GetActorList())
        {
            actor.BroadcastActorUIActive(false);
            if (actor.IsGameLogicActor() && !actor.IsActorStand())
                actor.m_stateManager.SendStandByActionCommand();
        }
    }

    /// <summary>Lets the winners of a team pose, and returns who they are.</summary>
    public List<Transform> PlayTeamWinPose(int team) =>
        [.. Fighters.Where(actor => actor.GetTeam() == team && actor.PlayWinPose()).Select(static actor => actor.RenderTransform)];

    public void ResetAllActorState() => GetActorList().ForEach(static actor => actor.ResetRoundState());

    public void ClearAllActorBuffEffect() => GetActorList().ForEach(static actor => actor.m_stateManager.ClearBuffEffect());

    /// <summary>Lets all actors fall that have no health left.</summary>
    public void CheckAllActorDead()
    {
        foreach (var actor in GetActorList())
        {
            if (actor.IsActorDead())
                actor.SetActorDeadPhysics(1);
        }
    }

    public bool IsHaveAssistAttack() => GetActorList().Exists(static actor => actor.IsAssistAttack());

    public bool IsAllActorInStandAction() => GetActorList().TrueForAll(static actor => !actor.IsActive() || actor.IsActorStand());

    private ActorProcess? FindTarget(int seat, ACTOR_TYPE type) => Targets.FirstOrDefault(actor => actor.GetActorType() == type && actor.GetSeat() == seat);

    private static ACTOR_TYPE EnemyTypeOf(ActorProcess actor) => actor.GetActorType() == AT_MultiNetAIPlayer ? AT_PKNetAIPlayer : AT_MultiNetAIPlayer;
}
