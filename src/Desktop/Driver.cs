/*
 * Reads commands from a text input on a background thread and carries them out on the thread that
 * calls Run, so only that thread touches the game. A queue joins the two. Run takes one line at a
 * time and gives it to Execute, which finds the handler by the first word, calls it with the rest
 * and prints the answer. A handler returns null for success or a reason, and itself runs the
 * frames that its command needs.
 */
using System.Collections.Concurrent;
using System.Globalization;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using Zvk.Scripting;

namespace Zvk.Desktop;

/// <summary>
/// Lets journeys (the tests of the whole program) and people drive the game by commands, one a line. The answer to each is "ok", or "no: "
/// and the reason. Between commands the game stands still.
/// </summary>
public sealed class Driver
{
    /// <summary>Runs a command with the rest of its line. Returns null, or the reason why it could not be done.</summary>
    private delegate string? Command(string argument);

    /// <summary>The most frames that "wait" runs: half a minute of the game.</summary>
    private const int LongestWait = 1800;

    /// <summary>Frames to run after a click: for the press, the release, and the reaction to them.</summary>
    private const int FramesAfterClick = 3;

    private readonly Game _game;
    /// <summary>
    /// Keyed by a command's first word, in exact case: "Step" is not found. The usage text serves
    /// only the help.
    /// </summary>
    private readonly Dictionary<string, (string Usage, Command Execute)> _commands;
    /// <summary>
    /// Set by "quit" and read by Run between commands, so "quit" still gets its answer.
    /// </summary>
    private bool _isOver;

    public Driver(Game game)
    {
        _game = game;
        _commands = new()
        {
            ["step"] = ("step [N]            N frames of 1/60 s", argument => Step(argument, isDrawn: true)),
            ["skip"] = ("skip [N]            the same many times faster: only the last one is drawn", argument => Step(argument, isDrawn: false)),
            ["run"] = ("run SECONDS         that much real time", Run),
            ["wait"] = ("wait PATH           steps until a scene or a thing is there: SceneCity, Login/Card/Enter", Wait),
            ["click"] = ("click PATH          presses what players can press there", Click),
            ["mouse"] = ("mouse X Y [click]   moves the mouse to a pixel of the picture, from its upper left; down and up drag", MoveMouse),
            ["key"] = ("key K [down]        presses a key and lets go; down and up hold it", PressKey),
            ["type"] = ("type TEXT           writes into the field clicked last", Type),
            ["focus"] = ("focus lost          as if the player turned to another program; focus back returns", Focus),
            ["resize"] = ("resize 1600x900     the window, in pixels", Resize),
            ["shot"] = ("shot FILE.png       writes the last frame", Shoot),
            ["script"] = ("script return 1 + 1 runs Lua in the game and prints what it returns", RunScript),
            ["help"] = ("help                lists the commands", Help),
            ["quit"] = ("quit                ends the game, as the end of the input does", Quit),
        };
    }

    /// <summary>Runs all commands until the input ends. Returns 0 if each could be done, else 1.</summary>
    public int Run(TextReader input)
    {
        // ReadLine blocks until a line comes. On a thread of its own it can't hold up the window's
        // events, and as a background thread it doesn't keep the process alive after "quit".
        var lines = new BlockingCollection<string>();
        new Thread(() =>
        {
            while (input.ReadLine() is { } line)
                lines.Add(line);
            // Without this, IsCompleted would never become true and Run would go on polling after
            // the input has ended.
            lines.CompleteAdding();
        })
        { IsBackground = true, Name = "Commands" }.Start();

        var code = 0;
        // IsCompleted also needs an empty queue, so lines that were read before the input ended
        // still run. Those after "quit" don't.
        while (!_isOver && !Application.IsQuitting && !lines.IsCompleted)
        {
            // A blank line is taken but gets no answer. A failed command only sets the exit code;
            // the next ones still run.
            if (!lines.TryTake(out var line, millisecondsTimeout: 20))
                SystemEvents.Poll(); // Keeps the window responsive while there is no command.
            else if (!string.IsNullOrWhiteSpace(line) && !Execute(line.Trim()))
                code = 1;
        }
        return code;
    }

