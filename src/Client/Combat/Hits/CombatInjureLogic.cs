using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;
using Zvk.Client.Core.Logging;
using Zvk.Client.Net.Registry;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Hits;

/// <summary>
/// What happens when somebody or something is hit: may it land, how much does the script say it hurts, how does the victim take it, and
/// what does the attacker get to feel.
/// </summary>
public abstract class CombatInjureLogic
{
    protected const string Tag = "GamePlay";

    /// <summary>How high the middle of a body is, in units.</summary>
    private const float Middle = 2;

    /// <summary>Effects that the script adds to a hit.</summary>
    private readonly List<EffectObjectData> _effects = [];

    /// <summary>The victim's; a bullet has its own.</summary>
    protected ActorStateManager m_stateManager { get; set; } = null!;

    /// <summary>Refused hits leave no trace.</summary>
    protected virtual bool EnableCombat(ActorProcess attack, ActionLogicData logicData) => m_stateManager is { mLogicData: not null, mEnableHurt: true };

    /// <summary>The hit is seen and heard.</summary>
    protected virtual bool EnableSoundAndEffect() => true;

    /// <summary>The attacker may take hold of it.</summary>
    protected virtual bool EnableBinding() => false;

    protected virtual void HighLight() { }

    /// <summary>The number by which attackers mark it; 0 for what can't be marked.</summary>
    protected virtual int GetCombatLogicID() => 0;

    /// <summary>Takes the damage and reacts. True when it counts as one.</summary>
    /// <param name="hurtVal">Below 0 it hurts, above it heals.</param>
    /// <param name="physicalVal">Shown, as <paramref name="magicalVal"/> is.</param>
    /// <param name="boundVal">What the attacker gets of it.</param>
    /// <param name="showType">1 shows zeros, too.</param>
    protected virtual bool HandleCombatInjure(AttackCommand command, int hurtVal, int physicalVal, int magicalVal, int boundVal, bool critical, int showType) => true;

    public void ProcessCombatInjure(AttackCommand command)
    {
        var (action, box) = (command.LogicData, command.FireAttackBox);
        var attacker = box.GetActorProcess()!;
        // The reaction or a script may close the box.
        var freeze = box.GetActionHitData()!.HitFreeze;
        var victim = m_stateManager.mActorProcess;
        _effects.Clear();
        if (!EnableCombat(attacker, action) || !box.EnableHit(GetCombatLogicID()))
            return;
        m_stateManager.mActorAudio.mutePassiveAudio = attacker.m_stateManager.mLogicData?.muteBehitAudio ?? false;

        var damage = AsksForDamage(action, victim) ? AskForDamage(command, victim) : null;
        var hurt = damage?.Result ?? 0;
        var critical = damage?.Critical ?? false;
        if (HandleCombatInjure(command, hurt, damage?.Physical ?? 0, damage?.Magical ?? 0, damage?.BoundVal ?? 0, critical, damage?.ShowType ?? 0))
        {
            HighLight();
            box.AddHit();
            if (hurt < 0)
                HitEvents.Hurt.Broadcast(victim.GetTeam(), -hurt, critical);
        }
        box.ProcessHit(
            action, freeze, victim.RenderTransform, GetCombatLogicID(), EnableBinding(), EnableSoundAndEffect(), GetHitPosition(box.GetHitBoxYMinAndMax()), _effects);
    }

    /// <summary>Where box and victim meet, in the victim's own space.</summary>
    /// <param name="hitY">From which height to which the box reaches.</param>
    public Vector3 GetHitPosition(Vector2 hitY)
    {
        // A bullet may have come to its end by the hit.
        if (m_stateManager.mLogicData is not { behitBox: var box })
            return Vector3.Zero;
        var victim = m_stateManager.GetActorTrans();
        var half = m_stateManager.mActorProcess.m_gameInfo.m_configHitH / 2;
        var low = victim.ToWorld(new(box.A.X / ActionVectors.PerUnit, Middle - half, 0)).Y;
        var high = victim.ToWorld(new(box.B.X / ActionVectors.PerUnit, Middle + half, 0)).Y;
        if (low > high)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return Vector3.Zero;
        }
        return victim.ToLocal(victim.Position with { Y = (Math.Min(hitY.Y, high) + Math.Max(hitY.X, low)) / 2 });
    }

    private bool AsksForDamage(ActionLogicData action, ActorProcess victim) =>
        !action.hitBoxIgnoreDamage && !m_stateManager.mLogicData!.behitBoxIgnoreDamage && !victim.m_buffLogic.HaveSpecialState(ActorSpecialState.AutoDefence);

    /// <summary>Null when the script has no answer, or none that makes sense: then the hit does no harm.</summary>
    private DamageOutput? AskForDamage(AttackCommand command, ActorProcess victim)
    {
        var (team, seat) = (victim.GetTeam(), victim.GetSeat());
        var damage = Ask(command, team, seat);
        if (damage is not null)
            HitEvents.Damage.Broadcast(team, seat, damage.Result, damage.Critical);
        if (!EnableSoundAndEffect())
            GameDebug.LogWarning(Tag, "隐藏的角色受到了攻击 ");
        DebugFightHitResult.Collect(
            team, seat, command.SkillAction, command.SkillID, command.TotalCount, command.AttackCount, (int)command.LogicData.attackType, command.LogicData.realname,
            command.AddRoleID);
        return damage;
    }

    private DamageOutput? Ask(AttackCommand command, int team, int seat)
    {
        try
        {
            return FightLuaLogic.Instance?.GetDamageResult?.Invoke(command.SkillID, command.SkillAction, team, seat, _effects) is { } answer
                ? ProtoHelper.FromLuaTable<DamageOutput>(answer)
                : null;
        }
        catch (LuaException error)
        {
            GameDebug.LogError(Tag, error.Message);
            return null;
        }
    }
}
