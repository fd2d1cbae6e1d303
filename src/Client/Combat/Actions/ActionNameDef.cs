namespace Zvk.Client.Combat.Actions;

/// <summary>Names of actions that have a fixed meaning in all action-logic files.</summary>
public static class ActionNameDef
{
    public const string Stand = "stand";
    public const string Walk = "walk";

    /// <summary>Not an action of its own: it only changes direction and speed of the running one.</summary>
    public const string Empty = "empty";

    /// <summary>Ends an added role. Roles whose data name no last action end with it.</summary>
    public const string End = "end";
    public const string Preview = "preview";

    // A jump to a place, instead of a long run.
    public const string Blink = "blink";
    public const string Blink2 = "blink_2";

    public const string Drop = "drop";
    public const string DropEnd = "dropend";
    public const string Lie = "lie";

    // Reactions to hits, each with the variant for actors that die of the hit.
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
