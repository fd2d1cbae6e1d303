namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Shakes the camera.</summary>
public sealed class ActorCameraShake : ActorLogicImpl;
