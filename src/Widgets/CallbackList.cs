using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>The callbacks of one event of a widget or tween. A callback may change the list while it runs.</summary>
[OwnedData]
public sealed class CallbackList
{
    /// <summary>Each change makes a new array, so that it doesn't disturb a run over the old one.</summary>
    public EventDelegate[] entries { get; set; } = [];

    /// <summary>Adds a callback, unless the list already calls the same method on the same target.</summary>
    public void Add(Action callback, bool oneShot = false)
    {
        if (!Array.Exists(entries, entry => entry.Calls(callback)))
            entries = [.. entries, new EventDelegate(callback, oneShot)];
    }

    public void Remove(Action callback) => entries = Array.FindAll(entries, entry => !entry.Calls(callback));

    /// <summary>Replaces all callbacks by this one.</summary>
    public void Set(Action callback, bool oneShot = false) => entries = [new EventDelegate(callback, oneShot)];

    public void Clear() => entries = [];

    /// <summary>Calls all in order. An exception is logged, and the next are still called.</summary>
    public void Run()
    {
        var called = entries;
        // One-shot entries leave before the first call, so that a callback can add itself again.
        if (Array.Exists(called, static entry => entry.oneShot))
            entries = Array.FindAll(called, static entry => !entry.oneShot);
        foreach (var entry in called)
        {
            try
            {
                entry.Run();
            }
            catch (Exception error)
            {
                Log.Exception(error, entry.target);
            }
        }
    }
}
