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
/// Handles the hits on an actor or a bullet: checks whether a hit counts, asks the script for the damage, lets the victim react, and
/// reports to the attacker.
/// </summary>
public abstract class CombatInjureLogic
{
    protected const string Tag = "GamePlay";

    /// <summary>The height of the middle of a body, in units.</summary>
    private const float BodyMiddle = 2;

    /// <summary>Effects that the script adds to a hit.</summary>
    private readonly List<EffectObjectData> _effects = [];

    /// <summary>The state manager of the victim, which may be a bullet.</summary>
    protected ActorStateManager m_stateManager { get; set; } = null!;

    /// <summary>Whether the hit counts. If not, nothing at all happens.</summary>
    protected virtual bool EnableCombat(ActorProcess attack, ActionLogicData logicData) => m_stateManager is { mLogicData: not null, mEnableHurt: true };

    /// <summary>Whether the hit shows effects and plays a sound.</summary>
    protected virtual bool EnableSoundAndEffect() => true;

    /// <summary>Whether the attacker may carry the victim along.</summary>
    protected virtual bool EnableBinding() => false;

    protected virtual void HighLight() { }

    /// <summary>The id under which attackers mark the victim; 0 when it can't be marked.</summary>
    protected virtual int GetCombatLogicID() => 0;

    /// <summary>Applies the damage and starts the victim's reaction. Returns true when the damage counts.</summary>
    /// <param name="hurtVal">Below 0 it hurts, above it heals.</param>
    /// <param name="physicalVal">The physical part of the damage, as <paramref name="magicalVal"/> is the magical one. Both are only shown.</param>
    /// <param name="boundVal">How much the attacker's own health changes.</param>
    /// <param name="showType">1 to show numbers even when they are 0.</param>
    protected virtual bool HandleCombatInjure(AttackCommand command, int hurtVal, int physicalVal, int magicalVal, int boundVal, bool critical, int showType) => true;

    public void ProcessCombatInjure(AttackCommand command)
    {
        var (action, box) = (command.LogicData, command.FireAttackBox);
        var attacker = box.GetActorProcess()!;
        // Read before the reaction or a script may close the box.
        var freeze = box.GetActionHitData()!.HitFreeze;
        var victim = m_stateManager.mActorProcess;
        _effects.Clear();
        if (!EnableCombat(attacker, action) || !box.EnableHit(GetCombatLogicID()))
            return;
        m_stateManager.mActorAudio.mutePassiveAudio = attacker.m_stateManager.mLogicData?.muteBehitAudio ?? false;

        var damage = CanDoDamage(action, victim) ? GetDamage(command, victim) : null;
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

    /// <summary>The point where box and victim meet, in the victim's local space.</summary>
    /// <param name="hitY">The lowest and the highest point of the box.</param>
    public Vector3 GetHitPosition(Vector2 hitY)
    {
        // The hit may have ended the bullet.
        if (m_stateManager.mLogicData is not { behitBox: var box })
            return Vector3.Zero;
        var victim = m_stateManager.GetActorTrans();
        var half = m_stateManager.mActorProcess.m_gameInfo.m_configHitH / 2;
        var low = victim.ToWorld(new(box.A.X / ActionVectors.PerUnit, BodyMiddle - half, 0)).Y;
        var high = victim.ToWorld(new(box.B.X / ActionVectors.PerUnit, BodyMiddle + half, 0)).Y;
        if (low > high)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return Vector3.Zero;
        }
        return victim.ToLocal(victim.Position with { Y = (Math.Min(hitY.Y, high) + Math.Max(hitY.X, low)) / 2 });
    }

    private bool CanDoDamage(ActionLogicData action, ActorProcess victim) =>
        !action.hitBoxIgnoreDamage && !m_stateManager.mLogicData!.behitBoxIgnoreDamage && !victim.m_buffLogic.HaveSpecialState(ActorSpecialState.AutoDefence);

    /// <summary>Asks the script for the damage. Without a valid answer it is null, and the hit does no harm.</summary>
    private DamageOutput? GetDamage(AttackCommand command, ActorProcess victim)
    {
        var (team, seat) = (victim.GetTeam(), victim.GetSeat());
        var damage = CallScript(command, team, seat);
        if (damage is not null)
            HitEvents.Damage.Broadcast(team, seat, damage.Result, damage.Critical);
        if (!EnableSoundAndEffect())
            GameDebug.LogWarning(Tag, "隐藏的角色受到了攻击 ");
        DebugFightHitResult.Collect(
            team, seat, command.SkillAction, command.SkillID, command.TotalCount, command.AttackCount, (int)command.LogicData.attackType, command.LogicData.realname,
            command.AddRoleID);
        return damage;
    }

    private DamageOutput? CallScript(AttackCommand command, int team, int seat)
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
