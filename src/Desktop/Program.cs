using Zvk.Desktop;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

if (!Options.TryParse(args, out var options, out var fault))
{
    Log.ToConsole(LogLevel.Error, fault, null);
    return 2;
}
if (options.WantsHelp)
{
    Log.ToConsole(LogLevel.Info, Options.Help, null);
    return 0;
}
try
{
    if (options.Script is { } script)
        return ScriptRun.Run(script, options.Data);
    using var game = new Game(options);
    return game.Run();
}
catch (DllNotFoundException error)
{
    // Without the library that opens windows, no dialog can show this either.
    Log.ToConsole(LogLevel.Error, $"The game can't run on this system. On Linux it needs glibc 2.34, which Debian 12 and Ubuntu 22.04 have.\n{error.Message}", null);
    return 1;
}
catch (Exception error)
{
    // The message of an expected error says enough.
    var isExpected = error is PlatformNotSupportedException or IOException or UnauthorizedAccessException;
    Log.ToConsole(LogLevel.Error, isExpected ? error.Message : $"{error}", null);
    // Started by a double click, the program has no console, so a dialog shows the error.
    if (args.Length == 0 && (OperatingSystem.IsWindows() || Console.IsErrorRedirected))
        Window.Complain(Game.Name, error.Message);
    return 1;
}
