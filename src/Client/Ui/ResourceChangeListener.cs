using Zvk.Client.Core.Data;
using Zvk.Client.Core.Managers;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Ui;

/// <summary>Tells how much the player has of one resource, whenever that changes.</summary>
public sealed class ResourceChangeListener : DelegatedBehaviour
{
    public delegate void OnResourceChangedCallback(ResourceType type, uint id, int count);

    /// <summary>None: nothing is watched.</summary>
    public ResourceType m_type;

    public uint m_id;

    private OnResourceChangedCallback? _changed;
    private (string Path, DataBindingCallback Callback)? _watched;

    /// <summary>Where the data table has it: a table with id and count for things, a number for all else.</summary>
    public static string PathOf(ResourceType type, uint id) =>
        IsThing(type, id) ? ThingPath(id) : $"zvk/resource/{type}_{id}";

    /// <summary>Chooses the resource. Listeners hear at once how much of it there is.</summary>
    public void SetResource(ResourceType type, uint id)
    {
        Unwatch();
        (m_type, m_id) = (type, id);
        Watch();
    }

    /// <param name="autoTrigger">Tells this one at once.</param>
    public void AddListener(OnResourceChangedCallback? callback, bool autoTrigger = false)
    {
        _changed += callback;
        if (!autoTrigger || m_type == ResourceType.ResNone)
            return;
        var held = GetData(m_type == ResourceType.ResItem ? ThingPath(m_id) : PathOf(m_type, m_id));
        callback?.Invoke(m_type, m_id, m_type == ResourceType.ResItem ? ReadThing(held).Count : ToNumber(held));
    }

    public void RemoveListener(OnResourceChangedCallback? callback) => _changed -= callback;

    protected override void OnStart()
    {
        if (_watched is null)
            Watch();
    }

    protected override void OnDestroyed() => _changed = null;

    private static bool IsThing(ResourceType type, uint id) => type == ResourceType.ResItem && id != 0;

    private static string ThingPath(uint id) => $"zvk/item/{id}";

    private void Watch()
    {
        if (m_type == ResourceType.ResNone)
            return;
        var watched = (Path: PathOf(m_type, m_id), Callback: IsThing(m_type, m_id) ? HandleThing : (DataBindingCallback)HandleCount);
        _watched = watched;
        Bind(watched.Path, watched.Callback, autoTrigger: true);
    }

    private void Unwatch()
    {
        if (_watched is var (path, callback))
            Unbind(path, callback);
        _watched = null;
    }

    private void HandleThing(object? data)
    {
        var (id, count) = ReadThing(data);
        if (id == m_id)
            _changed?.Invoke(m_type, m_id, count);
    }

    private void HandleCount(object? data) => _changed?.Invoke(m_type, m_id, ToNumber(data));

    private static (long Id, int Count) ReadThing(object? data) =>
        data is LuaTable thing ? (ToNumber(thing["id"]), ToNumber(thing["count"])) : default;

    private static int ToNumber(object? data) => (int)Math.Clamp(DataBinding.ToNumber(data), int.MinValue, int.MaxValue);
}
