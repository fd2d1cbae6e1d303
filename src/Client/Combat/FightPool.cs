using System.Numerics;
using Zvk.Client.Content;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

/// <summary>Copies of a template that come and go in a fight, the first made first. Idle ones lie hidden below their manager.</summary>
internal sealed class FightPool<T> where T : Component
{
    private readonly string _template;
    private readonly SceneObject _idle;
    private readonly Pool<T> _pool;

    /// <param name="count">How many are made at once. There are always enough: more come when they are needed.</param>
    public FightPool(string template, Component manager, int count)
    {
        _template = template;
        _idle = new(manager.GetType().Name, manager.Owner);
        _pool = new(Make, PoolOrder.FirstMade);
        _pool.Fill(count);
    }

    /// <summary>In use or not, in the order in which they were made.</summary>
    public List<T> All { get; } = [];

    public SceneObject Take(Vector3 position, Quaternion rotation)
    {
        var place = _pool.Take().Owner;
        place.SetParent(null);
        (place.Transform.Position, place.Transform.Rotation) = (position, rotation);
        place.Active = true;
        return place;
    }

    public void Give(SceneObject place)
    {
        Hide(place);
        _pool.Give(place.Get<T>()!);
    }

    private T Make()
    {
        var place = ResourceManager.Instance!.InstantiateTemplateAndResetShader(_template, Vector3.Zero, Quaternion.Identity)!;
        Hide(place);
        All.Add(place.Get<T>()!);
        return All[^1];
    }

    private void Hide(SceneObject place)
    {
        place.SetParent(_idle);
        place.Active = false;
    }
}
