namespace Zvk.Engine.Platform;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>The log of the engine and the game. Any thread may write to it.</summary>
public static class Log
{
    /// <summary>Receives each line, with the object it is about, if any. This is the console until the program sets something else.</summary>
    public static Action<LogLevel, string, object?> Sink { get; set; } = ToConsole;

    public static void Info(string text, object? about = null) => Sink(LogLevel.Info, text, about);
    public static void Warning(string text, object? about = null) => Sink(LogLevel.Warning, text, about);
    public static void Error(string text, object? about = null) => Sink(LogLevel.Error, text, about);
    public static void Exception(Exception error, object? about = null) => Sink(LogLevel.Error, error.ToString(), about);

    /// <summary>
    /// Writes to the console. If that fails, because the disk is full or the terminal was closed, the line is lost without an error.
    /// </summary>
    public static void ToConsole(LogLevel level, string text, object? about)
    {
        var line = about is null ? text : $"{text}\n  at {about}";
        try
        {
            (level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(line);
        }
        catch (IOException)
        {
        }
    }
}
