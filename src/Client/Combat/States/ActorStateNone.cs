namespace Zvk.Client.Combat.States;

/// <summary>No action leads here.</summary>
public sealed class ActorStateNone : ActorStateImpl;
