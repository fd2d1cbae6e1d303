namespace Zvk.Engine.Input;

/// <summary>Buttons by their position, since manufacturers label them differently.</summary>
public enum PadButton
{
    South, East, West, North,
    Back, Guide, Start,
    LeftStick, RightStick,
    LeftShoulder, RightShoulder,
    Up, Down, Left, Right,
}

/// <summary>All connected game pads act as one.</summary>
public static class GamePad
{
    internal static ButtonStates Buttons { get; } = new(Enum.GetValues<PadButton>().Length);

    public static bool WasPressed(PadButton button) => Buttons.WasPressed((int)button);
}
