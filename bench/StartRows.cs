using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Zvk.Bench;

/// <summary>Times whole processes, from their start to the first frame on the screen and to their end.</summary>
public static class StartRows
{
    /// <summary>An argument with which this program only shows a bare window.</summary>
    public const string BareWindow = "bare-window";

    private const double MostSecondsToLogin = 1.5;

    public static readonly Row[] All =
    [
        new("start: the program's first frame against a bare window's", 1, () => With(data => Result.Compare(
            () => Run(PlayedGame.Program, "--offscreen", "--frames", "0", "--data", data),
            () => Run(Environment.ProcessPath!, BareWindow),
            // Both mostly wait for the graphics driver to start, and differ by less than single rounds do.
            rounds: 40))),
        new("start: to the login with nothing to patch, against 1.5 s", 1, () => With(data =>
        {
            // The first start downloads the patches, so it doesn't count.
            var best = Enumerable.Range(0, 8).Select(_ => ReachLogin(data)).Skip(1).Min();
            return new(Result.Text(best), Result.Text(MostSecondsToLogin), best / MostSecondsToLogin);
        })),
    ];

    /// <summary>As little as it takes to see something: a window of SDL's and a frame of one colour.</summary>
    public static unsafe int ShowBareWindow()
    {
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, "offscreen"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            return 1;
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        var window = SDL_CreateWindow("Bare"u8, 1280, 720, SDL_WindowFlags.SDL_WINDOW_OPENGL);
        if (SDL_GL_CreateContext(window) is null)
            return 1;
        var choose = (delegate* unmanaged<float, float, float, float, void>)SDL_GL_GetProcAddress("glClearColor"u8);
        var clear = (delegate* unmanaged<uint, void>)SDL_GL_GetProcAddress("glClear"u8);
        choose(0, 0, 0, 1);
        clear(0x4000);
        SDL_GL_SwapWindow(window);
        SDL_DestroyWindow(window);
        return 0;
    }

    /// <summary>Measures with a temporary data folder for the program.</summary>
    internal static Result With(Func<string, Result> measure)
    {
        var data = Directory.CreateTempSubdirectory();
        try
        {
            return measure(data.FullName);
        }
        finally
        {
            data.Delete(recursive: true);
        }
    }

    /// <summary>The seconds that a player waits until the login can be seen and used.</summary>
    private static double ReachLogin(string data)
    {
        var start = Stopwatch.GetTimestamp();
        using var game = new PlayedGame(data);
        while (true)
        {
            game.Ask("run 0.02");
            if (game.Ask("script return CS.SceneLogin.Instance and CS.SceneLogin.Instance.IsReady and not CS.UIBaseProcess.Instance.mGameFade.Active") == "true")
                return Stopwatch.GetElapsedTime(start).TotalSeconds;
        }
    }

    private static void Run(string program, params string[] args)
    {
        using var process = Process.Start(program, args);
        process.WaitForExit();
        if (process.ExitCode != 0)
            throw new InvalidOperationException($"{program} ended with {process.ExitCode}");
    }
}
