namespace Zvk.Client.Combat.States;

public enum AiCurrentActionState
{
    Doing = 0,
    ComboEnd = 1,
    TotalEnd = 2,
}

/// <summary>The progress of a script's plan for an actor.</summary>
public sealed class AiActionStateInfo
{
    public int nodeId;
    public AiCurrentActionState state;

    public void Reset() => (nodeId, state) = (0, AiCurrentActionState.TotalEnd);
}
