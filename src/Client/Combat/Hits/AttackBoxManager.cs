using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Hits;

/// <summary>All attack boxes of a fight. Idle ones lie hidden below this.</summary>
public sealed class AttackBoxManager : SingletonBehaviour<AttackBoxManager>
{
    private const int BoxesAtStart = 50;

    private readonly List<AttackBox> _boxes = [];
    private Pool<AttackBox> _pool = null!;
    private SceneObject _idle = null!;
    private int _active;
    private int _attacking;

    protected override void InitSingleton()
    {
        _idle = new(nameof(AttackBoxManager), Owner);
        _pool = new(() => CreateAttackBox().Get<AttackBox>()!, PoolOrder.FirstMade);
        _pool.Fill(BoxesAtStart);
    }

    /// <summary>A new one more, idle.</summary>
    private SceneObject CreateAttackBox()
    {
        var box = ResourceManager.Instance!.InstantiateTemplateAndResetShader("Logic/AttackBox/AttackBox", Vector3.Zero, Quaternion.Identity)!;
        box.SetParent(_idle);
        box.Active = false;
        _boxes.Add(box.Get<AttackBox>()!);
        return box;
    }

    /// <summary>There are always enough.</summary>
    public SceneObject GetAttackBox(Vector3 pos, Quaternion rotation)
    {
        var box = _pool.Take().Owner;
        box.SetParent(null);
        (box.Transform.Position, box.Transform.Rotation) = (pos, rotation);
        box.Active = true;
        return box;
    }

    public void ReturnAttackBox(SceneObject obj)
    {
        obj.SetParent(_idle);
        obj.Active = false;
        _pool.Give(obj.Get<AttackBox>()!);
    }

    /// <summary>A step, after those of actors and bullets.</summary>
    public void UpdateAttackBox(float delta)
    {
        _active = _attacking = 0;
        for (var i = 0; i < _boxes.Count; i++)
        {
            var box = _boxes[i];
            if (!box.Owner.Active)
                continue;
            box.ManualUpdate(delta);
            _active++;
            if (box.IsAttackEnable())
                _attacking++;
        }
    }

    /// <summary>In the last step.</summary>
    public int GetActiveCount() => _active;

    /// <summary>Those of them that can still hit.</summary>
    public int GetAttackCount() => _attacking;
}
