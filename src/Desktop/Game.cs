using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Text;
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Rest;
using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Client.Ui.Windows;
using Zvk.Desktop.Host;
using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Platform;
using Zvk.Scripting.Classes;
using Zvk.Server;

namespace Zvk.Desktop;

/// <summary>The game in its window, from the first frame to the last, in real time or step by step.</summary>
public sealed class Game : IDisposable
{
    /// <summary>The title of the window and of error dialogs.</summary>
    public const string Name = "Lanternport";

    private const float StepLength = 1f / 60;

    /// <summary>Seconds from the end of a drawn frame to the next one that is drawn, while the picture stands still.</summary>
    private const float StillTime = 0.1f;

    /// <summary>A machine is slow if its last drawn frame took more than so many seconds.</summary>
    private const float SlowFrameLength = 0.05f;

    /// <summary>Seconds for which a script may block the game.</summary>
    private const int Patience = 10;

    private static bool _isLeaving;

    private readonly Options _options;
    private readonly Window _window;
    private readonly FrameLimiter _limiter = new();
    private IDisposable[] _signals = [];
    private LoopbackServer? _server;
    private (int, int, float)? _pace;
    private long _lastDrawn;
    private bool _drawsSlowly;

    public Game(Options options)
    {
        _options = options;
        if (options.Frames != 0)
            Title.Load();
        try
        {
            _window = new Window(Name, options.Width, options.Height, options.Offscreen, Title.Dusk);
        }
        catch (PlatformNotSupportedException error)
        {
            throw new PlatformNotSupportedException(options.Offscreen
                ? $"Nothing can be drawn here ({error.Message}). On Debian the packages libegl1 and libgl1 help."
                : $"No window with OpenGL 3.3 can open here ({error.Message}). A newer graphics driver may bring it; without a display, --offscreen helps.");
        }
    }

    /// <summary>Runs the game and returns the program's exit code. With --frames 0 it only opens the window.</summary>
    public int Run()
    {
        if (_options.Frames != 0)
            Begin();
        var code = 0;
        if (_options.Drive)
        {
            // Otherwise most languages arrive as question marks on Windows.
            Console.InputEncoding = Console.OutputEncoding = Encoding.UTF8;
            code = new Driver(this).Run(Console.In);
        }
        else if (_options.Frames is { } frames)
            Step(frames);
        else
            RunFor(TimeSpan.MaxValue);
        if (_options.Shot is { } file)
            Shoot(file);
        return code != 0 ? code : Application.ExitCode;
    }

    /// <summary>
    /// Runs frames of 1/60 s without pauses. Each waits for the work that earlier ones have begun on other threads, so the same input gives
    /// the same game.
    /// </summary>
    /// <param name="frames">The number of frames.</param>
    /// <param name="isDrawn">False: only the last one is drawn.</param>
    public void Step(int frames, bool isDrawn = true)
    {
        GameLoop.Stepped = true;
        for (var i = 1; i <= frames && !Application.IsQuitting; i++)
            GameLoop.Frame(StepLength, isDrawn || i == frames);
    }

    /// <summary>Runs the game in real time, as players see it.</summary>
    public void RunFor(TimeSpan time)
    {
        GameLoop.Stepped = false;
        var start = Stopwatch.GetTimestamp();
        var last = start - (long)(StepLength * Stopwatch.Frequency);
        while (!Application.IsQuitting && Stopwatch.GetElapsedTime(start) < time)
        {
            var isDrawn = !StandsStill || Stopwatch.GetElapsedTime(_lastDrawn).TotalSeconds > StillTime;
            if (isDrawn)
                WaitForPicture();
            else
                Thread.Sleep(1);
            var now = Stopwatch.GetTimestamp();
            // A game that nobody can see goes on without being drawn.
            GameLoop.Frame((float)Stopwatch.GetElapsedTime(last, now).TotalSeconds, isDrawn && !Application.IsPaused && !_window.IsHidden);
            last = now;
            if (!isDrawn)
                continue;
            _lastDrawn = Stopwatch.GetTimestamp();
            _drawsSlowly = Stopwatch.GetElapsedTime(now, _lastDrawn).TotalSeconds > SlowFrameLength;
        }
    }

    public void Resize(int width, int height) => _window.Resize(width, height);

