using System.Runtime.CompilerServices;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Core.Logging;

/// <summary>
/// The game's log: each line has a level and a tag for the area it comes from. Any thread may write, also before the manager exists.
/// </summary>
public sealed class GameDebug : SingletonBehaviour<GameDebug>
{
    public enum LogLevel
    {
        /// <summary>Never written by <see cref="Log"/>.</summary>
        Debug,

        /// <summary>Written for the tags that the configuration lists.</summary>
        Info,
        Warning,
        Error,
    }

    private static uint _lastKey;
    private static long _silentUntil;

    /// <summary>The tags whose Info lines are written; null until the constant configuration has been read.</summary>
    public static string[]? LogTags { get; set; }

    /// <summary>Writes nothing: a debug line costs only its call.</summary>
    public static void Log(string tag, object? message, object? context = null) { }

    public static void LogInfo(string tag, object? message, object? context = null)
    {
        if (IsValid(LogLevel.Info, tag))
            LogImpl("CS", LogLevel.Info, tag, message, context);
    }

    /// <summary>For interpolated texts: they are only built if lines with this tag are written.</summary>
    public static void LogInfo(string tag, [InterpolatedStringHandlerArgument(nameof(tag))] ref InfoText message)
    {
        if (IsValid(LogLevel.Info, tag))
            LogImpl("CS", LogLevel.Info, tag, message.Finish());
    }

    public static void LogWarning(string tag, object? message, object? context = null) =>
        LogImpl("CS", LogLevel.Warning, tag, message, context);

    public static void LogError(string tag, object? message, object? context = null) =>
        LogImpl("CS", LogLevel.Error, tag, message, context);

    /// <summary>Logs an error unless the condition holds, and returns the condition.</summary>
    public static bool Assert(bool condition, string tag, object? message, object? context = null)
    {
        if (!condition)
            LogError(tag, message, context);
        return condition;
    }

    /// <summary>
    /// For messages that would be written in every frame: repeats of the last message are dropped for that many seconds, counted from the
    /// first repeat. Main thread only.
    /// </summary>
    public static void LogWithInterval(string tag, string? message, long outputInterval = 1, LogLevel level = LogLevel.Debug, object? context = null)
    {
        if (outputInterval < 1 || level < 0)
            return;
        var key = StringHash.CalculateHash(tag + message);
        if (key == _lastKey)
        {
            var now = GameTime.tickCount;
            if (_silentUntil == 0)
                _silentUntil = now + outputInterval * TimeSpan.TicksPerSecond;
            if (_silentUntil > now)
                return;
        }
        _silentUntil = 0;
        _lastKey = key;
        LogImpl("CS", level, tag, message, context);
    }

    public static bool IsValid(LogLevel level, string tag) => level switch
    {
        LogLevel.Debug => false,
        LogLevel.Info => LogTags is { } tags && Array.IndexOf(tags, tag) >= 0,
        _ => true,
    };

    /// <summary>Writes one line, whatever its level and tag. <paramref name="assemble"/> says where it comes from: "CS" for C#.</summary>
    public static void LogImpl(string assemble, LogLevel level, string tag, object? message, object? context = null)
    {
        var line = $"[{DateTime.Now:HH:mm:ss}|{assemble}-{level}|{tag}]\n{message}";
        Engine.Platform.Log.Sink(level switch
        {
            LogLevel.Warning => Engine.Platform.LogLevel.Warning,
            LogLevel.Error => Engine.Platform.LogLevel.Error,
            _ => Engine.Platform.LogLevel.Info,
        }, line, context);
    }
}
