using Xunit.Sdk;
using Xunit.v3;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Engine;

/// <summary>The base of tests of the engine: each begins and ends with an empty scene, and collects what the game logs.</summary>
public abstract class EngineTest : IDisposable
{
    protected List<string> Logged { get; } = [];

    private readonly Action<LogLevel, string, object?> _sink = Log.Sink;

    protected EngineTest()
    {
        World.Clear();
        Clock.TimeScale = 1;
        Log.Sink = (level, text, _) => Logged.Add($"{level}: {text.Split('\n')[0]}");
    }

    public virtual void Dispose()
    {
        World.Clear();
        Clock.TimeScale = 1;
        InputFeed.Clear();
        Log.Sink = _sink;
        GC.SuppressFinalize(this);
    }

    /// <summary>Runs frames, by default of one fixed step each, so that steps can be counted.</summary>
    protected static void Frames(int count, float seconds = Clock.FixedStep)
    {
        for (var i = 0; i < count; i++)
            GameLoop.Frame(seconds);
    }
}
