/*
 * Turns the command line into one object with the program's options, and holds the help text.
 * TryParse walks the arguments once: TakeFlag is offered each name first, and what it declines
 * must be a known name with a value after it, which TakeValue stores and checks. The walk stops at
 * the first fault. Options that exclude each other are compared only after it, so their order on
 * the command line doesn't matter. The object exists even after a fault, but is then only partly
 * filled, so callers must look at the result first.
 */
using System.Diagnostics.CodeAnalysis;
using System.Globalization;

namespace Zvk.Desktop;

/// <summary>The options of the command line.</summary>
public sealed class Options
{
    /// <summary>
    /// With two dollar signs only doubled braces insert a value, so the single braces of the --link
    /// example are printed as they stand. As a constant, the text can only insert other constants.
    /// </summary>
    public const string Help = $$"""
        {{Game.Name}}, a game hosted by Zvk.

          --offscreen         draw without a display
          --size 1280x720     size of the window in pixels
          --frames N          run exactly N frames of 1/60 s, then end
          --shot FILE.png     write the last frame as a picture
          --drive             read commands from standard input, one a line; "help" lists them
          --window NAME       open this window of the game and nothing else: Gallery shows all widgets
          --scene NAME        begin in this scene, an editor for example: FurnitureEdit
          --source FOLDER     the folder of the game's sources, "game": editors change them, and its servers read their answers there
          --script FILE.lua   run this script in the game without a window, and print what it returns
          --data FOLDER       write everything below this folder; default: the user's data folder
          --server ADDRESS    fetch the configuration from this server, for example http://127.0.0.1:8080
          --link JSON         tell the game which link it was opened by: {"window": "News"}
          --help              show this
        """;

    public bool WantsHelp { get; private set; }
    public bool Offscreen { get; private set; }
    public int Width { get; private set; } = 1280;
    public int Height { get; private set; } = 720;

    /// <summary>The number of frames to run; null to run until the player ends the game.</summary>
    public int? Frames { get; private set; }

    public string? Shot { get; private set; }
    public bool Drive { get; private set; }
    public string? Window { get; private set; }
    public string? Scene { get; private set; }
    public string? Source { get; private set; }
    /// <summary>
    /// Program checks this before it creates the game, and hands only Data on to the script's run.
    /// </summary>
    public string? Script { get; private set; }
    public string? Data { get; private set; }
    public Uri? Server { get; private set; }
    public string? Link { get; private set; }

    /// <summary>Reads the command line. False at the first mistake, which <paramref name="fault"/> then describes.</summary>
    public static bool TryParse(ReadOnlySpan<string> args, out Options options, [NotNullWhen(false)] out string? fault)
    {
        options = new Options();
        fault = null;
        for (var i = 0; i < args.Length && fault is null; i++)
        {
            var name = args[i];
            if (options.TakeFlag(name))
                continue;
            // A name added here needs its own case in TakeValue too, or the default there would
            // read its value as a server address.
            if (name is not ("--size" or "--frames" or "--shot" or "--window" or "--scene" or "--source" or "--script" or "--data" or "--server" or "--link"))
                fault = $"There is no option {name}; --help lists them.";
            else if (i + 1 == args.Length)
                fault = $"{name} needs a value.";
            else if (!options.TakeValue(name, args[++i]))
                fault = name == "--source" ? $"{name}: there is no folder \"{args[i]}\"." : $"{name} can't be \"{args[i]}\".";
        }
        // This and the next two checks run only while there is no fault, so the first one found is
        // the one reported.
        if (fault is null && options.Drive && options.Frames is not null)
            fault = "--drive and --frames exclude each other: use the command step.";
        if (fault is null && options.Window is not null && options.Scene is not null)
            fault = "--window and --scene exclude each other: a window has a scene of its own.";
        if (fault is null && options.Window is not null && options.Server is not null)
            fault = "--window and --server exclude each other: the window gets its data from the servers of this program.";
        return fault is null;
    }

    /// <summary>"1280x720", at most 16384 each way.</summary>
    public static bool TryParseSize(string text, out int width, out int height)
    {
        // Set first because the conditions below stop at the first that fails, which may be before
        // the height is read.
        height = 0;
        var parts = text.Split('x');
        // Split returns at least one part, so the first can be read before they are counted.
        // "1280" gives width 1280 but fails for its single part; "1x2x3" fails for its three.
        return TryParseCount(parts[0], out width) && parts.Length == 2 && TryParseCount(parts[1], out height)
            && width is > 0 and <= 16384 && height is > 0 and <= 16384;
    }

    /// <summary>
    /// Takes digits only, without sign, spaces or separators, so a count is never negative. "0"
    /// passes, while "-1", "" and "2147483648", which is too large for an int, fail.
    /// </summary>
    public static bool TryParseCount(string text, out int count) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out count);

    /// <summary>
    /// Each assignment also yields the true that is returned. Asking for help doesn't end the
    /// parsing, so a mistake after it is still reported.
    /// </summary>
    private bool TakeFlag(string name)
    {
        switch (name)
        {
            case "--help" or "-h":
                return WantsHelp = true;
            case "--offscreen":
                return Offscreen = true;
            case "--drive":
                return Drive = true;
            default:
                return false;
        }
    }

    /// <summary>
    /// Properties are set before the value is judged, so a rejected one stays in the object. If an
    /// option is repeated, the last value wins.
    /// </summary>
    private bool TakeValue(string name, string value)
    {
        switch (name)
        {
            case "--size":
                var fits = TryParseSize(value, out var width, out var height);
                (Width, Height) = (width, height);
                return fits;
            case "--frames":
                var counts = TryParseCount(value, out var frames);
                // A failed parse leaves 0 here, not null.
                Frames = frames;
                return counts;
            case "--shot":
                Shot = value;
                return value != "";
            case "--window":
                Window = value;
                return value != "";
            case "--scene":
                Scene = value;
                return value != "";
            case "--source":
                Source = value;
                // A relative folder is looked up from the current directory.
                return Directory.Exists(value);
            case "--script":
                Script = value;
                return value != "";
            case "--data":
                Data = value;
                return value != "";
            case "--link":
                Link = value;
                return value != "";
            default:
                // Only --server gets here. Text that is no absolute address leaves null, whose
                // missing scheme fails the test below, as "ftp" does.
                Server = Uri.TryCreate(value, UriKind.Absolute, out var server) ? server : null;
                return Server?.Scheme is "http" or "https";
        }
    }
}
