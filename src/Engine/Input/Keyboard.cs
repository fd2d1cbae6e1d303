namespace Zvk.Engine.Input;

public static class Keyboard
{
    /// <summary>A key, or a text where there is none, with the keys that were held to change its meaning.</summary>
    private readonly record struct Stroke(Key Key, string? Text, bool Shift, bool Alt, bool Command);

    private static readonly List<Stroke> _strokes = [];
    private static Stroke? _told;

    internal static ButtonStates Keys { get; } = new(Enum.GetValues<Key>().Length);

    /// <summary>The keys are meant for a developer's panel: for all others none is down.</summary>
    internal static bool IsTaken { get; set; }

    public static bool Shift => _told?.Shift ?? (IsDown(Key.LeftShift) || IsDown(Key.RightShift));
    public static bool Alt => _told?.Alt ?? (IsDown(Key.LeftAlt) || IsDown(Key.RightAlt));

    /// <summary>The key that copies and pastes: Control, or Command on a Mac.</summary>
    public static bool Command => _told?.Command ?? (OperatingSystem.IsMacOS()
        ? IsDown(Key.LeftCommand) || IsDown(Key.RightCommand)
        : IsDown(Key.LeftControl) || IsDown(Key.RightControl));

    public static bool IsDown(Key key) => !IsTaken && Keys.IsDown((int)key);

    /// <summary>Went down in this frame.</summary>
    public static bool WasPressed(Key key) => !IsTaken && Keys.WasPressed((int)key);

    /// <summary>Came up in this frame.</summary>
    public static bool WasReleased(Key key) => !IsTaken && Keys.WasReleased((int)key);

    /// <summary>
    /// Tells in their order which keys were struck in this frame, held ones again and again, and what was written between them.
    /// Meanwhile <see cref="Shift"/>, <see cref="Alt"/> and <see cref="Command"/> are as they were with each.
    /// </summary>
    public static void TellStrokes(Action<Key> struck, Action<string> written)
    {
        if (IsTaken)
            return;
        try
        {
            for (var i = 0; i < _strokes.Count; i++)
            {
                _told = _strokes[i];
                if (_strokes[i] is { Text: { } text })
                    written(text);
                else
                    struck(_strokes[i].Key);
            }
        }
        finally
        {
            _told = null;
        }
    }

    internal static void NextFrame()
    {
        Keys.NextFrame();
        _strokes.Clear();
    }

    internal static bool Strike(Key key)
    {
        Keys.Press((int)key);
        if (Keys.IsDown((int)key))
            Remember(key, null);
        return true;
    }

    internal static void Write(string text) => Remember(default, text);

    internal static void Clear()
    {
        Keys.Clear();
        _strokes.Clear();
    }

    private static void Remember(Key key, string? text) => _strokes.Add(new(key, text, Shift, Alt, Command));
}
