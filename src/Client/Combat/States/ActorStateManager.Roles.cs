using System.Numerics;
using Zvk.Client.Combat.Bullets;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// The roles that an action adds: kites and whatever else flies, falls or stands around.
public sealed partial class ActorStateManager
{
    /// <summary>Sends one out. What a bullet adds belongs to the bullet's owner and carries on its blow.</summary>
    public void CreateAddRoleBullet(AddRoleData addrole)
    {
        if (BulletPoolManager.Instance is not { } bullets)
            return;
        var (from, owner) = (Bullet, mActorProcess);
        var start = addrole.StartActions.Count == 0 ? "" : addrole.StartActions[Chance.Below(addrole.StartActions.Count)];
        var (action, skill, count) = from is null
            ? (mLogicData!.realname, owner.GetCurrentSkillID(), mLogicData.addRoles.Count)
            : (from.GetFireAction(), from.GetFireSkillID(), from.GetFireRoleCount());
        bullets.GetBullet(GetChangePos(addrole.Position), _place.Rotation).Get<BulletBase>()!.StartBullet(
            ++owner.m_stateManager.mActionUniqueID, _place, owner, GetAddRoleLogicData(addrole.CharacterID, start), action, skill, count, addrole, _place.LocalScale.X,
            restart: false);
    }

    /// <summary>Orders to those that the actor has added under a code.</summary>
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
