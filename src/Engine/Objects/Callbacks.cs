using System.Collections.Concurrent;
using System.Reflection;

namespace Zvk.Engine.Objects;

/// <summary>Which of the frame's callbacks a component class overrides. The frame walks only those.</summary>
[Flags]
internal enum Callbacks
{
    None = 0,
    Start = 1,
    Fixed = 2,
    Frame = 4,
    Late = 8,
}

internal static class CallbackTable
{
    private static readonly ConcurrentDictionary<Type, Callbacks> _known = new();

    public static Callbacks Of(Type type) => _known.GetOrAdd(type, static type =>
        Overrides(type, "OnStart", Callbacks.Start)
        | Overrides(type, "OnFixedStep", Callbacks.Fixed)
        | Overrides(type, "OnFrame", Callbacks.Frame)
        | Overrides(type, "OnLateFrame", Callbacks.Late));

    private static Callbacks Overrides(Type type, string name, Callbacks callback)
    {
        var method = type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic, Type.EmptyTypes);
        return method is null || method.DeclaringType == typeof(Component) ? Callbacks.None : callback;
    }
}
