using Zvk.Client.Core.Data;
using Zvk.Client.Core.Managers;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Ui;

/// <summary>Calls its listeners whenever the player has more or less of one resource.</summary>
public sealed class ResourceChangeListener : DelegatedBehaviour
{
    public delegate void OnResourceChangedCallback(ResourceType type, uint id, int count);

    /// <summary>Nothing is watched as long as this is <see cref="ResourceType.ResNone"/>.</summary>
    public ResourceType m_type;

    public uint m_id;

    private OnResourceChangedCallback? _changed;
    private (string Path, DataBindingCallback Callback)? _watched;

    /// <summary>
    /// The path of a resource in the data table. For an item the value is a table with id and count, for all else a number.
    /// </summary>
    public static string PathOf(ResourceType type, uint id) =>
        IsItem(type, id) ? ItemPath(id) : $"zvk/resource/{type}_{id}";

    /// <summary>Chooses the resource to watch, and calls the listeners with its present amount.</summary>
    public void SetResource(ResourceType type, uint id)
    {
        Unwatch();
        (m_type, m_id) = (type, id);
        Watch();
    }

    /// <param name="autoTrigger">Calls the new listener at once.</param>
    public void AddListener(OnResourceChangedCallback? callback, bool autoTrigger = false)
    {
        _changed += callback;
        if (!autoTrigger || m_type == ResourceType.ResNone)
            return;
        var held = GetData(m_type == ResourceType.ResItem ? ItemPath(m_id) : PathOf(m_type, m_id));
        callback?.Invoke(m_type, m_id, m_type == ResourceType.ResItem ? ReadItem(held).Count : ToNumber(held));
    }

    public void RemoveListener(OnResourceChangedCallback? callback) => _changed -= callback;

    protected override void OnStart()
    {
        if (_watched is null)
            Watch();
    }

    protected override void OnDestroyed() => _changed = null;

    private static bool IsItem(ResourceType type, uint id) => type == ResourceType.ResItem && id != 0;

    private static string ItemPath(uint id) => $"zvk/item/{id}";

    private void Watch()
    {
        if (m_type == ResourceType.ResNone)
            return;
        var watched = (Path: PathOf(m_type, m_id), Callback: IsItem(m_type, m_id) ? HandleItem : (DataBindingCallback)HandleCount);
        _watched = watched;
        Bind(watched.Path, watched.Callback, autoTrigger: true);
    }

    private void Unwatch()
    {
        if (_watched is var (path, callback))
            Unbind(path, callback);
        _watched = null;
    }

    private void HandleItem(object? data)
    {
        var (id, count) = ReadItem(data);
        // There is no record of an item that the player has none of.
        if (data is null || id == m_id)
            _changed?.Invoke(m_type, m_id, count);
    }

    private void HandleCount(object? data) => _changed?.Invoke(m_type, m_id, ToNumber(data));

    private static (long Id, int Count) ReadItem(object? data) =>
        data is LuaTable item ? (ToNumber(item["id"]), ToNumber(item["count"])) : default;

    private static int ToNumber(object? data) => (int)Math.Clamp(DataBinding.ToNumber(data), int.MinValue, int.MaxValue);
}
