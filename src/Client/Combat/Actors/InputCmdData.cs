namespace Zvk.Client.Combat.Actors;

/// <summary>One input for an actor, from a player or from the fight.</summary>
public struct InputCmdData
{
    /// <summary>Above 0 to the right, below 0 to the left.</summary>
    public int dir;

    /// <summary>A number of <see cref="Schema.InputCmdEnum"/>.</summary>
    public int cmd;

    /// <summary>For a run: how far from the target it ends.</summary>
    public float distance;

    /// <summary>For a run: it ends exactly there.</summary>
    public bool first;

    public void ClearCmd() => this = default;
}
