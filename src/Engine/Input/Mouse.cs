using System.Numerics;

namespace Zvk.Engine.Input;

public enum MouseButton
{
    Left,
    Right,
    Middle,
}

/// <summary>Positions are physical pixels from the lower left corner of the window.</summary>
public static class Mouse
{
    private static bool _moved;
    private static bool _clicked;

    internal static ButtonStates Buttons { get; } = new(Enum.GetValues<MouseButton>().Length);

    /// <summary>Set while the mouse is on a developer's panel: for the game no button is down then.</summary>
    internal static bool IsTaken { get; set; }

    /// <summary>The same as <see cref="Scroll"/>, also while a panel has the mouse.</summary>
    internal static Vector2 Wheel { get; private set; }

    public static Vector2 Position { get; private set; }

    /// <summary>How far the mouse moved in this frame.</summary>
    public static Vector2 Delta { get; private set; }

    /// <summary>Notches of the wheel in this frame; up and right are positive.</summary>
    public static Vector2 Scroll => IsTaken ? Vector2.Zero : Wheel;

    public static bool IsDown(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.IsDown((int)button);
    public static bool WasPressed(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.WasPressed((int)button);
    public static bool WasReleased(MouseButton button = MouseButton.Left) => !IsTaken && Buttons.WasReleased((int)button);

    internal static void NextFrame()
    {
        Buttons.NextFrame();
        Delta = Wheel = Vector2.Zero;
        _clicked = false;
    }

    internal static bool Move(Vector2 position)
    {
        if (_clicked)
            return false;
        // The first known position is no movement.
        Delta += _moved ? position - Position : Vector2.Zero;
        Position = position;
        _moved = true;
        return true;
    }

    internal static void TurnWheel(Vector2 notches) => Wheel += notches;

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
