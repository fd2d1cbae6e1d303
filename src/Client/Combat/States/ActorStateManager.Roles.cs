using System.Numerics;
using Zvk.Client.Combat.Bullets;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// The roles that an action adds, such as projectiles.
public sealed partial class ActorStateManager
{
    /// <summary>Adds a role. If a bullet adds it, it belongs to the bullet's owner, and hits with the bullet's skill.</summary>
    public void CreateAddRoleBullet(AddRoleData addrole)
    {
        if (BulletPoolManager.Instance is not { } bullets)
            return;
        var (from, owner) = (Bullet, mActorProcess);
        if (from is not null && !bullets.BulletsCanFire)
            return;
        var start = addrole.StartActions.Count == 0 ? "" : addrole.StartActions[Chance.Below(addrole.StartActions.Count)];
        var (action, skill, count) = from is null
            ? (mLogicData!.realname, owner.GetCurrentSkillID(), mLogicData.addRoles.Count)
            : (from.GetFireAction(), from.GetFireSkillID(), from.GetFireRoleCount());
        bullets.GetBullet(GetChangePos(addrole.Position), _transform.Rotation).Get<BulletBase>()!.StartBullet(
            ++owner.m_stateManager.mActionUniqueID, _transform, owner, GetAddRoleLogicData(addrole.CharacterID, start), action, skill, count, addrole,
            _transform.LocalScale.X, restart: false);
    }

    /// <summary>Gives an order to the roles that the actor has added with a control code.</summary>
    public void ControlBullet(ControlRoleData data)
    {
        foreach (var bullet in BulletPoolManager.Instance?.GetBulletByControlCode(mUniqueID, data.Code) ?? [])
        {
            if (data.ChangeSkill)
                bullet.ChangeBullet();
            bullet.ReStartBullet(data.Action, Vector2.Zero, Vector3.Zero, data.Position);
        }
    }
}
