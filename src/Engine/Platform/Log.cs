namespace Zvk.Engine.Platform;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>Where every line of the engine and the game ends up. Any thread may write.</summary>
public static class Log
{
    /// <summary>Takes each line with the object it is about, if any. The console until the program sets another.</summary>
    public static Action<LogLevel, string, object?> Sink { get; set; } = ToConsole;

    public static void Info(string text, object? about = null) => Sink(LogLevel.Info, text, about);
    public static void Warning(string text, object? about = null) => Sink(LogLevel.Warning, text, about);
    public static void Error(string text, object? about = null) => Sink(LogLevel.Error, text, about);
    public static void Exception(Exception error, object? about = null) => Sink(LogLevel.Error, error.ToString(), about);

    /// <summary>On a full disk, or when the terminal has been closed, the line is lost and nothing else.</summary>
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
