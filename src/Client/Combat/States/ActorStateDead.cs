namespace Zvk.Client.Combat.States;

/// <summary>The actor is dying or dead. It stays so until somebody starts another action.</summary>
public sealed class ActorStateDead : ActorStateImpl;
