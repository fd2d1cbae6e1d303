using System.Diagnostics.CodeAnalysis;

namespace Zvk.Engine.Objects;

/// <summary>
/// What can be destroyed while somebody still holds it: scene objects, components, assets.
/// A destroyed one stays a valid reference; ask <see cref="Liveness.IsAlive"/>, never compare with null alone.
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
