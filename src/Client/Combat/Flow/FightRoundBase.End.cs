using System.Collections;
using Zvk.Client.Combat.Actors;
using Zvk.Engine.Frame;

namespace Zvk.Client.Combat.Flow;

// The deaths of actors, and the end of the fight when a team has lost its last fighter.
public abstract partial class FightRoundBase
{
    /// <summary>Time scale and length, in real seconds, of the slow motion after the last hit.</summary>
    private const float SlowTimeScale = 0.3f;
    private const float SlowSeconds = 1.6f;

    /// <summary>Seconds of game time until the winners may pose, after slow motion and without it.</summary>
    private const float PoseAfterSlow = 0.58f;
    private const float PoseAfter = 0.1f;

    /// <summary>A seat behind all others.</summary>
    private const int LastSeat = 999;

    /// <summary>The winners may pose now.</summary>
    public bool m_winTimeScaleEnd;

    /// <summary>A team has won.</summary>
    public bool m_haveWinPos;
    public float m_winPoseTime;

    /// <summary>Show the last hit in slow motion.</summary>
    public bool m_slowGameEnd = true;

    protected override void ActorDeadImpl(ActorProcess process, int step)
    {
        if (step != (int)ActorDeath.Decided)
            return;
        var actors = ActorManager.Instance!;
        actors.ResetBornPoint(process.GetTeam(), process.GetSeat());
        if (actors.GetTeamAliveNum(process.GetTeam(), LastSeat) != 0)
            return;
        SetData("FightWinActor", ChooseWinner(process.GetTeam())?.GetActorID() ?? 0);
        actors.ClearAllActorBuffEffect();
        if (m_slowGameEnd)
            FightEvents.ActorTimeScale.Broadcast(SlowTimeScale, SlowSeconds);
        StartInSteps(PlayWinPos(m_slowGameEnd ? PoseAfterSlow : PoseAfter));
    }

    /// <summary>
    /// Marks those who will pose: all winners who have acted in this round, with fighters in place of their assists, or else the one in the
    /// first seat. Returns the last of them, or an assist that was the only one to act.
    /// </summary>
    private ActorProcess? ChooseWinner(int losingTeam)
    {
        var actors = ActorManager.Instance!;
        ActorProcess? winner = null;
        foreach (var id in m_actionActorList)
        {
            if (actors.GetActorInfo(id) is not { } actor || actor.GetTeam() == losingTeam)
                continue;
            var posingActor = actor.IsAssist() ? actors.GetLinkMainActor(actor) : actor;
            posingActor?.SetWinPose();
            winner = m_actionActorList.Count == 1 ? actor : posingActor;
        }
        if (winner is not null)
            return winner;
        winner = actors.GetActorByTeamAndSeat(losingTeam == 1 ? 2 : 1, 1);
        winner?.SetWinPose();
        return winner;
    }

    private IEnumerator PlayWinPos(float delay)
    {
        m_haveWinPos = true;
        // Not GameTime.deltaTime: in slow motion it is shorter than a step.
        for (; delay > 0; delay -= Clock.Delta)
            yield return null;
        m_winTimeScaleEnd = true;
    }
}
