namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Plays the sounds of an action.</summary>
public sealed class ActorAudio : ActorLogicImpl;
