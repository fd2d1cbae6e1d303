using System.Collections;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>All running routines, in the order they were started.</summary>
internal static class Routines
{
    private static readonly List<Routine> _running = [];

    public static Routine Start(Component owner, IEnumerator steps)
    {
        var routine = new Routine(owner, steps);
        if (!owner.MayStartRoutines)
        {
            Log.Warning("A routine can't start on an inactive component", owner);
            routine.Stop();
            return routine;
        }
        (owner.Routines ??= []).Add(routine);
        routine.Step();
        // One that has ended already needs no resuming.
        if (!routine.IsDone)
            _running.Add(routine);
        return routine;
    }

    public static void StopAll(Component owner)
    {
        while (owner.Routines is { Count: > 0 } routines)
            routines[^1].Stop();
    }

    /// <summary>Continues each routine that is due, once. Those started meanwhile wait for the next frame.</summary>
    public static void Resume(bool endOfFrame)
    {
        var count = _running.Count;
        for (var i = 0; i < count; i++)
            _running[i].Resume(endOfFrame);
        _running.RemoveAll(static routine => routine.IsDone);
    }
}
