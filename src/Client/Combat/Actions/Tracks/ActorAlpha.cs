namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Fades the actor in or out.</summary>
public sealed class ActorAlpha : ActorLogicImpl;
