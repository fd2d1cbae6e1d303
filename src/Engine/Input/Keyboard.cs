namespace Zvk.Engine.Input;

public static class Keyboard
{
    internal static ButtonStates Keys { get; } = new(Enum.GetValues<Key>().Length);

    /// <summary>The keys are meant for a developer's panel: for all others none is down.</summary>
    internal static bool IsTaken { get; set; }

    public static bool Shift => IsDown(Key.LeftShift) || IsDown(Key.RightShift);
    public static bool Alt => IsDown(Key.LeftAlt) || IsDown(Key.RightAlt);

    /// <summary>The key that copies and pastes: Control, or Command on a Mac.</summary>
    public static bool Command => OperatingSystem.IsMacOS()
        ? IsDown(Key.LeftCommand) || IsDown(Key.RightCommand)
        : IsDown(Key.LeftControl) || IsDown(Key.RightControl);

    public static bool IsDown(Key key) => !IsTaken && Keys.IsDown((int)key);

    /// <summary>Went down in this frame.</summary>
    public static bool WasPressed(Key key) => !IsTaken && Keys.WasPressed((int)key);

    /// <summary>Came up in this frame.</summary>
    public static bool WasReleased(Key key) => !IsTaken && Keys.WasReleased((int)key);

    /// <summary>Went down, or repeats because it is held: what moves a text cursor.</summary>
    public static bool WasStruck(Key key) => !IsTaken && (Keys.WasPressed((int)key) || Keys.WasRepeated((int)key));
}
