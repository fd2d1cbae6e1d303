namespace Zvk.Client.Combat.States;

/// <summary>The actor lies dead until somebody starts another action.</summary>
public sealed class ActorStateDead : ActorStateImpl;