    private bool Execute(string line)
    {
        // Cuts at the first space only, so an argument keeps its inner spaces: "type a  b" gives
        // "type" and "a  b".
        var parts = line.Split(' ', 2, StringSplitOptions.TrimEntries);
        var reason = _commands.TryGetValue(parts[0], out var command)
            ? command.Execute(parts.Length > 1 ? parts[1] : "")
            : $"there is no command {parts[0]}; help lists them";
        Console.WriteLine(reason is null ? "ok" : $"no: {reason}");
        return reason is null;
    }

    private string? Step(string argument, bool isDrawn)
    {
        var count = 1;
        if (argument != "" && !Options.TryParseCount(argument, out count))
            return $"\"{argument}\" is no number of frames";
        _game.Step(count, isDrawn);
        return null;
    }

    private string? Run(string argument)
    {
        // NaN parses as a number but fails every comparison. "is not <= 86400" therefore refuses
        // it, where "> 86400" would let it through to FromSeconds, which throws.
        if (!double.TryParse(argument, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var seconds) || seconds is not <= 86400)
            return $"\"{argument}\" is no number of seconds";
        _game.RunFor(TimeSpan.FromSeconds(seconds));
        return null;
    }

    private string? Wait(string path)
    {
        // Not null at first, so that the loop starts. At least one frame runs, even if the thing
        // is there already; after the last one, its obstacle is the answer.
        var obstacle = "";
        for (var i = 0; i < LongestWait && obstacle is not null; i++)
        {
            _game.Step(1);
            obstacle = Scenes.Current == path ? null : Hand.Look(path);
        }
        return obstacle;
    }

    private string? Click(string path)
    {
        // The reason is from before the frames, so "ok" doesn't tell how the game reacted. The
        // frames run after a refusal too.
        var reason = Hand.Click(path);
        _game.Step(FramesAfterClick);
        return reason;
    }

    private string? MoveMouse(string argument)
    {
        // Takes two or three words: "10 20" leaves the button empty, "10 20 down" makes it "down",
        // and a fourth word is refused.
        if (argument.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not [var x, var y, .. { Length: < 2 } button]
            || !Options.TryParseCount(x, out var left) || !Options.TryParseCount(y, out var top))
            return $"\"{argument}\" is no place";
        var reason = Hand.Move(new(left, top), button is [var action] ? action : "");
        _game.Step(FramesAfterClick);
        return reason;
    }

    private string? PressKey(string argument)
    {
        var words = argument.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        // No word at all, or more than two, gives "which key?".
        var reason = words is [var key, .. { Length: < 2 } rest] ? Hand.Press(key, rest is [var action] ? action : "") : "which key?";
        _game.Step(FramesAfterClick);
        return reason;
    }

    private string? Type(string text)
    {
        var reason = Hand.Type(text);
        _game.Step(1);
        return reason;
    }

    private string? Focus(string argument)
    {
        // Checked first, because the comparison below would take any other word for "lost".
        if (argument is not ("lost" or "back"))
            return $"a focus can't be \"{argument}\"";
        Application.HasFocus = argument == "back";
        _game.Step(1);
        return null;
    }

    private string? Resize(string argument)
    {
        if (!Options.TryParseSize(argument, out var width, out var height))
            return $"\"{argument}\" is no size";
        // Runs no frame itself, unlike the input commands.
        _game.Resize(width, height);
        return null;
    }

    private string? Shoot(string argument)
    {
        if (argument == "")
            return "which file?";
        try
        {
            _game.Shoot(argument);
            return null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return error.Message;
        }
    }

    private string? RunScript(string argument)
    {
        if (LuaManager.Instance is not { Env: not null } scripts)
            return "no scripts run yet";
        try
        {
            // Several results share one line, with tabs between them, and "ok" follows on the
            // next.
            Console.WriteLine(string.Join('\t', scripts.DoString(argument).Select(ScriptRun.Describe)));
            return null;
        }
        catch (LuaException error)
        {
            // An answer is a single line, so only the first one of the message is kept.
            return error.Message.Split('\n')[0];
        }
    }

    private string? Help(string argument)
    {
        foreach (var (usage, _) in _commands.Values)
            Console.WriteLine(usage);
        return null;
    }

    private string? Quit(string argument)
    {
        _isOver = true;
        return null;
    }
}