    /// <summary>Writes the last frame as a PNG.</summary>
    public void Shoot(string file)
    {
        // After a window has shown a frame, its content is undefined, so the frame is drawn again. Offscreen it is still there.
        if (!_window.IsOffscreen)
            GameLoop.Redraw();
        var picture = _window.Capture().EncodePng();
        file = Path.GetFullPath(file);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, picture);
    }

    public void Dispose()
    {
        if (_options.Frames != 0)
            End();
        _window.Dispose();
        _server?.Dispose();
    }

    /// <summary>
    /// Called for signals such as Ctrl+C, or when the terminal is closed. The first one lets the game finish its frame and end in order. If
    /// that takes too long, a second one ends the process at once.
    /// </summary>
    private static void Leave(PosixSignalContext signal)
    {
        signal.Cancel = !_isLeaving;
        _isLeaving = true;
        SystemEvents.AskToQuit();
        // Windows ends the process as soon as this returns, unless it was Ctrl+C. The game has five seconds to end by itself.
        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT)
            Thread.Sleep(Timeout.Infinite);
    }

    private void Begin()
    {
        _signals = [.. new[] { PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP }.Select(static signal => PosixSignalRegistration.Create(signal, Leave))];
        DataFolder.Take(_options.Data);
        // Only with --drive may scripts simulate input. Others could press the keys for Paste and read what the player has copied
        // elsewhere.
        if (!_options.Drive)
            ScriptClasses.Close(typeof(InputFeed));
        Panels.AreAllowed = _options.Scene is not null;
        LuaManager.Patience = Patience;
        Folders.Source = _options.Source;
        // The managers take a while to create. So the title is shown first, and what needs no window runs on other threads meanwhile.
        var settings = Task.Run(Settings.Read);
        var (server, names) = (Task.Run(() => FindServer(settings.Result)), Task.Run(Vocabulary.DeclareComponents));
        Speaker.IsOn = !_options.Offscreen;
        SystemEvents.Start();
        GameLoop.Events.Add(SystemEvents.Poll);
        Title.Show();
        GameGlobal.Resetting += Title.Show;
        GameLoop.Redraw();
        _window.Swap();
        _lastDrawn = Stopwatch.GetTimestamp();
        DesktopHost.Register(settings.GetAwaiter().GetResult());
        var address = server.GetAwaiter().GetResult();
        DataFolder.SwitchServer(new(address));
        ConfigDataManager.Addresses = [$"{address}/config"];
        names.GetAwaiter().GetResult();
        if (_options.Window is { } window)
            Startup.BeginWithWindow(window, SignIn);
        else if (_options.Scene is { } scene)
            Startup.BeginWithScene(scene, SignIn);
        else
            Startup.Begin();
        if (_options.Link is { } link)
            DesktopHost.ReportDeeplink(link);
    }

    /// <summary>
    /// Returns the address of the server. Unless the command line or the settings name one, it is started in this process, on a free port.
    /// </summary>
    private string FindServer(Settings settings)
    {
        // Authors want to see their own changes.
        var usual = _options.Window is null && _options.Scene is null ? settings.Server : null;
        if ((_options.Server ?? usual) is { } named)
            return named is { IsAbsoluteUri: true, Scheme: "http" or "https" } ? named.AbsoluteUri.TrimEnd('/') : throw new IOException($"The server in settings.json needs an address with https://, not {named}");
        var options = new ServerOptions { Keep = Folders.Reserve(Path.Combine(Folders.Secure, "Server"), isSecret: true), Patches = Path.Combine(Folders.BuiltIn, "Patches") };
        if (_options.Source is { } source && Path.Combine(source, "Server") is var answers && Directory.Exists(answers))
            options = options with { Fixtures = answers };
        _server = LoopbackServer.Start(options);
        _server.Failed += static line => Log.ToConsole(LogLevel.Error, line, null);
        _server.Unkept += static () => Broadcast("HostKeepsNothing");
        return _server.Address;

        static void Broadcast(string name) => Loom.Post(() => GameEvent.Instance?.Broadcast(name));
    }

    /// <summary>
    /// Signs in with the first account of the own server, so that what --window and --scene open has data to show. Otherwise the player
    /// signs in.
    /// </summary>
    private void SignIn()
    {
        if (_server is null || BrannockManager.Instance is not { } servers)
            return;
        var key = _server.SignIn();
        var account = LuaManager.Instance!.NewTable();
        account.Set("openId", key.OpenId);
        account.Set("accessToken", key.Token);
        account.Set("entryType", "account");
        (servers.GameServerUrl, servers.PushServerUrl) = (_server.Address, _server.PushAddress);
        servers.SetData("worldId", 1L);
        servers.SetData("accountCache", account);
    }

    private void End()
    {
        Application.Quit();
        GameGlobal.Resetting -= Title.Show;
        World.Clear();
        Speaker.Close();
        GameLoop.Events.Remove(SystemEvents.Poll);
        // Windows would wait here until the signal that ends the game has been handled.
        if (!_isLeaving)
            Array.ForEach(_signals, static signal => signal.Dispose());
    }

    /// <summary>
    /// True while a still picture covers the game, and on a slow machine also behind the loading bar. Few frames are drawn then, so that loading
    /// takes less time: with half a core, a fight begins after 9 seconds instead of 17.
    /// </summary>
    private bool StandsStill => Title.CoversAll || UIBaseProcess.Instance is { HoldsPicture: true } || _drawsSlowly && GameLoading.Instance?.IsDetailLoading() == true;

    private void WaitForPicture()
    {
        Pace();
        _limiter.Wait();
    }

    /// <summary>Sets the wanted frame rate: by vertical sync if the display's refresh rate is a multiple of it, else by a timer.</summary>
    private void Pace()
    {
        var pace = (Application.FrameRate, Application.VerticalSyncs, _window.RefreshRate);
        if (pace == _pace)
            return;
        _pace = pace;
        var (rate, syncs, refresh) = pace;
        var refreshes = rate > 0 ? refresh / rate : syncs;
        var whole = (int)MathF.Round(refreshes);
        var inRhythm = syncs > 0 && whole > 0 && MathF.Abs(refreshes - whole) < 0.02f * whole && _window.TrySetVerticalSync(whole);
        if (!inRhythm)
            _window.TrySetVerticalSync(0);
        // While the window is hidden, vertical sync may not wait at all. The timer then still limits the rate.
        _limiter.Rate = inRhythm ? rate * 1.05f : rate;
    }
}
