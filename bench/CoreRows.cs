/*
 * Measures the parts that run under everything else: event broadcasts, reads from the data table,
 * idle frames and the frame limiter. Events and data are timed against the plainest equivalent, an
 * array of delegates and a dictionary with the same contents. The idle frame is checked for
 * allocations, and HoldRate compares the rate the limiter reaches with the one it was given. The
 * first three rows build their own objects and clear the world once they have their result.
 */
using System.Diagnostics;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Bench;

public static class CoreRows
{
    private const string Path = "config/gamePreferences";

    public static readonly Row[] All =
    [
        new("events: broadcast to 100 typed subscribers", 5, () =>
        {
            var bus = new SceneObject("bus").Add<GameEvent>();
            var listener = new SceneObject("listener").Add<Listener>();
            // Several methods, as in a game: the compiler would inline a single one into the bare loop.
            var methods = new Action<int, string>[] { listener.OnHit, listener.OnHeal, listener.OnFlash, listener.OnSound, listener.OnCount };
            var plain = new Action<int, string>[100];
            // The five methods take turns, so each is registered 20 times under the same name. The
            // sides match as long as the bus calls a method once per registration.
            for (var i = 0; i < plain.Length; i++)
            {
                plain[i] = methods[i % methods.Length];
                listener.RegisterGameEventAuto("Hit", plain[i]);
            }
            // Made once, outside the timed part, so neither the array nor the boxed 3 counts as a
            // cost of the broadcast.
            object?[] param = [3, "x"];
            var result = Result.Compare(
                () =>
                {
                    for (var i = 0; i < 10_000; i++)
                        bus.Broadcast("Hit", param);
                },
                () =>
                {
                    for (var i = 0; i < 10_000; i++)
                    {
                        foreach (var call in plain)
                            call(3, "x");
                    }
                });
            World.Clear();
            return result;
        }),
        new("data table: reading a path without braces", 3, () =>
        {
            var reader = new SceneObject("table").Add<DataBindingManager>();
            var plain = new Dictionary<string, object?>();
            // Gives both tables the same 1000 other entries, so that the path is looked up among
            // as many keys on either side.
            for (var i = 0; i < 1000; i++)
            {
                reader.SetData($"zvk/item/{i}", i);
                plain[$"zvk/item/{i}"] = i;
            }
            reader.SetData(Path, "here");
            plain[Path] = "here";
            // Both loops add to it, so the values they read are used.
            var found = 0;
            var result = Result.Compare(
                () =>
                {
                    for (var i = 0; i < 1_000_000; i++)
                        found += reader.GetData(Path) is null ? 0 : 1;
                },
                () =>
                {
                    for (var i = 0; i < 1_000_000; i++)
                        found += plain.TryGetValue(Path, out var value) && value is not null ? 1 : 0;
                });
            World.Clear();
            return result;
        }),
        new("core: bytes allocated in an idle frame", 0, () =>
        {
            // The managers get no work here: no events, data or tasks are added, so what remains
            // is the cost of their updates.
            var root = new SceneObject("managers");
            root.Add<GameDebug>();
            root.Add<Loom>();
            root.Add<GameEvent>();
            root.Add<DataBindingManager>();
            root.Add<TaskManager>();
            var result = Result.Allocates(() => GameLoop.Frame(Clock.FixedStep));
            World.Clear();
            return result;
        }),
        new("frame rate: 30 asked for", 1.02, () => HoldRate(30)),
        new("frame rate: 45 asked for", 1.02, () => HoldRate(45)),
        new("frame rate: 60 asked for", 1.02, () => HoldRate(60)),
    ];

    /// <summary>Compares the frame rate during a second and a half with the one that a scene or a player has asked for.</summary>
    private static Result HoldRate(int rate)
    {
        var limiter = new FrameLimiter { Rate = rate };
        // The first wait happens before the clock starts, so the measurement begins at the end of
        // a wait, as each measured frame ends.
        limiter.Wait();
        var start = Stopwatch.GetTimestamp();
        // Whole frames in a second and a half: 45 at a rate of 30, 67 at 45 and 90 at 60. The rate
        // is computed from this count, so the rounding doesn't distort it.
        var frames = rate * 3 / 2;
        for (var i = 0; i < frames; i++)
        {
            GameLoop.Frame(1f / rate);
            limiter.Wait();
        }
        var measured = frames / Stopwatch.GetElapsedTime(start).TotalSeconds;
        // Takes the larger of the two ratios, so too fast counts as much as too slow: at 60 asked
        // for, both 59 and 61 give about 1.017.
        return new($"{measured:0.00} /s", $"{rate} /s", Math.Max(measured / rate, rate / measured));
    }

    private sealed class Listener : DelegatedBehaviour
    {
        /// <summary>
        /// Each method changes it in its own way, so the calls have an effect and the bodies
        /// differ.
        /// </summary>
        private int _sum;

        public void OnHit(int strength, string name) => _sum += strength;
        public void OnHeal(int strength, string name) => _sum -= strength;
        public void OnFlash(int strength, string name) => _sum ^= strength;
        public void OnSound(int strength, string name) => _sum |= strength;
        public void OnCount(int strength, string name) => _sum++;
    }
}
