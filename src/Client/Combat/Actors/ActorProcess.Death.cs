using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;

namespace Zvk.Client.Combat.Actors;

/// <summary>How far an actor has come with dying. Fights and scripts hear of each.</summary>
internal enum ActorDeath
{
    Recovered = -1,

    /// <summary>Its health is gone, but it still stands.</summary>
    Decided = 0,
    Falls = 1,
    Over = 2,
}

// Dying happens twice: first for the rules, then to be seen.
public sealed partial class ActorProcess
{
    /// <summary>How much of a death players have seen.</summary>
    private enum Fall
    {
        None,
        TurnsWhite,
        LiesDown,
        Over,
    }

    private const float DeadFreeze = 10;

    /// <summary>What stands over the head stays for a moment.</summary>
    private const float HeadStays = 0.6f;

    private Fall _fall;
    private float _whiteLeft;
    private float _headLeft;
    private bool _deadForLogic;
    private bool _deadForPhysics;

    private bool IsGone => _deadForLogic && _deadForPhysics;

    /// <summary>It has no health left, whether anybody has seen it or not.</summary>
    public bool IsActorDead() => m_buffLogic.IsDead();

    public bool IsDeadEnd() => _fall == Fall.Over;

    /// <summary>The actor is dead for the rules. It still stands.</summary>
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
        Tell(ActorDeath.Decided);
    }

    /// <summary>Players see the actor fall. Its seat is free, and its place is off stage.</summary>
    /// <param name="deadType">0: gone at once. 1: turns white and lies down. 2: sits down and stays.</param>
    public void SetActorDeadPhysics(int deadType)
    {
        if (_deadForPhysics)
            return;
        _deadForPhysics = true;
        var seat = GetSeat();
        m_gameInfo.m_seat = m_gameInfo.m_fixSeat = 0;
        m_gameInfo.m_bornPos = GameLogic.GetRoundActorPos(GetTeam(), -1, assist: false);
        Tell(ActorDeath.Falls);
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
                // One voice is enough.
                if (seat != 1)
                    m_stateManager.mLoseSound = false;
                LieDown(ActionNameDef.Lose, leaves: false);
                break;
        }
    }

    /// <summary>True when it was the animation that ends a death.</summary>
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

    /// <summary>Lives again. Scripts give it a seat and a place.</summary>
    public void NotifyActorRecover(int hp)
    {
        _fall = Fall.None;
        m_buffLogic.SetCurHp(hp);
        _deadForLogic = _deadForPhysics = false;
        m_visual.SetFootEffectVisible(true);
        m_visual.ResetActorColor();
        Tell(ActorDeath.Recovered);
    }

    /// <summary>Shows or hides what stands over its head. Assists have nothing there.</summary>
    public void BroadcastActorUIActive(bool active)
    {
        if (IsAssist())
            return;
        if (active)
        {
            _headLeft = 0;
            FightEvents.HeadVisible(GetUniqueID()).Broadcast(true);
        }
        else if (_headLeft == 0)
        {
            _headLeft = HeadStays;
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
        if (_headLeft == 0 || (_headLeft -= delta) > 0)
            return;
        _headLeft = 0;
        FightEvents.HeadVisible(GetUniqueID()).Broadcast(false);
    }

    /// <summary>Without an animation for it nothing would ever end the death, and the fight would wait.</summary>
    private void LieDown(string action, bool leaves)
    {
        _fall = Fall.LiesDown;
        if (!m_stateManager.SendActionCommand(action) || m_stateManager.IsAnimationFinish(1))
            EndDeath(leaves);
    }

    /// <param name="leaves">To its place off stage.</param>
    private void EndDeath(bool leaves)
    {
        Tell(ActorDeath.Over);
        _fall = Fall.Over;
        if (!leaves)
            return;
        m_visual.SetFootEffectVisible(false);
        m_stateManager.SendStandByActionCommand();
        ResetToBornPoint();
    }

    private void Tell(ActorDeath step) => FightEvents.ActorDead.Broadcast(GetUniqueID(), (int)step);
}
