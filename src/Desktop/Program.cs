using Zvk.Desktop;
using Zvk.Engine.Graphics;

if (!Options.TryParse(args, out var options, out var fault))
{
    Console.Error.WriteLine(fault);
    return 2;
}
if (options.WantsHelp)
{
    Console.WriteLine(Options.Help);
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
    Console.Error.WriteLine(error.Message);
    // Whoever opened it there by a double click has no console.
    if (OperatingSystem.IsWindows() && args.Length == 0)
        Window.Complain(error.Message);
    return 1;
}
