namespace Zvk.Client.Combat;

/// <summary>How a player commands actors: by the pad, or by cards and buttons.</summary>
public enum INPUT_MODE
{
    IM_Joystick = 0,
    IM_Button = 1,
    IM_UI = 2,
}
