namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Brings the camera closer, and slows time down.</summary>
public sealed class ActorCameraFov : ActorLogicImpl;
