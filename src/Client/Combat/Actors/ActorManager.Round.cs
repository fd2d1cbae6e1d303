using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Schema;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Client.Combat.Actors;

// Seats, teams and targets.
public sealed partial class ActorManager
{
    private const int LastFighter = 3;

    private IEnumerable<ActorProcess> Counting => GetActorList().Where(static actor => actor.IsGameLogicActor());

    private IEnumerable<ActorProcess> Targets => GetActorList().Where(static actor => actor.IsAITargetLogicActor());

    public ActorProcess? GetActorByTeamAndSeat(int team, int seat) => GetActorList().Find(actor => actor.GetTeam() == team && actor.GetSeat() == seat);

    /// <summary>Everybody of that type whom a blow can mean: all who don't duck.</summary>
    public List<ActorProcess> GetAllTargetActor(ACTOR_TYPE actorType) =>
        [.. Targets.Where(actor => actor.GetActorType() == actorType && !actor.m_buffLogic.HaveSpecialState(ActorSpecialState.AutoDefence))];

    /// <summary>The nearest one in front of a seat, or behind it.</summary>
    public ActorProcess? GetFixedActor(int seat, ACTOR_TYPE actorType, bool forward)
    {
        var step = forward ? -1 : 1;
        for (seat += step; forward ? seat >= 1 : seat <= LastFighter; seat += step)
        {
            if (At(seat, actorType) is { } actor)
                return actor;
        }
        return null;
    }

    /// <summary>Who is meant by a seat: a foe, or below 0 one of the own side. From an empty one the search goes to the front, then to the back.</summary>
    public ActorProcess? GetRoundAITarget(ActorProcess activeProcess, int seat)
    {
        var type = seat < 0 ? activeProcess.GetActorType() : FoeOf(activeProcess);
        seat = Math.Abs(seat);
        if ((At(seat, type) ?? GetFixedActor(seat, type, forward: true)) is { } target)
            return target;
        GameDebug.LogWarning(Tag, $"run here? no actor seat = {seat}");
        target = GetFixedActor(seat, type, forward: false);
        if (target is null)
            GameDebug.LogWarning(Tag, "targetActor == null");
        return target;
    }

    /// <summary>The fighter whom an assist or a weapon belongs to.</summary>
    public ActorProcess? GetLinkMainActor(ActorProcess assist)
    {
        if (!assist.IsAssist())
            return null;
        var (seat, seats) = (assist.GetBaseSeat(), GameDefine.MAX_ROUND_ACTOR_NUM);
        seat -= seat > seats ? seats : seats / 2;
        return GetActorList().Find(actor => actor.GetTeam() == assist.GetTeam() && actor.GetBaseSeat() == seat);
    }

    /// <summary>The foes in these seats duck, all but the one who is meant. Nobody else does.</summary>
    public void SetActorAutoDefence(List<int> list, ActorProcess activeProcess)
    {
        foreach (var actor in GetActorList())
        {
            var ducks = actor.GetActorType() == FoeOf(activeProcess) && list.Contains(actor.GetSeat()) && actor != activeProcess.GetAITargetActor();
            actor.SetAutoDefence(ducks ? 1 : 0);
        }
    }

    /// <summary>Fades those whom the type means.</summary>
    /// <param name="activeActorList">Those who act. Some types leave them, or their targets, as they are.</param>
    public void SetAllActorAlpha(float val, int type, List<ActorProcess> activeActorList)
    {
        var own = activeActorList is [.., var last] ? last.GetTeam() : 0;
        var other = own switch
        {
            0 => 0,
            1 => 2,
            _ => 1,
        };
        (int Spared, bool Acting, bool Targets)? kind = (SceneFadeEnum)type switch
        {
            SceneFadeEnum.SceneFadeTeam1 => (other, false, false),
            SceneFadeEnum.SceneFadeTeam2 => (own, false, false),
            SceneFadeEnum.SceneFadeTeamAll => (0, false, false),
            SceneFadeEnum.SceneFadeTeamSelf => (0, true, false),
            SceneFadeEnum.SceneFadeTeamTarget => (0, false, true),
            SceneFadeEnum.SceneFadeTeamSelfTarget => (0, true, true),
            SceneFadeEnum.SceneFadeTeamSelfTeam => (other, true, false),
            SceneFadeEnum.SceneFadeTeamTargetTeam => (own, false, true),
            _ => null,
        };
        if (kind is not { } who)
            return;
        foreach (var actor in Targets)
        {
            if (who.Spared != 0 && actor.GetTeam() == who.Spared)
                continue;
            var stays = (who.Acting && activeActorList.Contains(actor)) || (who.Targets && activeActorList.Exists(acting => acting.GetAITargetActor() == actor));
            var alpha = stays ? 1 : val;
            actor.m_visual.SetAlpha(alpha);
            if (alpha is 0 or 1)
                actor.m_visual.SetFootEffectVisible(alpha == 1);
        }
    }

    /// <summary>Everybody goes back to their place, but for those in the list.</summary>
    public void AllActorRunBack(List<ActorProcess>? list)
    {
        foreach (var actor in Counting)
        {
            if (list?.Contains(actor) != true)
                actor.RoundBlinkBack();
        }
    }

    /// <summary>Those behind a fallen seat get the next place in front. They take their new seats with <see cref="FixAllActorSeat"/>.</summary>
    public void ResetBornPoint(int team, int seat)
    {
        foreach (var actor in Counting)
        {
            if (actor.GetTeam() != team || actor.GetSeat() <= seat)
                continue;
            var index = GetTeamAliveNum(team, actor.GetSeat());
            actor.m_gameInfo.m_fixSeat = index + 1;
            actor.m_gameInfo.m_bornPos = GameLogic.GetRoundActorPos(team, index, assist: false);
        }
    }

    /// <summary>How many of a team stand in front of a seat.</summary>
    public int GetTeamAliveNum(int team, int seat) => Counting.Count(actor => actor.GetTeam() == team && actor.GetSeat() < seat);

    public void FixAllActorSeat()
    {
        foreach (var actor in GetActorList())
        {
            if (actor.m_gameInfo.m_fixSeat != 0)
                actor.m_gameInfo.m_seat = actor.m_gameInfo.m_fixSeat;
        }
    }

    /// <summary>Places those who are still to be made as their records say.</summary>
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

    /// <summary>Lets the winners of a team pose, and tells who they are.</summary>
    public List<Transform> PlayTeamWinPose(int team) =>
        [.. Counting.Where(actor => actor.GetTeam() == team && actor.PlayWinPose()).Select(static actor => actor.RenderTransform)];

    public void ResetAllActorState() => GetActorList().ForEach(static actor => actor.ResetRoundState());

    public void ClearAllActorBuffEffect() => GetActorList().ForEach(static actor => actor.m_stateManager.ClearBuffEffect());

    /// <summary>Whoever has no health left falls.</summary>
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

    private ActorProcess? At(int seat, ACTOR_TYPE type) => Targets.FirstOrDefault(actor => actor.GetActorType() == type && actor.GetSeat() == seat);

    private static ACTOR_TYPE FoeOf(ActorProcess actor) => actor.GetActorType() == AT_MultiNetAIPlayer ? AT_PKNetAIPlayer : AT_MultiNetAIPlayer;
}
