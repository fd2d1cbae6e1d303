namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Fades the stage, or others.</summary>
public sealed class ActorSceneFade : ActorLogicImpl;
