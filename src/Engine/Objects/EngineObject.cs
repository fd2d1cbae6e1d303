using System.Diagnostics.CodeAnalysis;

namespace Zvk.Engine.Objects;

/// <summary>
/// Base of all that can be destroyed while others still refer to it: scene objects, components, assets.
/// References to a destroyed one don't become null: ask <see cref="Liveness.IsAlive"/> instead of comparing with null.
/// </summary>
public abstract class EngineObject
{
    private static int _lastId;

    public int InstanceId { get; } = Interlocked.Increment(ref _lastId);
    public virtual string Name { get; set; } = "";
    public bool IsDestroyed { get; protected set; }

    public override string ToString() => IsDestroyed ? $"{Name} (destroyed {GetType().Name})" : $"{Name} ({GetType().Name})";
}

public static class Liveness
{
    public static bool IsAlive([NotNullWhen(true)] this EngineObject? thing) => thing is { IsDestroyed: false };

    /// <summary>The thing itself, or null once it is destroyed.</summary>
    public static T? Alive<T>(this T? thing) where T : EngineObject => thing is { IsDestroyed: false } ? thing : null;
}
