using System.Collections.Concurrent;
using System.Reflection;

namespace Zvk.Engine.Objects;

/// <summary>The callbacks that a component can have, as flags.</summary>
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

/// <summary>
/// Which callbacks a component class overrides: <paramref name="Own"/> are its On… methods, <paramref name="Base"/> the Base… methods
/// of its base classes. Others are never called.
/// </summary>
internal readonly record struct CallbackSet(Callbacks Own, Callbacks Base)
{
    private static readonly ConcurrentDictionary<Type, CallbackSet> _sets = new();

    public Callbacks All => Own | Base;

    public static CallbackSet Of(Type type) => _sets.GetOrAdd(type, static type => new(Overrides(type, "On"), Overrides(type, "Base")));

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
