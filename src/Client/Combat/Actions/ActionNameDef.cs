namespace Zvk.Client.Combat.Actions;

/// <summary>Names of actions that mean something to fights, in whatever file they stand.</summary>
public static class ActionNameDef
{
    public const string Stand = "stand";
    public const string Walk = "walk";

    /// <summary>No action of its own: it only turns and speeds up the one that runs.</summary>
    public const string Empty = "empty";

    /// <summary>How added roles end that don't say otherwise.</summary>
    public const string End = "end";
    public const string Preview = "preview";

    // Back to the place in the line, when it is far.
    public const string Blink = "blink";
    public const string Blink2 = "blink_2";

    public const string Drop = "drop";
    public const string DropEnd = "dropend";
    public const string Lie = "lie";

    // Reactions, each with the one for those who die of it.
    public const string BehitMiddle = "behit_middle";
    public const string BehitMiddleDead = "behit_middle_dead";
    public const string BehitUp = "behit_up";
    public const string BehitUpDead = "behit_up_dead";
    public const string Push = "push";
    public const string Push3 = "push_3";
    public const string PushDead = "push_dead";
    public const string Defence = "defence";
    public const string DefenceDead = "defence_dead";
    public const string DefenceLoop = "defence_loop";

    public const string Dead = "dead";
    public const string WinPose = "winpose";
    public const string Lose = "lose";
}
