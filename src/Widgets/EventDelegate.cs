using System.Reflection;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>
/// One callback of a widget event: a delegate, or the name of a method without arguments, as templates give it. The method may belong to
/// any component on the target's object.
/// </summary>
[OwnedData]
public sealed class EventDelegate
{
    private Action? _callback;

    public EventDelegate() { }

    public EventDelegate(Action callback, bool oneShot = false)
    {
        _callback = callback;
        this.oneShot = oneShot;
    }

    public Component? target { get; set; }
    public string method { get; set; } = "";

    /// <summary>The entry is removed from its list when it is called.</summary>
    public bool oneShot { get; set; }

    /// <summary>Whether the entry calls the same method on the same target.</summary>
    public bool Calls(Action callback) => callback.Equals(Callback());

    /// <summary>Does nothing if the target is destroyed, or if a template named none.</summary>
    public void Run()
    {
        if (Callback() is { } callback)
            callback();
        else if (_callback is null && target.IsAlive())
            throw new MissingMethodException(target.GetType().Name, method);
    }

    private Action? Callback()
    {
        if (target.IsAlive())
            _callback ??= target.Owner.Components.Prepend(target).Select(Find).FirstOrDefault(static found => found is not null);
        return _callback?.Target is EngineObject { IsDestroyed: true } ? null : _callback;
    }

    private Action? Find(Component component) =>
        component.GetType().GetMethod(method, BindingFlags.Instance | BindingFlags.Public, Type.EmptyTypes)?.CreateDelegate<Action>(component);
}
