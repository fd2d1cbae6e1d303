using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;

namespace Zvk.Client.Combat.Actors;

/// <summary>The phases of an actor's death. Fights and scripts get an event for each.</summary>
internal enum ActorDeath
{
    Recovered = -1,

    /// <summary>Its health is gone, but it still stands.</summary>
    Decided = 0,
    Falls = 1,
    Over = 2,
}

// An actor dies twice: first for the rules ("logic"), then visibly ("physics").
public sealed partial class ActorProcess
{
    /// <summary>What players have seen of a death so far.</summary>
    private enum Fall
    {
        None,
        TurnsWhite,
        LiesDown,
        Over,
    }

    private const float DeadFreeze = 10;

    /// <summary>Seconds after which the display over the head is hidden.</summary>
    private const float HeadHideDelay = 0.6f;

    private Fall _fall;
    private float _whiteLeft;
    private float _headHideLeft;
    private bool _deadForLogic;
    private bool _deadForPhysics;

    private bool IsGone => _deadForLogic && _deadForPhysics;

    /// <summary>Whether the actor has no health left. It may still stand.</summary>
    public bool IsActorDead() => m_buffLogic.IsDead();

    public bool IsDeadEnd() => _fall == Fall.Over;

    /// <summary>The actor is dead for the rules. It stands until <see cref="SetActorDeadPhysics"/> lets it fall.</summary>
    public void NotifyActorDead()
    {
        if (_deadForLogic)
            return;
        _deadForLogic = true;
        m_buffLogic.SetCurHp(0);
        m_buffLogic.ClearAllBuffLogic();
        BroadcastActorUIActive(false);
        _target = null;
        _partners.Clear();
        Report(ActorDeath.Decided);
    }

    /// <summary>Lets the actor fall visibly. Its seat becomes free, and its place is off stage from now on.</summary>
    /// <param name="deadType">0: gone at once. 1: turns white and lies down. 2: sits down and stays.</param>
    public void SetActorDeadPhysics(int deadType)
    {
        if (_deadForPhysics)
            return;
        _deadForPhysics = true;
        var seat = GetSeat();
        m_gameInfo.m_seat = m_gameInfo.m_fixSeat = 0;
        m_gameInfo.m_bornPos = GameLogic.GetRoundActorPos(GetTeam(), -1, assist: false);
        Report(ActorDeath.Falls);
        m_stateManager.ClearAllState();
        m_stateManager.StopAutoMove();
        FightLuaLogic.Instance?.ActorEffect?.Invoke(this);
        switch (deadType)
        {
            case 0:
                EndDeath(leaves: true);
                break;
            case 1:
                (_fall, _whiteLeft) = (Fall.TurnsWhite, m_visual.NotifyActorDeadColor());
                m_stateManager.mActorFreeze.NotifyFreeze(0, DeadFreeze, freezeMotion: true);
                m_stateManager.ChangeState<ActorStateDead>();
                break;
            case 2:
                // Only the actor in the first seat is heard.
                if (seat != 1)
                    m_stateManager.mLoseSound = false;
                LieDown(ActionNameDef.Lose, leaves: false);
                break;
        }
    }

    /// <summary>Ends the death if the animation that has just ended was its last. Returns whether it was.</summary>
    public bool CheckDeadAnimEnd(string action)
    {
        if (_fall != Fall.LiesDown)
            return false;
        var dead = action.Contains(ActionNameDef.Dead, StringComparison.Ordinal);
        if (!dead && !action.Contains(ActionNameDef.Lose, StringComparison.Ordinal))
            return false;
        EndDeath(leaves: dead);
        return true;
    }

    /// <summary>Brings the actor back to life. Scripts give it a seat and a place.</summary>
    public void NotifyActorRecover(int hp)
    {
        _fall = Fall.None;
        m_buffLogic.SetCurHp(hp);
        _deadForLogic = _deadForPhysics = false;
        m_visual.SetFootEffectVisible(true);
        m_visual.ResetActorColor();
        Report(ActorDeath.Recovered);
    }

    /// <summary>Shows the display over the actor's head, or hides it after a moment. Assists have none.</summary>
    public void BroadcastActorUIActive(bool active)
    {
        if (IsAssist())
            return;
        if (active)
        {
            _headHideLeft = 0;
            FightEvents.HeadVisible(GetUniqueID()).Broadcast(true);
        }
        else if (_headHideLeft == 0)
        {
            _headHideLeft = HeadHideDelay;
        }
    }

    private void UpdateDeath(float delta)
    {
        if (_fall != Fall.TurnsWhite || (_whiteLeft -= delta) > 0)
            return;
        LieDown(ActionNameDef.Dead, leaves: true);
        m_visual.ResetActorColor();
    }

    private void UpdateHead(float delta)
    {
        if (_headHideLeft == 0 || (_headHideLeft -= delta) > 0)
            return;
        _headHideLeft = 0;
        FightEvents.HeadVisible(GetUniqueID()).Broadcast(false);
    }

    /// <summary>
    /// Plays the last animation of a death. Without that animation the death ends at once: nothing else would end it, and the fight would
    /// wait forever.
    /// </summary>
    private void LieDown(string action, bool leaves)
    {
        _fall = Fall.LiesDown;
        if (!m_stateManager.SendActionCommand(action) || m_stateManager.IsAnimationFinish(1))
            EndDeath(leaves);
    }

    /// <param name="leaves">Moves the actor to its place off stage.</param>
    private void EndDeath(bool leaves)
    {
        Report(ActorDeath.Over);
        _fall = Fall.Over;
        if (!leaves)
            return;
        m_visual.SetFootEffectVisible(false);
        m_stateManager.SendStandByActionCommand();
        ResetToBornPoint();
    }

    private void Report(ActorDeath step) => FightEvents.ActorDead.Broadcast(GetUniqueID(), (int)step);
}
