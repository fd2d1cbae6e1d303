using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Widgets;

/// <summary>What is called when something happens to a widget or a tween. A callback may change the list while it runs.</summary>
[OwnedData]
public sealed class CallbackList
{
    /// <summary>Replaced at each change, so a run goes on over the array it began with.</summary>
    public EventDelegate[] Entries { get; set; } = [];

    /// <summary>Does nothing when the list already calls the same method on the same target.</summary>
    public void Add(Action callback, bool oneShot = false)
    {
        if (!Array.Exists(Entries, entry => entry.Calls(callback)))
            Entries = [.. Entries, new EventDelegate(callback, oneShot)];
    }

    public void Remove(Action callback) => Entries = Array.FindAll(Entries, entry => !entry.Calls(callback));

    /// <summary>Leaves this one alone in the list.</summary>
    public void Set(Action callback, bool oneShot = false) => Entries = [new EventDelegate(callback, oneShot)];

    public void Clear() => Entries = [];

    /// <summary>Calls everyone in order. One that throws is logged; the others follow.</summary>
    public void Run()
    {
        var entries = Entries;
        // Before the first call, so that a callback can put itself or another in place again.
        if (Array.Exists(entries, static entry => entry.OneShot))
            Entries = Array.FindAll(entries, static entry => !entry.OneShot);
        foreach (var entry in entries)
        {
            try
            {
                entry.Run();
            }
            catch (Exception error)
            {
                Log.Exception(error, entry.Target);
            }
        }
    }
}
