using System.Collections;
using Zvk.Client.Content;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Managers;

/// <summary>
/// Creates the managers below the persistent object, resets them in the order of their creation and destroys them in reverse.
/// </summary>
public class Facade
{
    private readonly List<SingletonBehaviourBase> _managers = [];
    private SceneObject? _root;

    /// <summary>Sets the parent of all managers' objects. Null keeps the current one.</summary>
    public void StartUp(SceneObject? root) => _root = root ?? _root;

    /// <summary>Creates a manager, from its template if there is one. Does nothing when a T is registered already.</summary>
    public void AddManager<T>() where T : SingletonBehaviourBase, new()
    {
        if (GetManager<T>() is not null)
            return;
        var name = typeof(T).Name;
        var holder = ResourceManager.BuiltIn($"Global/Singleton/{name}")?.Instantiate(_root) ?? new SceneObject("", _root);
        holder.Name = $"(Singleton)_{name}";
        _managers.Add(holder.GetOrAdd<T>());
    }

    /// <summary>The registered manager of exactly this class, not of one derived from it.</summary>
    public T? GetManager<T>() where T : SingletonBehaviourBase => (T?)_managers.Find(static manager => manager.GetType() == typeof(T));

    public void ClearAllManagers()
    {
        while (_managers.Count > 0)
            RemoveManager(_managers[^1]);
    }

    /// <summary>A routine that runs each manager's own reset to its end.</summary>
    public IEnumerator ResetManagers()
    {
        for (var i = 0; i < _managers.Count; i++)
            yield return _managers[i].StartRoutine(_managers[i].ResetSingleton());
    }

    private void RemoveManager(SingletonBehaviourBase manager)
    {
        _managers.Remove(manager);
        manager.Owner.DestroyNow();
    }
}

/// <summary>The one facade of the process.</summary>
public sealed class AppFacade : Facade
{
    public static AppFacade Instance { get; } = new();
}
