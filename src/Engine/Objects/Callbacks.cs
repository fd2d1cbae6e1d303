using System.Collections.Concurrent;
using System.Reflection;

namespace Zvk.Engine.Objects;

/// <summary>The moments at which a component is called.</summary>
[Flags]
internal enum Callbacks
{
    None = 0,
    Created = 1,
    Enabled = 2,
    Start = 4,
    FixedStep = 8,
    Frame = 16,
    LateFrame = 32,
    Disabled = 64,
    Destroyed = 128,
    ParentChanged = 256,
}

/// <summary>Which callbacks a component class overrides: its own, and the steps of classes that others derive from. Only those are called.</summary>
internal readonly record struct CallbackSet(Callbacks Own, Callbacks Base)
{
    private static readonly ConcurrentDictionary<Type, CallbackSet> _known = new();

    public Callbacks All => Own | Base;

    public static CallbackSet Of(Type type) => _known.GetOrAdd(type, static type => new(Overrides(type, "On"), Overrides(type, "Base")));

    private static Callbacks Overrides(Type type, string prefix)
    {
        var found = Callbacks.None;
        foreach (var callback in Enum.GetValues<Callbacks>())
        {
            var method = type.GetMethod(prefix + callback, BindingFlags.Instance | BindingFlags.NonPublic, Type.EmptyTypes);
            if (method is not null && method.DeclaringType != typeof(Component))
                found |= callback;
        }
        return found;
    }
}
