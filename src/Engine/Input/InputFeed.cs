using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>
/// Takes in all input, from the window or from a test, and applies it at the start of the next frame.
/// A pointer that is pressed and released between two frames is released one frame later, so that the press can't be missed.
/// Text typed right after Tab or Enter also waits a frame if no text field is open: the key may open one.
/// </summary>
public static class InputFeed
{
    /// <summary>Each applies an event. It returns false if that event, and all behind it, must wait for the next frame.</summary>
    private static readonly Queue<Func<bool>> _waiting = new();

    /// <summary>Called in each frame when the new input has been applied, before anything else reads it.</summary>
    internal static Action? Arrived { get; set; }

    /// <summary>Pressing a key that is already down counts as a key repeat.</summary>
    public static void Press(Key key) => Add(() => Keyboard.Strike(key));
    public static void Release(Key key) => Add(() => Keyboard.Keys.Release((int)key));

    public static void MoveMouse(Vector2 position) => Add(() => Mouse.Move(position));
    public static void Press(MouseButton button) => Add(() => Mouse.Click((int)button, down: true));
    public static void Release(MouseButton button) => Add(() => Mouse.Click((int)button, down: false));
    public static void Scroll(Vector2 notches) => Add(() => Mouse.TurnWheel(notches));

    /// <summary>Ids are small numbers from 0. They are reused after their finger was lifted.</summary>
    public static void Touch(int id, TouchPhase phase, Vector2 position, float pressure = 1) => Add(() => Touches.Change(id, phase, position, pressure));

    public static void Type(string? text) => Add(() =>
    {
        if (!TextInput.IsActive && MayHaveOpenedField)
            return false;
        TextInput.Type(text ?? "");
        return true;
    });

    public static void Compose(string? text, int cursor) => Add(() => TextInput.Compose(text ?? "", cursor));

    public static void Press(PadButton button) => Add(() => GamePad.Buttons.Press((int)button));
    public static void Release(PadButton button) => Add(() => GamePad.Buttons.Release((int)button));

    /// <inheritdoc cref="Accelerometer.Acceleration"/>
    public static void Accelerate(Vector3 gravity) => Add(() => Accelerometer.Acceleration = gravity);

    /// <summary>Drops all waiting input, and releases all keys, buttons and fingers.</summary>
    public static void Clear()
    {
        _waiting.Clear();
        Keyboard.Clear();
        Mouse.Clear();
        Touches.Clear();
        GamePad.Buttons.Clear();
        Accelerometer.Acceleration = default;
        TextInput.Stop();
        TextInput.NextFrame();
    }

    internal static void NextFrame()
    {
        Keyboard.NextFrame();
        Mouse.NextFrame();
        Touches.NextFrame();
        GamePad.Buttons.NextFrame();
        TextInput.NextFrame();
        while (_waiting.TryPeek(out var apply) && apply())
            _waiting.Dequeue();
        Arrived?.Invoke();
    }

    private static bool MayHaveOpenedField =>
        Keyboard.Keys.WasPressed((int)Key.Tab) || Keyboard.Keys.WasPressed((int)Key.Enter) || Keyboard.Keys.WasPressed((int)Key.PadEnter);

    private static void Add(Func<bool> apply) => _waiting.Enqueue(apply);

    private static void Add(Action apply) => _waiting.Enqueue(() =>
    {
        apply();
        return true;
    });
}
