using System.Numerics;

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

public enum PadAxis
{
    LeftX, LeftY, RightX, RightY, LeftTrigger, RightTrigger,
}

/// <summary>All connected game pads act as one.</summary>
public static class GamePad
{
    /// <summary>Smaller deflections count as none: a released stick rarely returns exactly to the middle.</summary>
    private const float DeadZone = 0.2f;

    private static readonly float[] _axes = new float[Enum.GetValues<PadAxis>().Length];

    internal static ButtonStates Buttons { get; } = new(Enum.GetValues<PadButton>().Length);

    /// <summary>Up and right are positive. The vector's length is at most 1.</summary>
    public static Vector2 LeftStick => Stick(PadAxis.LeftX, PadAxis.LeftY);
    public static Vector2 RightStick => Stick(PadAxis.RightX, PadAxis.RightY);

    /// <summary>0 to 1.</summary>
    public static float LeftTrigger => _axes[(int)PadAxis.LeftTrigger];
    public static float RightTrigger => _axes[(int)PadAxis.RightTrigger];

    public static bool IsDown(PadButton button) => Buttons.IsDown((int)button);
    public static bool WasPressed(PadButton button) => Buttons.WasPressed((int)button);
    public static bool WasReleased(PadButton button) => Buttons.WasReleased((int)button);

    internal static bool Tilt(int axis, float value)
    {
        if ((uint)axis < (uint)_axes.Length)
            _axes[axis] = value;
        return true;
    }

    internal static void Clear()
    {
        Buttons.Clear();
        Array.Clear(_axes);
    }

    private static Vector2 Stick(PadAxis x, PadAxis y)
    {
        var tilt = new Vector2(_axes[(int)x], _axes[(int)y]);
        var length = tilt.Length();
        return length <= DeadZone ? Vector2.Zero : tilt / length * Math.Min(1, (length - DeadZone) / (1 - DeadZone));
    }
}
