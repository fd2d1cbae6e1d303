namespace Zvk.Engine.Platform;

/// <summary>What happens to the program as a whole. It runs on without focus; minimised, it counts as paused.</summary>
public static class Application
{
    private static bool _paused;

    /// <summary>Raised once at each change, with true for a pause.</summary>
    public static event Action<bool>? PauseChanged;

    /// <summary>The end has begun: objects that go now go with all others.</summary>
    public static bool IsQuitting { get; internal set; }

    public static bool IsPaused
    {
        get => _paused;
        set
        {
            if (_paused == value)
                return;
            _paused = value;
            PauseChanged?.Invoke(value);
        }
    }

    /// <summary>The player's keys and pointer are meant for the game's window, not for another program's.</summary>
    public static bool HasFocus { get; set; } = true;

    /// <summary>Asked when the player closes the window. Whoever has something to save first says false, and quits then; the next time nobody is asked.</summary>
    public static Func<bool>? MayClose { get; set; }

    /// <summary>Frames a second to hold on every display; 0 for as many as come.</summary>
    public static int FrameRate { get; set; } = 60;

    /// <summary>How many refreshes of the display one frame should last; 0 when the display has no say. <see cref="FrameRate"/> holds besides.</summary>
    public static int VerticalSyncs { get; set; } = 1;

    /// <summary>What the program tells whoever started it; 0 when all went well.</summary>
    public static int ExitCode { get; private set; }

    internal static void Close()
    {
        var mayClose = MayClose;
        MayClose = null;
        if (mayClose?.Invoke() != false)
            Quit();
    }

    /// <summary>The program ends after this frame.</summary>
    public static void Quit(int exitCode = 0)
    {
        if (IsQuitting)
            return;
        IsQuitting = true;
        ExitCode = exitCode;
    }
}
