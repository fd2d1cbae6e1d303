using System.Reflection;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>One callback of a widget event: a function, or a component's method without arguments that a template names.</summary>
[OwnedData]
public sealed class EventDelegate
{
    private Action? _callback;

    public EventDelegate() { }

    public EventDelegate(Action callback, bool oneShot = false)
    {
        _callback = callback;
        OneShot = oneShot;
    }

    public Component? Target { get; set; }
    public string Method { get; set; } = "";

    /// <summary>Leaves its list when it is called.</summary>
    public bool OneShot { get; set; }

    /// <summary>Same method on the same target.</summary>
    public bool Calls(Action callback) => callback.Equals(Callback());

    public void Run() => Callback()?.Invoke();

    /// <summary>None when the target is gone or was never named.</summary>
    private Action? Callback()
    {
        if (_callback is null && Target.IsAlive())
        {
            var method = Target.GetType().GetMethod(Method, BindingFlags.Instance | BindingFlags.Public, Type.EmptyTypes)
                ?? throw new MissingMethodException(Target.GetType().Name, Method);
            _callback = method.CreateDelegate<Action>(Target);
        }
        return _callback?.Target is EngineObject { IsDestroyed: true } ? null : _callback;
    }
}
