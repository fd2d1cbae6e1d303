namespace Zvk.Engine.Input;

public static class Keyboard
{
    /// <summary>A key that was struck, or text that was typed, with the modifier keys that were down at that moment.</summary>
    private readonly record struct Stroke(Key Key, string? Text, bool Shift, bool Alt, bool Command);

    private static readonly List<Stroke> _strokes = [];
    private static Stroke? _reported;

    internal static ButtonStates Keys { get; } = new(Enum.GetValues<Key>().Length);

    /// <summary>Set while a developer's panel uses the keyboard: for the game no key is down then.</summary>
    internal static bool IsTaken { get; set; }

    public static bool Shift => _reported?.Shift ?? (IsDown(Key.LeftShift) || IsDown(Key.RightShift));
    public static bool Alt => _reported?.Alt ?? (IsDown(Key.LeftAlt) || IsDown(Key.RightAlt));

    /// <summary>The key for shortcuts such as copy and paste: Control, or Command on a Mac.</summary>
    public static bool Command => _reported?.Command ?? (OperatingSystem.IsMacOS()
        ? IsDown(Key.LeftCommand) || IsDown(Key.RightCommand)
        : IsDown(Key.LeftControl) || IsDown(Key.RightControl));

    public static bool IsDown(Key key) => !IsTaken && Keys.IsDown((int)key);

    public static bool WasPressed(Key key) => !IsTaken && Keys.WasPressed((int)key);

    public static bool WasReleased(Key key) => !IsTaken && Keys.WasReleased((int)key);

    /// <summary>
    /// Reports in order which keys were struck in this frame, repeats of held ones included, and what text was typed between them.
    /// During each call <see cref="Shift"/>, <see cref="Alt"/> and <see cref="Command"/> are as they were at that stroke.
    /// </summary>
    public static void TellStrokes(Action<Key> struck, Action<string> written)
    {
        if (IsTaken)
            return;
        try
        {
            for (var i = 0; i < _strokes.Count; i++)
            {
                _reported = _strokes[i];
                if (_strokes[i] is { Text: { } text })
                    written(text);
                else
                    struck(_strokes[i].Key);
            }
        }
        finally
        {
            _reported = null;
        }
    }

    internal static void NextFrame()
    {
        Keys.NextFrame();
        _strokes.Clear();
    }

    internal static void Strike(Key key)
    {
        Keys.Press((int)key);
        if (Keys.IsDown((int)key))
            Remember(key, null);
    }

    internal static void Write(string text) => Remember(default, text);

    internal static void Clear()
    {
        Keys.Clear();
        _strokes.Clear();
    }

    private static void Remember(Key key, string? text) => _strokes.Add(new(key, text, Shift, Alt, Command));
}
