using System.Numerics;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Hits;

/// <summary>Keeps and updates all attack boxes of a fight. Idle ones are inactive, below this object.</summary>
public sealed class AttackBoxManager : SingletonBehaviour<AttackBoxManager>
{
    private const int BoxesAtStart = 50;

    private FightPool<AttackBox> _boxes = null!;
    private int _active;
    private int _attacking;

    protected override void InitSingleton() => _boxes = new("Logic/AttackBox/AttackBox", this, BoxesAtStart);

    /// <summary>Takes a free box from the pool, or makes another one.</summary>
    public SceneObject GetAttackBox(Vector3 pos, Quaternion rotation) => _boxes.Take(pos, rotation);

    public void ReturnAttackBox(SceneObject obj) => _boxes.Give(obj);

    /// <summary>Called in each fixed step, after actors and bullets.</summary>
    public void UpdateAttackBox(float delta)
    {
        _active = _attacking = 0;
        for (var i = 0; i < _boxes.All.Count; i++)
        {
            var box = _boxes.All[i];
            if (!box.Owner.Active)
                continue;
            box.ManualUpdate(delta);
            _active++;
            if (box.IsAttackEnable())
                _attacking++;
        }
    }

    /// <summary>How many boxes were open in the last step.</summary>
    public int GetActiveCount() => _active;

    /// <summary>How many boxes had a time window that was still to end.</summary>
    public int GetAttackCount() => _attacking;
}
