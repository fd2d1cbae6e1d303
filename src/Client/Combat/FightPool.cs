using System.Numerics;
using Zvk.Client.Content;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>
/// A pool of instances of one template. It hands out the free instance that was made first. Idle ones are inactive, below their manager's
/// object.
/// </summary>
internal sealed class FightPool<T> where T : Component
{
    private readonly string _template;
    private readonly SceneObject _idle;
    private readonly Pool<T> _pool;

    /// <param name="count">How many instances are made at the start. When all are in use, another one is made.</param>
    public FightPool(string template, Component manager, int count)
    {
        _template = template;
        _idle = new(manager.GetType().Name, manager.Owner);
        _pool = new(Make, PoolOrder.FirstMade);
        _pool.Fill(count);
    }

    /// <summary>All instances, in use or idle, in the order in which they were made.</summary>
    public List<T> All { get; } = [];

    public int InUse => All.Count - _pool.Idle;

    public SceneObject Take(Vector3 position, Quaternion rotation)
    {
        var instance = _pool.Take().Owner;
        instance.SetParent(null);
        (instance.Transform.Position, instance.Transform.Rotation) = (position, rotation);
        instance.Active = true;
        return instance;
    }

    public void Give(SceneObject instance)
    {
        Hide(instance);
        _pool.Give(instance.Get<T>()!);
    }

    private T Make()
    {
        var instance = ResourceManager.Instance!.InstantiateTemplateAndResetShader(_template, Vector3.Zero, Quaternion.Identity)!;
        Hide(instance);
        All.Add(instance.Get<T>()!);
        return All[^1];
    }

    private void Hide(SceneObject instance)
    {
        instance.SetParent(_idle);
        instance.Active = false;
    }
}
