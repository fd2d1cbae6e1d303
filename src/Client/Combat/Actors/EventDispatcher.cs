using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.Actors;

/// <summary>What happened to one actor. The record is used again for the next event: read it at once, and don't keep it.</summary>
public class EventBase
{
    public delegate void EventHandler(EventBase eve);

    public EventBase() { }

    public EventBase(string type, object? value) => Reset(type, value);

    public string type { get; private set; } = "";
    public object? value { get; private set; }

    public EventBase Reset(string type, object? value)
    {
        (this.type, this.value) = (type, value);
        return this;
    }
}

/// <summary>Tells those who listen to one actor. They live as long as it does.</summary>
public sealed class EventDispatcher
{
    private readonly Dictionary<string, EventBase.EventHandler?> _listeners = [];

    /// <summary>A listener that is added twice is called twice.</summary>
    public void AddEventListener(string type, EventBase.EventHandler handler) => _listeners[type] = _listeners.GetValueOrDefault(type) + handler;

    public void RemoveEventListener(string type, EventBase.EventHandler handler)
    {
        if (HasEventListener(type))
            _listeners[type] -= handler;
        else
            GameDebug.LogWarning("Event", type);
    }

    public bool HasEventListener(string type) => _listeners.GetValueOrDefault(type) is not null;

    public void DispatchEvent(EventBase e) => _listeners.GetValueOrDefault(e.type)?.Invoke(e);
}
