/*
 * Applies a hit to one actor: it changes health, shows the numbers, picks the action the victim
 * plays and reports its death. InitActorCombat must run first, since the other instance methods
 * read the victim and the state manager it stores. HandleCombatInjure leads the work: ChangeHealth
 * runs only if the hit counts, then React sends the action that ReactionTo names, and last comes
 * the notice of death. Amounts carry a sign: below 1 is damage, 1 and above is healing.
 */
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>What a hit does to an actor.</summary>
public sealed class ActorCombatInjureLogic : CombatInjureLogic
{
    private const float HighLightSeconds = 0.2f;

    // The kinds of numbers over an actor's head.
    private const int Physical = 1;
    private const int Magical = 2;
    private const int Healing = 3;

    private ActorProcess _victim = null!;

    /// <summary>
    /// Has two effects: damage doesn't count, and the reaction becomes the defence action.
    /// </summary>
    private bool Ducks => _victim.m_buffLogic.HaveSpecialState(ActorSpecialState.AutoDefence);

    public void InitActorCombat(ActorProcess process) => (_victim, m_stateManager) = (process, process.m_stateManager);

    /// <summary>An actor without health can still be hit, until it falls.</summary>
    protected override bool EnableCombat(ActorProcess attack, ActionLogicData logicData) =>
        base.EnableCombat(attack, logicData) && _victim.EnableHurtForPhysics() && !_victim.m_buffLogic.HaveSpecialState(ActorSpecialState.Invincible);

    protected override bool EnableSoundAndEffect() => _victim.m_visual.IsActorVisible();

    /// <summary>
    /// Asks the action that the victim is in now, not the attacker's.
    /// </summary>
    protected override bool EnableBinding() => ActionLogicHelper.IsBindEnable(m_stateManager.mLogicData);

    protected override void HighLight()
    {
        if (m_stateManager.IsInState<ActorStatePassive>())
            _victim.m_visual.HighLightActor(Color.Clear, HighLightSeconds, fade: false);
    }

    protected override int GetCombatLogicID() => _victim.GetUniqueID();

    /// <summary>
    /// Returns whether the hit counted for health, but false for healing oneself, even though that
    /// health has changed.
    /// </summary>
    protected override bool HandleCombatInjure(AttackCommand command, int hurtVal, int physicalVal, int magicalVal, int boundVal, bool critical, int showType)
    {
        var (action, box) = (command.LogicData, command.FireAttackBox);
        // The script may have ended the attack, or the victim's part in the fight.
        if (box.GetActionHitData() is not { } hit || m_stateManager.mLogicData is not { } victimAction)
            return false;
        // Not null here: the box sets and clears its attacker together with its hit data, which
        // was just checked.
        var attacker = box.GetActorProcess()!;
        var heals = action.attackType is AttackTypeEnum.AttackTypeAddHp or AttackTypeEnum.AttackTypeAddHpAll;
        // An ignore flag on either action stops healing too, while ducking stops only damage.
        var counts = !action.hitBoxIgnoreDamage && !victimAction.behitBoxIgnoreDamage && (heals || !Ducks);
        if (counts)
            ChangeHealth(attacker, hurtVal, physicalVal, magicalVal, boundVal, critical, showZero: showType == 1);
        if (heals && attacker == _victim)
            return false;

        // Also runs when the hit didn't count, so a ducking actor still plays its reaction.
        React(command, victimAction, hit.Victim, box.GetAttackTrans());
        if (_victim.IsActorDead())
            _victim.NotifyActorDead();
        return counts;
    }

    /// <summary>
    /// A hurt of 0 takes the damage path, where showZero matters. A dead actor gets no healing, but
    /// the attacker's bound change still applies.
    /// </summary>
    private void ChangeHealth(ActorProcess attacker, int hurt, int physical, int magical, int bound, bool critical, bool showZero)
    {
        var health = _victim.m_buffLogic;
        if (hurt < 1)
        {
            // For a dead actor the limit is 0: its health after the round may be higher, and would bring it back to life.
            health.SetHpChange(hurt, _victim.IsActorDead() ? 0 : _victim.GetRoundResultHP());
            ShowNumber(Physical, physical, _victim, critical, showZero);
            ShowNumber(Magical, magical, _victim, critical, showZero);
        }
        else if (!_victim.IsActorDead())
        {
            ShowNumber(Healing, hurt, _victim, critical, showZero: false);
            health.SetHpChange(hurt, 1);
        }
        if (bound == 0)
            return;
        ShowNumber(Physical, bound, attacker, critical: false, showZero: false);
        attacker.m_buffLogic.SetHpChange(bound, 1);
    }

    private void React(AttackCommand command, ActionLogicData victimAction, VictimData blow, Transform? attack)
    {
        // Without a FireID there is nobody to bind to: Binding 1 with FireID 0 logs a warning, and
        // the blow goes on unbound.
        var binds = blow.Binding >= 1 && command.FireID != 0;
        if (blow.Binding >= 1 && !binds)
            GameDebug.LogWarning("Actor", "run here?");
        // Set before the command is sent, so that the state manager already holds this hit's value
        // while handling it.
        m_stateManager.mPushFreeze = command.LogicData.pushFreezeTime;
        m_stateManager.SendActionCommand(
            ReactionTo(command.LogicData, victimAction, blow),
            m_stateManager.GetActionFaceDirection((ActionFaceOptionEnum)blow.ChangePos.FaceOption, attack),
            blow.Speed.ToVector3(), 0, binds, blow.BindingOffset.X, blow.BindingOffset.Y, binds ? command.FireID : 0, command.LogicData.name, blow);
    }

    /// <summary>
    /// The first match wins, so a shield outranks armour, and armour outranks ducking.
    /// </summary>
    private string ReactionTo(ActionLogicData attack, ActionLogicData victimAction, VictimData blow)
    {
        if (_victim.m_buffLogic.HaveSpecialState(ActorSpecialState.Shield))
            return "";
        // Equal armour doesn't protect: 1 against 2 keeps the victim's own action, 2 against 2
        // goes on to the checks below.
        if (attack.superArmor < victimAction.superArmor || ActionLogicHelper.IsDefenceAction(victimAction) || GameLogic.IsObjectActor(_victim.GetActorType()))
            return victimAction.selfVictimAction;
        if (Ducks)
            return ActionNameDef.Defence;
        // A light hit on an actor that is being pushed only pushes it again.
        var isPushed = ActionLogicHelper.IsPushAction(victimAction) && !ActionLogicHelper.IsPushDownAction(victimAction);
        // A push down is excluded above, so an actor in one takes the blow's own action.
        return isPushed && ActionLogicHelper.IsBehitAction(blow.Action) ? ActionNameDef.Push : blow.Action;
    }

    private static void ShowNumber(int type, int value, ActorProcess actor, bool critical, bool showZero) =>
        FightLuaLogic.Instance?.FightRoundHudText(type, value, actor, critical, showZero, null);
}
