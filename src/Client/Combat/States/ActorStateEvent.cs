using Zvk.Client.Combat.Actors;

namespace Zvk.Client.Combat.States;

/// <summary>An actor is about to enter a state. The value is the action that leads there.</summary>
public sealed class ActorStateEvent : EventBase
{
    public const string NEW_STATE = "NEW_STATE";

    public ActorStateEvent() { }

    public ActorStateEvent(string type, object? value) : base(type, value) { }
}
