/*
 * Measures what the frame loop adds to the work of 10,000 components, and whether it or switching
 * objects on and off allocates memory. Fill puts the components into the world and runs one frame
 * before anything is measured. Whoever fills the world clears it afterwards, and Switch clears it
 * for its caller as well.
 */
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Bench;

public static class ObjectRows
{
    private const int Count = 10_000;

    public static readonly Row[] All =
    [
        new("frame: 10,000 components against bare virtual calls", 2, () =>
        {
            var counters = Fill();
            var result = Result.Compare(
                () => Result.Repeat(20, () => GameLoop.Frame(0)),
                () => Result.Repeat(20, () =>
                {
                    foreach (var counter in counters)
                        counter.Bare();
                }));
            World.Clear();
            return result;
        }),
        new("frame: bytes allocated with 10,000 components", 0, () =>
        {
            Fill();
            var result = Result.Allocates(() => GameLoop.Frame(Clock.FixedStep));
            World.Clear();
            return result;
        }),
    ];

    /// <summary>Bytes allocated by switching an object off and on, as pools do with what comes and goes: there should be none.</summary>
    public static Result Switch(SceneObject obj)
    {
        var result = Result.Allocates(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                obj.Active = false;
                obj.Active = true;
            }
            // The frame is part of the measurement, so that work put off until then counts too.
            GameLoop.Frame(Clock.FixedStep);
        });
        // This empties the whole world, so callers can't go on using the object.
        World.Clear();
        return result;
    }

    /// <summary>
    /// Calling through this abstract type makes the bare side a virtual call too, with the same
    /// increment as OnFrame.
    /// </summary>
    private abstract class Callable : Component
    {
        public abstract void Bare();
    }

    private sealed class Counter : Callable
    {
        private int _frames;

        protected override void OnFrame() => _frames++;
        public override void Bare() => _frames++;
    }

    private static Callable[] Fill()
    {
        var all = new Callable[Count];
        for (var i = 0; i < Count; i++)
            all[i] = new SceneObject("counter").Add<Counter>();
        // New components have their first frame here, so that starting them isn't measured.
        GameLoop.Frame(0);
        return all;
    }
}
