namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Colours the actor.</summary>
public sealed class ActorColorMask : ActorLogicImpl
{
    public void ClearMaskColor() { }
}
