using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.Actors;

/// <summary>An event of one actor. The object is reused for the next event, so don't keep it.</summary>
public class EventBase
{
    public delegate void EventHandler(EventBase e);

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

/// <summary>Calls the listeners to the events of one actor. They stay as long as the actor exists.</summary>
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
