using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Cartoons;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Bench;

/// <summary>The sample game's windows, with their scripts.</summary>
public static class WindowRows
{
    private const int Rounds = 10_000;

    public static readonly Row[] All =
    [
        new("windows: opening again, against the first time", 0.1, () => With(windows =>
        {
            // An ordinary frame of the same window is measured as well and subtracted: it is no part of the opening.
            var (again, first, frame) = (double.MaxValue, double.MaxValue, double.MaxValue);
            for (var i = 0; i < 40; i++)
            {
                windows.PurgeCachedWindows(true);
                Frame();
                first = Math.Min(first, Result.Time(() => Open(windows)));
                windows.RecycleWindow(windows.FindWindow("Gallery")!, immediate: true);
                Frame();
                again = Math.Min(again, Result.Time(() => Open(windows)));
                frame = Math.Min(frame, Result.Time(Frame));
            }
            return new Result(Result.Text(again - frame), Result.Text(first - frame), (again - frame) / (first - frame));
        })),
        new($"windows: objects and script references left by {Rounds:N0} rounds", 0, () => With(windows =>
        {
            OpenAndClose(windows, 100);
            var before = Held();
            OpenAndClose(windows, Rounds);
            var after = Held();
            return new Result($"{after}", $"{before}", after - before);
        })),
        new("windows: bytes allocated in a frame at the login, where much moves", 0, () => With(windows =>
        {
            windows.AcquireWindow("Login");
            // A stepped game waits until the film behind the window has been read. Otherwise it could begin amid the measurement.
            GameLoop.Stepped = true;
            Result.Repeat(200, Frame);
            return Result.Allocates(Frame);
        })),
        new("cartoons: bytes allocated in a frame of two speaking puppets", 0, () => With(_ =>
        {
            var camera = new SceneObject("Camera").Add<Camera>(static camera => camera.Orthographic = true);
            camera.Transform.Position = new(0, 5, -10);
            foreach (var (name, voice) in new[] { ("Mira", "72_mira"), ("Wren", "52_wren") })
            {
                var puppet = ResourceManager.Instance!.InstantiateTemplate($"Effect/Cartoon/{name}", Vector3.Zero, Quaternion.Identity)!.Get<EmoteSequencePlayer>()!;
                puppet.PlayAnimation("talk");
                puppet.PlayAudio(ResourceManager.Instance.GetAudioClip($"Audio/Voice/{voice}"));
                // The voices are shorter than the measurement.
                puppet.Owner.GetBelow<AudioSource>()!.Loop = true;
            }
            return Result.Allocates(Frame);
        })),
    ];

    private static void Open(UIWindowManager windows)
    {
        windows.AcquireWindow("Gallery");
        Frame();
    }

    private static void OpenAndClose(UIWindowManager windows, int rounds)
    {
        for (var i = 0; i < rounds; i++)
        {
            windows.AcquireWindow("Gallery");
            windows.AcquireWindow("Message");
            Frame();
            windows.RecycleWindow(windows.FindWindow("Message")!, immediate: true);
            windows.RecycleWindow(windows.FindWindow("Gallery")!, immediate: true);
        }
    }

    /// <summary>Counts all objects and components in the scene, and all references that scripts and C# hold to each other.</summary>
    private static int Held()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        LuaManager.Instance!.GarbageCollect();
        LuaManager.Instance.GarbageCollect();
        var (objects, references) = LuaManager.Instance.Env!.Held;
        return World.Roots.Sum(Count) + objects + references;
    }

    private static int Count(SceneObject root) => 1 + root.Components.Count + root.Children.Sum(Count);

    private static void Frame() => GameLoop.Frame(1 / 60f);

    internal static T With<T>(Func<UIWindowManager, T> measure) => SampleGame.Measure(() =>
    {
        ConfigDataManager.Addresses = [];
        GameGlobal.InitGlobal();
        // No server takes its records here, so they would pile up.
        UILogDataReporter.Instance!.Owner.DestroyNow();
        return measure(UIWindowManager.Instance!);
    });
}
