namespace Zvk.Client.Core.Events;

/// <summary>
/// An event that C# raises or listens to: its name on the <see cref="GameEvent"/> bus and the types of its arguments, declared once,
/// beside its subject. Scripts use the same event by its name, so neither may change.
/// </summary>
internal readonly record struct NamedEvent(string Name)
{
    public void Broadcast() => GameEvent.Instance?.Broadcast(Name);
}

/// <inheritdoc cref="NamedEvent"/>
internal readonly record struct NamedEvent<T>(string Name)
{
    public void Broadcast(T argument) => GameEvent.Instance?.Broadcast(Name, argument);
}

/// <inheritdoc cref="NamedEvent"/>
internal readonly record struct NamedEvent<T1, T2>(string Name)
{
    public void Broadcast(T1 first, T2 second) => GameEvent.Instance?.Broadcast(Name, first, second);
}

/// <inheritdoc cref="NamedEvent"/>
internal readonly record struct NamedEvent<T1, T2, T3>(string Name)
{
    public void Broadcast(T1 first, T2 second, T3 third) => GameEvent.Instance?.Broadcast(Name, first, second, third);
}

/// <inheritdoc cref="NamedEvent"/>
internal readonly record struct NamedEvent<T1, T2, T3, T4>(string Name)
{
    public void Broadcast(T1 first, T2 second, T3 third, T4 fourth) => GameEvent.Instance?.Broadcast(Name, first, second, third, fourth);
}
