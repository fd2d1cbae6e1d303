using Xunit.Sdk;
using Xunit.v3;
using Zvk.Client.Core;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Client;

/// <summary>Leaves an empty scene without managers, and collects what the game logs.</summary>
public abstract class GameTest : IDisposable
{
    /// <summary>The sample game's sources, where the managers find their scripts.</summary>
    private static readonly string _game = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../../../game"));

    protected List<string> Logged { get; } = [];

    private readonly Action<LogLevel, string, object?> _sink = Log.Sink;

    protected GameTest()
    {
        Folders.BuiltIn = _game;
        Log.Sink = (_, text, _) =>
        {
            lock (Logged)
                Logged.Add(text);
        };
    }

    public virtual void Dispose()
    {
        AppFacade.Instance.ClearAllManagers();
        World.Clear();
        GameTime.Device = TimeProvider.System;
        GameTime.Reset();
        Log.Sink = _sink;
        GC.SuppressFinalize(this);
    }

    protected static T Make<T>() where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    /// <summary>Frames of one fixed step each, so that counts are exact.</summary>
    protected static void Frames(int count, float seconds = Clock.FixedStep)
    {
        for (var i = 0; i < count; i++)
            GameLoop.Frame(seconds);
    }
}
