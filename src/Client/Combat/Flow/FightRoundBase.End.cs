using System.Collections;
using Zvk.Client.Combat.Actors;
using Zvk.Engine.Frame;

namespace Zvk.Client.Combat.Flow;

// Somebody falls, and with the last of a side the fight is decided.
public abstract partial class FightRoundBase
{
    /// <summary>The last blow is slow: at this pace, for so many real seconds.</summary>
    private const float SlowPace = 0.3f;
    private const float SlowSeconds = 1.6f;

    /// <summary>Seconds of the game until the winners may pose, after a slow end and after any other.</summary>
    private const float PoseAfterSlow = 0.58f;
    private const float PoseAfter = 0.1f;

    private const int Everybody = 999;

    /// <summary>The winners may pose now.</summary>
    public bool m_winTimeScaleEnd;

    /// <summary>There are winners.</summary>
    public bool m_haveWinPos;
    public float m_winPoseTime;

    /// <summary>Shows the last blow slowly.</summary>
    public bool m_slowGameEnd = true;

    protected override void ActorDeadImpl(ActorProcess process, int step)
    {
        if (step != (int)ActorDeath.Decided)
            return;
        var actors = ActorManager.Instance!;
        actors.ResetBornPoint(process.GetTeam(), process.GetSeat());
        if (actors.GetTeamAliveNum(process.GetTeam(), Everybody) != 0)
            return;
        SetData("FightWinActor", ChooseWinner(process.GetTeam())?.GetActorID() ?? 0);
        actors.ClearAllActorBuffEffect();
        if (m_slowGameEnd)
            FightEvents.ActorTimeScale.Broadcast(SlowPace, SlowSeconds);
        GoOnInSteps(PlayWinPos(m_slowGameEnd ? PoseAfterSlow : PoseAfter));
    }

    /// <summary>The last who has acted against the losers; whoever called an assist poses for it.</summary>
    private ActorProcess? ChooseWinner(int losers)
    {
        var actors = ActorManager.Instance!;
        ActorProcess? winner = null;
        foreach (var id in m_actionActorList)
        {
            if (actors.GetActorInfo(id) is not { } actor || actor.GetTeam() == losers)
                continue;
            var poses = actor.IsAssist() ? actors.GetLinkMainActor(actor) : actor;
            poses?.SetWinPose();
            winner = m_actionActorList.Count == 1 ? actor : poses;
        }
        if (winner is not null)
            return winner;
        winner = actors.GetActorByTeamAndSeat(losers == 1 ? 2 : 1, 1);
        winner?.SetWinPose();
        return winner;
    }

    private IEnumerator PlayWinPos(float delay)
    {
        m_haveWinPos = true;
        for (; delay > 0; delay -= Clock.Delta)
            yield return null;
        m_winTimeScaleEnd = true;
    }
}
