namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Creates the roles that an action adds, such as bullets, each at its time.</summary>
public sealed class ActorBullet : ActorLogicImpl
{
    private readonly List<bool> _fired = [];

    protected override void Init() => Reset(_fired, mLogicData.addRoles.Count);

    protected override void Tick(float time, float delta)
    {
        for (var i = 0; i < _fired.Count; i++)
        {
            if (_fired[i] || time < mLogicData.addRoles[i].Start)
                continue;
            _fired[i] = true;
            mManager.CreateAddRoleBullet(mLogicData.addRoles[i]);
        }
    }
}
