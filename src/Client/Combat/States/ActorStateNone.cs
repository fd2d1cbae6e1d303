namespace Zvk.Client.Combat.States;

/// <summary>An empty state. No action puts an actor into it.</summary>
public sealed class ActorStateNone : ActorStateImpl;
