using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>
/// Where everything the player does comes in: from the window, from a journey, from a test. It shows at the next frame.
/// A pointer that is pressed and let go between two frames takes two frames, so that nobody misses where it was pressed.
/// What is written right after Tab or Enter, where no field was open, comes a frame later too: the key may open one.
/// </summary>
public static class InputFeed
{
    private enum Kind
    {
        Key, MouseMove, MouseButton, Scroll, Touch, Text, Composition, PadButton, PadAxis, Acceleration,
    }

    private readonly record struct Happening(Kind Kind, int Id = 0, bool Down = false, Vector2 Value = default, float Amount = 0, string Text = "", TouchPhase Phase = default, float Depth = 0);

    private static readonly Queue<Happening> _waiting = new();

    /// <summary>Called in each frame before anybody else sees what came in.</summary>
    internal static Action? Arrived { get; set; }

    /// <summary>Pressing a key that is down counts as its repetition.</summary>
    public static void Press(Key key) => Add(new(Kind.Key, (int)key, Down: true));
    public static void Release(Key key) => Add(new(Kind.Key, (int)key));

    public static void MoveMouse(Vector2 position) => Add(new(Kind.MouseMove, Value: position));
    public static void Press(MouseButton button) => Add(new(Kind.MouseButton, (int)button, Down: true));
    public static void Release(MouseButton button) => Add(new(Kind.MouseButton, (int)button));
    public static void Scroll(Vector2 notches) => Add(new(Kind.Scroll, Value: notches));

    /// <summary>Ids are small numbers from 0, used again when their finger has gone.</summary>
    public static void Touch(int id, TouchPhase phase, Vector2 position, float pressure = 1) =>
        Add(new(Kind.Touch, id, Value: position, Amount: pressure, Phase: phase));

    public static void Type(string text) => Add(new(Kind.Text, Text: text));
    public static void Compose(string text, int cursor) => Add(new(Kind.Composition, cursor, Text: text));

    public static void Press(PadButton button) => Add(new(Kind.PadButton, (int)button, Down: true));
    public static void Release(PadButton button) => Add(new(Kind.PadButton, (int)button));
    public static void Tilt(PadAxis axis, float value) => Add(new(Kind.PadAxis, (int)axis, Amount: value));

    /// <inheritdoc cref="Accelerometer.Acceleration"/>
    public static void Accelerate(Vector3 gravity) => Add(new(Kind.Acceleration, Value: new(gravity.X, gravity.Y), Depth: gravity.Z));

    /// <summary>Forgets what is waiting and lets go of everything.</summary>
    public static void Clear()
    {
        _waiting.Clear();
        Keyboard.Clear();
        Mouse.Clear();
        Touches.Clear();
        GamePad.Clear();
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
        while (_waiting.TryPeek(out var next) && Take(next))
            _waiting.Dequeue();
        Arrived?.Invoke();
    }

    private static bool HasMovedOn =>
        Keyboard.Keys.WasPressed((int)Key.Tab) || Keyboard.Keys.WasPressed((int)Key.Enter) || Keyboard.Keys.WasPressed((int)Key.PadEnter);

    private static void Add(Happening happening) => _waiting.Enqueue(happening);

    /// <summary>False when it must wait for the next frame, and all behind it too.</summary>
    private static bool Take(in Happening it) => it.Kind switch
    {
        Kind.Key => it.Down ? Keyboard.Strike((Key)it.Id) : Change(Keyboard.Keys, it),
        Kind.MouseMove => Mouse.Move(it.Value),
        Kind.MouseButton => Mouse.Click(it.Id, it.Down),
        Kind.Scroll => Mouse.Turn(it.Value),
        Kind.Touch => Touches.Change(it.Id, it.Phase, it.Value, it.Amount),
        Kind.Text => (TextInput.IsActive || !HasMovedOn) && TextInput.Type(it.Text),
        Kind.Composition => TextInput.Compose(it.Text, it.Id),
        Kind.PadButton => Change(GamePad.Buttons, it),
        Kind.Acceleration => Accelerometer.Change(new(it.Value, it.Depth)),
        _ => GamePad.Tilt(it.Id, it.Amount),
    };

    private static bool Change(ButtonStates states, in Happening it)
    {
        if (it.Down)
            states.Press(it.Id);
        else
            states.Release(it.Id);
        return true;
    }
}
