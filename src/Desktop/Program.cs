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
catch (Exception error) when (error is PlatformNotSupportedException or IOException or UnauthorizedAccessException)
{
    Log.ToConsole(LogLevel.Error, error.Message, null);
    // Started by a double click, the program has no console, so a dialog shows the error.
    if (args.Length == 0 && (OperatingSystem.IsWindows() || Console.IsErrorRedirected))
        Window.Complain(Game.Name, error.Message);
    return 1;
}
