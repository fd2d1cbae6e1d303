/*
 * Turns a hit by the bullet's owner into a restart of the bullet. InitBulletCombat must run first,
 * because the checks and the reaction read the two fields it sets.
 */
using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>What a hit does to a bullet. Only its owner can hit it, which starts another of its actions.</summary>
public sealed class BulletCombatInjureLogic : CombatInjureLogic
{
    private BulletBase _bullet = null!;

    public void InitBulletCombat(BulletBase process) => (_bullet, m_stateManager) = (process, process.mStateManager);

    /// <summary>
    /// An action with the same name as the bullet's current one is refused. Without an added role,
    /// the target is looked up for id 0.
    /// </summary>
    protected override bool EnableCombat(ActorProcess attack, ActionLogicData logicData) =>
        logicData.name != m_stateManager.mLogicData?.name
        && GameLogic.GetSpecTarget(_bullet.GetAddRole()?.CharacterID ?? 0) == SpecTargetEnum.SpecTargetOwner
        && attack == _bullet.GetOwnerProcess();

    protected override bool HandleCombatInjure(AttackCommand command, int hurtVal, int physicalVal, int magicalVal, int boundVal, bool critical, int showType)
    {
        var (action, box) = (m_stateManager.mLogicData, command.FireAttackBox);
        if (action is null || box.GetActionHitData() is not { } hit)
            return false;
        var direction = m_stateManager.GetActionFaceDirection((ActionFaceOptionEnum)action.selfVictimFace, box.GetAttackTrans());
        // The hit's own option counts only when the bullet's action gives no direction.
        if (direction == Vector2.Zero)
            direction = m_stateManager.GetActionFaceDirection((ActionFaceOptionEnum)hit.Victim.ChangePos.FaceOption, box.GetAttackTrans());
        _bullet.ReStartBullet(action.selfVictimAction, direction, Vector3.Zero, null);
        // False makes ProcessCombatInjure skip AddHit and the Hurt event, but ProcessHit still
        // runs.
        return false;
    }
}
