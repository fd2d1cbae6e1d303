using Zvk.Client.Core.Managers;
namespace Zvk.Client.Core.Events;

/// <summary>Gets all arguments of an event in one array.</summary>
public delegate void GameEventCallback(object?[] param);

/// <summary>One registration. Two are equal when event name, method and target are.</summary>
public sealed record GameEventContext(string Key, GameEventCallback Callback);

/// <summary>
/// The bus of named events. It holds callbacks weakly: register through <see cref="DelegatedBehaviour"/>, which keeps
/// them as long as the component lives, or keep the callback object yourself.
/// </summary>
public sealed class GameEvent : SingletonBehaviour<GameEvent>
{
    private readonly Dictionary<string, WeakEvent<GameEventCallback>> _callbacks = [];

    public GameEventContext Register(string eventName, GameEventCallback callback)
    {
        if (!_callbacks.TryGetValue(eventName, out var callbacks))
            _callbacks[eventName] = callbacks = new();
        callbacks.Add(callback);
        return new(eventName, callback);
    }

    /// <summary>Removes only this very delegate; an equal one stays.</summary>
    public GameEventContext Unregister(string eventName, GameEventCallback callback)
    {
        if (_callbacks.TryGetValue(eventName, out var callbacks))
            callbacks.Remove(callback);
        return new(eventName, callback);
    }

    /// <summary>Calls all callbacks of that name before it returns, in the order of registration.</summary>
    public void Broadcast(string eventName, params object?[] param)
    {
        if (_callbacks.TryGetValue(eventName, out var callbacks))
            callbacks.Invoke(static (callback, param) => callback(param), param);
    }
}
