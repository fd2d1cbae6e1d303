using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>
/// The text that the player types, as the system's input method delivers it. It arrives only between <see cref="Start"/> and
/// <see cref="Stop"/>, while a text field is being edited.
/// </summary>
public static class TextInput
{
    /// <summary>The text that was finished in this frame.</summary>
    public static string Typed { get; private set; } = "";

    /// <summary>What the input method is still composing: shown in the field, not part of its text yet.</summary>
    public static string Composition { get; private set; } = "";

    /// <summary>The cursor's position inside the composition, in characters.</summary>
    public static int CompositionCursor { get; private set; }

    public static bool IsActive { get; private set; }

    /// <summary>The caret's lower left corner and size in pixels. The input method shows its list of candidates beside it.</summary>
    public static (Vector2 Corner, Vector2 Size) Area { get; private set; }

    /// <summary>May be called again while active, when the cursor moves.</summary>
    public static void Start(Vector2 corner, Vector2 size)
    {
        IsActive = true;
        Area = (corner, size);
    }

    public static void Stop()
    {
        IsActive = false;
        Composition = "";
        CompositionCursor = 0;
    }

    internal static void NextFrame() => Typed = "";

    internal static void Type(string text)
    {
        if (!IsActive)
            return;
        Typed += text;
        Keyboard.Write(text);
        Compose("", 0);
    }

    internal static void Compose(string text, int cursor)
    {
        if (!IsActive)
            return;
        Composition = text;
        CompositionCursor = Math.Clamp(cursor, 0, text.Length);
    }
}
