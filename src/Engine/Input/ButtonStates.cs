/*
 * Keeps a set of flags per button; NextFrame must run before a frame's events are applied, since
 * it wipes Pressed and Released.
 */
namespace Zvk.Engine.Input;

/// <summary>The state of a device's keys or buttons in this frame. Within one frame a key can be pressed and released.</summary>
internal sealed class ButtonStates(int count)
{
    [Flags]
    private enum State : byte
    {
        Up = 0,
        Down = 1,
        Pressed = 2,
        Released = 4,
    }

    private readonly State[] _states = new State[count];

    public bool IsDown(int button) => Has(button, State.Down);
    public bool WasPressed(int button) => Has(button, State.Pressed);
    public bool WasReleased(int button) => Has(button, State.Released);

    public void NextFrame()
    {
        foreach (ref var state in _states.AsSpan())
            state &= State.Down;
    }

    public void Press(int button)
    {
        // A button that is already held isn't marked as pressed again.
        if (Exists(button) && !IsDown(button))
            _states[button] |= State.Down | State.Pressed;
    }

    public void Release(int button)
    {
        // Pressed stays set, so a tap within one frame goes 0, 3, 6.
        if (IsDown(button))
            _states[button] = _states[button] & ~State.Down | State.Released;
    }

    /// <summary>
    /// Held buttons go up without Released being set.
    /// </summary>
    public void Clear() => Array.Clear(_states);

    /// <summary>
    /// As unsigned, a negative index becomes huge, so one comparison rejects it too.
    /// </summary>
    private bool Exists(int button) => (uint)button < (uint)_states.Length;
    private bool Has(int button, State state) => Exists(button) && (_states[button] & state) != 0;
}
