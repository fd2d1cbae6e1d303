namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Gives orders to roles that the actor has added before, each at its time.</summary>
public sealed class ActorControl : ActorLogicImpl
{
    private readonly List<bool> _given = [];

    protected override void Init() => Reset(_given, mLogicData.controlRoles.Count);

    protected override void Tick(float time, float delta)
    {
        for (var i = 0; i < _given.Count; i++)
        {
            var order = mLogicData.controlRoles[i];
            if (_given[i] || time < order.Start || order.Code <= 0)
                continue;
            _given[i] = true;
            mManager.ControlBullet(order);
        }
    }
}
