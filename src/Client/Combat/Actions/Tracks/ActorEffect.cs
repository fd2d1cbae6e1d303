namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Shows the effects of an action.</summary>
public sealed class ActorEffect : ActorLogicImpl
{
    /// <summary>Lets go of those that end by themselves.</summary>
    /// <param name="stop">They end at once.</param>
    public void ClearShowEffect(bool stop) { }

    /// <summary>Ends those that last as long as their action.</summary>
    public void ClearDurationBindingEffect() { }
}
