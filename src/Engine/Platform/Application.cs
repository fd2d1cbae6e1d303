namespace Zvk.Engine.Platform;

/// <summary>The state of the program as a whole: paused, focused, quitting. Without focus it goes on; while minimised it is paused.</summary>
public static class Application
{
    private static bool _paused;

    /// <summary>Raised when <see cref="IsPaused"/> changes, with its new value.</summary>
    public static event Action<bool>? PauseChanged;

    /// <summary>True from <see cref="Quit"/> on. Destruction callbacks can tell by it that the whole program ends.</summary>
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

    /// <summary>Whether the game's window has the keyboard focus.</summary>
    public static bool HasFocus { get; set; } = true;

    /// <summary>
    /// Called when the player closes the window. To save something first, return false and call <see cref="Quit"/> later. It is called
    /// once only: if the player closes the window again, the program quits at once.
    /// </summary>
    public static Func<bool>? MayClose { get; set; }

    /// <summary>The most frames per second, whatever the display's rate; 0 for no limit.</summary>
    public static int FrameRate { get; set; } = 60;

    /// <summary>
    /// How many refreshes of the display one frame lasts; 0 to ignore them. The limit of <see cref="FrameRate"/> applies as well.
    /// </summary>
    public static int VerticalSyncs { get; set; } = 1;

    /// <summary>The exit code of the process; 0 for success.</summary>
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
