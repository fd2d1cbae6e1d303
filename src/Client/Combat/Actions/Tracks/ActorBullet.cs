namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Adds the roles of an action at their time.</summary>
public sealed class ActorBullet : ActorLogicImpl;
