using System.Numerics;

namespace Zvk.Engine.Input;

public enum MouseButton
{
    Left,
    Right,
    Middle,
}

/// <summary>Positions are real pixels from the lower left of the window.</summary>
public static class Mouse
{
    private static bool _moved;
    private static bool _clicked;

    internal static ButtonStates Buttons { get; } = new(Enum.GetValues<MouseButton>().Length);

    /// <summary>The mouse is on a developer's panel: for all others no button is down.</summary>
    internal static bool IsTaken { get; set; }

    /// <summary>What <see cref="Scroll"/> tells, whoever it is meant for.</summary>
    internal static Vector2 Turned { get; private set; }

    public static Vector2 Position { get; private set; }

    /// <summary>How far it went in this frame.</summary>
    public static Vector2 Delta { get; private set; }

    /// <summary>Notches of the wheel in this frame; up and right are positive.</summary>
    public static Vector2 Scroll => IsTaken ? Vector2.Zero : Turned;

    public static bool IsDown(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.IsDown((int)button);
    public static bool WasPressed(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.WasPressed((int)button);
    public static bool WasReleased(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.WasReleased((int)button);

    internal static void NextFrame()
    {
        Buttons.NextFrame();
        Delta = Turned = Vector2.Zero;
        _clicked = false;
    }

    internal static bool Move(Vector2 position)
    {
        if (_clicked)
            return false;
        // The first position ever is no movement.
        Delta += _moved ? position - Position : Vector2.Zero;
        Position = position;
        _moved = true;
        return true;
    }

    internal static bool Turn(Vector2 notches)
    {
        Turned += notches;
        return true;
    }

    internal static bool Click(int button, bool down)
    {
        if (_clicked)
            return false;
        if (down)
            Buttons.Press(button);
        else
            Buttons.Release(button);
        return _clicked = true;
    }

    internal static void Clear()
    {
        NextFrame();
        Buttons.Clear();
        Position = Vector2.Zero;
        _moved = false;
    }
}
