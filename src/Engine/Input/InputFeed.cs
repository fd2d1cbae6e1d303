using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>
/// Takes in all input, from the window or from a test, and applies it at the start of the next frame.
/// A pointer that is pressed and released between two frames is released one frame later, so that the press can't be missed.
/// Text typed right after Tab or Enter also waits a frame if no text field is open: the key may open one.
/// </summary>
public static class InputFeed
{
    private enum Kind
    {
        Key, MouseMove, MouseButton, Scroll, Touch, Text, Composition, PadButton, Acceleration,
    }

    private readonly record struct InputEvent(Kind Kind, int Id = 0, bool Down = false, Vector2 Value = default, float Amount = 0, string Text = "", TouchPhase Phase = default, float Depth = 0);

    private static readonly Queue<InputEvent> _waiting = new();

    /// <summary>Called in each frame when the new input has been applied, before anything else reads it.</summary>
    internal static Action? Arrived { get; set; }

    /// <summary>Pressing a key that is already down counts as a key repeat.</summary>
    public static void Press(Key key) => Add(new(Kind.Key, (int)key, Down: true));
    public static void Release(Key key) => Add(new(Kind.Key, (int)key));

    public static void MoveMouse(Vector2 position) => Add(new(Kind.MouseMove, Value: position));
    public static void Press(MouseButton button) => Add(new(Kind.MouseButton, (int)button, Down: true));
    public static void Release(MouseButton button) => Add(new(Kind.MouseButton, (int)button));
    public static void Scroll(Vector2 notches) => Add(new(Kind.Scroll, Value: notches));

    /// <summary>Ids are small numbers from 0. They are reused after their finger was lifted.</summary>
    public static void Touch(int id, TouchPhase phase, Vector2 position, float pressure = 1) =>
        Add(new(Kind.Touch, id, Value: position, Amount: pressure, Phase: phase));

    public static void Type(string? text) => Add(new(Kind.Text, Text: text ?? ""));
    public static void Compose(string? text, int cursor) => Add(new(Kind.Composition, cursor, Text: text ?? ""));

    public static void Press(PadButton button) => Add(new(Kind.PadButton, (int)button, Down: true));
    public static void Release(PadButton button) => Add(new(Kind.PadButton, (int)button));

    /// <inheritdoc cref="Accelerometer.Acceleration"/>
    public static void Accelerate(Vector3 gravity) => Add(new(Kind.Acceleration, Value: new(gravity.X, gravity.Y), Depth: gravity.Z));

    /// <summary>Drops all waiting input, and releases all keys, buttons and fingers.</summary>
    public static void Clear()
    {
        _waiting.Clear();
        Keyboard.Clear();
        Mouse.Clear();
        Touches.Clear();
        GamePad.Buttons.Clear();
        Accelerometer.Clear();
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
        while (_waiting.TryPeek(out var next) && Apply(next))
            _waiting.Dequeue();
        Arrived?.Invoke();
    }

    private static bool MayHaveOpenedField =>
        Keyboard.Keys.WasPressed((int)Key.Tab) || Keyboard.Keys.WasPressed((int)Key.Enter) || Keyboard.Keys.WasPressed((int)Key.PadEnter);

    private static void Add(InputEvent input) => _waiting.Enqueue(input);

    /// <summary>Applies an input event; false when it and all behind it must wait for the next frame.</summary>
    private static bool Apply(in InputEvent input) => input.Kind switch
    {
        Kind.Key => input.Down ? Keyboard.Strike((Key)input.Id) : Change(Keyboard.Keys, input),
        Kind.MouseMove => Mouse.Move(input.Value),
        Kind.MouseButton => Mouse.Click(input.Id, input.Down),
        Kind.Scroll => Mouse.TurnWheel(input.Value),
        Kind.Touch => Touches.Change(input.Id, input.Phase, input.Value, input.Amount),
        Kind.Text => (TextInput.IsActive || !MayHaveOpenedField) && TextInput.Type(input.Text),
        Kind.Composition => TextInput.Compose(input.Text, input.Id),
        Kind.PadButton => Change(GamePad.Buttons, input),
        _ => Accelerometer.Change(new(input.Value, input.Depth)),
    };

    private static bool Change(ButtonStates states, in InputEvent input)
    {
        if (input.Down)
            states.Press(input.Id);
        else
            states.Release(input.Id);
        return true;
    }
}
