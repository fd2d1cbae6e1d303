using Google.Protobuf;
using Xunit.Sdk;
using Xunit.v3;
using Zvk.Client.Content;
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Start;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Http;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Schema;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Client;

/// <summary>
/// The sample game on a device of the test's own, with a network. Leaves an empty scene without managers, and collects what
/// the game logs.
/// </summary>
public abstract class GameTest : IDisposable
{
    protected List<string> Logged { get; } = [];

    /// <summary>What the device says of the installed program.</summary>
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
        // No server, but a configuration from the last time: without one the game would only say so.
        ConfigDataManager.Addresses = [];
        File.WriteAllBytes(Path.Combine(Folders.Secure, "DynamicConfig"), new GameDynamicConfig { Entries = { new GameDynamicConfigEntry() } }.ToByteArray());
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
        // It would go on in folders that are gone, and in the next test's log.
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

    /// <summary>The messages of some areas. What lies in the background may write at any time, and so may the engine.</summary>
    protected string[] LoggedOf(params string[] tags)
    {
        lock (Logged)
            return [.. Logged.Where(line => tags.Any(tag => line.Contains($"|{tag}]\n", StringComparison.Ordinal))).Select(static line => line.Split('\n')[1])];
    }

    /// <summary>Frames of one fixed step each, so that counts are exact.</summary>
    protected static void Frames(int count, float seconds = Clock.FixedStep)
    {
        for (var i = 0; i < count; i++)
            GameLoop.Frame(seconds);
    }

    /// <summary>Frames until it holds, for what comes in its own time.</summary>
    protected static void Wait(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(() =>
    {
        Frames(1);
        return condition();
    }, 20_000));
}
