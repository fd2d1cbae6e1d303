using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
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
            // What an ordinary frame of the same window takes is no part of its opening.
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
            return new(Result.Text(again - frame), Result.Text(first - frame), (again - frame) / (first - frame));
        })),
        new($"windows: objects and script references left by {Rounds:N0} rounds", 0, () => With(windows =>
        {
            OpenAndClose(windows, 100);
            var before = Held();
            OpenAndClose(windows, Rounds);
            var after = Held();
            return new($"{after}", $"{before}", after - before);
        })),
        new("windows: bytes of a frame at the login, with all that moves on the quay", 0, () => With(windows =>
        {
            windows.AcquireWindow("Login");
            // The film behind it lights up once its file has been read, now and then amid the measurement.
            GameLoop.Stepped = true;
            Result.Repeat(200, Frame);
            return Result.Allocates(Frame);
        })),
        new("cartoons: bytes of a frame with two puppets that speak", 0, () => With(_ =>
        {
            var camera = new SceneObject("Camera").Add<Camera>(static camera => camera.Orthographic = true);
            camera.Transform.Position = new(0, 5, -10);
            foreach (var (name, voice) in new[] { ("Mira", "72_mira"), ("Wren", "52_wren") })
            {
                var puppet = ResourceManager.Instance!.InstantiateTemplate($"Effect/Cartoon/{name}", Vector3.Zero, Quaternion.Identity)!.Get<EmoteSequencePlayer>()!;
                puppet.PlayAnimation("talk");
                puppet.PlayAudio(ResourceManager.Instance.GetAudioClip($"Audio/Voice/{voice}"));
                // Voices are short, and measuring takes its time.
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

    /// <summary>Everything in the scene, and everything that one side of the scripts holds of the other.</summary>
    private static int Held()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        LuaManager.Instance!.GarbageCollect();
        LuaManager.Instance.GarbageCollect();
        var (objects, references) = LuaManager.Instance.Env!.Held;
        return World.Roots.Sum(Count) + objects + references;
    }

    private static int Count(SceneObject place) => 1 + place.Components.Count + place.Children.Sum(Count);

    private static void Frame() => GameLoop.Frame(1 / 60f);

    internal static Result With(Func<UIWindowManager, Result> measure) => SampleGame.Measure(() =>
    {
        ConfigDataManager.Addresses = [];
        GameGlobal.InitGlobal();
        // Nobody takes its records away here.
        UILogDataReporter.Instance!.Owner.DestroyNow();
        return measure(UIWindowManager.Instance!);
    });
}
