using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>What is called when something happens to a widget or a tween. A callback may change the list while it runs.</summary>
[OwnedData]
public sealed class CallbackList
{
    /// <summary>Replaced at each change, so a run goes on over the array it began with.</summary>
    public EventDelegate[] entries { get; set; } = [];

    /// <summary>Does nothing when the list already calls the same method on the same target.</summary>
    public void Add(Action callback, bool oneShot = false)
    {
        if (!Array.Exists(entries, entry => entry.Calls(callback)))
            entries = [.. entries, new EventDelegate(callback, oneShot)];
    }

    public void Remove(Action callback) => entries = Array.FindAll(entries, entry => !entry.Calls(callback));

    /// <summary>Leaves this one alone in the list.</summary>
    public void Set(Action callback, bool oneShot = false) => entries = [new EventDelegate(callback, oneShot)];

    public void Clear() => entries = [];

    /// <summary>Calls everyone in order. One that throws is logged; the others follow.</summary>
    public void Run()
    {
        var called = entries;
        // Before the first call, so that a callback can put itself or another in place again.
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
