using Xunit.Sdk;
using Xunit.v3;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Client;

/// <summary>
/// The base of tests with the sample game, on a made-up device that has a network and a temporary data folder. Collects what the game logs, and
/// leaves an empty scene without managers.
/// </summary>
public abstract class GameTest : IDisposable
{
    protected List<string> Logged { get; } = [];

    /// <summary>The version of the installed program, as the device tells it.</summary>
    protected string AppVersion { get; set; } = "";

    private readonly Statics _statics = new();
    private readonly string _folder = Folders.Persistent;

    static GameTest() => Startup.PutTogether();

    protected GameTest()
    {
        Folders.Use(Directory.CreateTempSubdirectory("game").FullName);
        Folders.Create();
        HostBridge.Register(NativeInterface.DeviceClass, (method, args) => method switch
        {
            nameof(NativeInterface.External_SecureDataPath) => Folders.Secure,
            nameof(NativeInterface.External_DoesAssetExist) => File.Exists((string)args[0]!),
            nameof(NativeInterface.External_GetAppVersion) => AppVersion,
            nameof(NativeInterface.External_GetNotch) => -1,
            _ => null,
        });
        NetworkReachability.Kind = NetworkReachability.LocalNetwork;
        // There is no server to ask for a configuration: the game runs without one.
        ConfigDataManager.Addresses = [];
        Log.Sink = (_, text, _) =>
        {
            lock (Logged)
                Logged.Add(text);
        };
    }

    public virtual void Dispose()
    {
        GameGlobal.TakeApart();
        World.Clear();
        Scenes.Load(null);
        Request.ResetAll();
        // Background work would go on in folders that are deleted, and write into the log of the next test.
        BackgroundWork.Wait(TimeSpan.FromSeconds(5));
        InputFeed.Clear();
        Screen.Resize(1280, 720);
        _statics.PutBack();
        Application.IsQuitting = false;
        GameTime.Reset();
        HostBridge.Register(NativeInterface.DeviceClass, null);
        HostBridge.Register(NativeInterface.AccountClass, null);
        Directory.Delete(Folders.Persistent, recursive: true);
        Folders.Use(_folder);
        GC.SuppressFinalize(this);
    }

    protected static T Make<T>() where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    /// <summary>The logged messages with these tags. Background work and the engine may log others at any time.</summary>
    protected string[] LoggedOf(params string[] tags)
    {
        lock (Logged)
            return [.. Logged.Where(line => tags.Any(tag => line.Contains($"|{tag}]\n", StringComparison.Ordinal))).Select(static line => line.Split('\n')[1])];
    }

    /// <summary>Runs frames, by default of one fixed step each, so that steps can be counted.</summary>
    protected static void Frames(int count, float seconds = Clock.FixedStep)
    {
        for (var i = 0; i < count; i++)
            GameLoop.Frame(seconds);
    }

    /// <summary>Runs frames until the condition holds, for what takes its own time. Fails after twenty seconds.</summary>
    protected static void Wait(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(() =>
    {
        Frames(1);
        return condition();
    }, 20_000));
}
