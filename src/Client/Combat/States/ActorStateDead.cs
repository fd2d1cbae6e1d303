namespace Zvk.Client.Combat.States;

/// <summary>Until somebody starts another action.</summary>
public sealed class ActorStateDead : ActorStateImpl;
