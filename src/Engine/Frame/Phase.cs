using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>Calls at one point of every frame, in the order they were added. Adding one again changes nothing.</summary>
public sealed class Phase
{
    private Action[] _calls = [];

    public void Add(Action call) => _calls = Array.IndexOf(_calls, call) >= 0 ? _calls : [.. _calls, call];

    public void Remove(Action call) => _calls = Array.FindAll(_calls, other => other != call);

    internal void Run()
    {
        foreach (var call in _calls)
            Guard(call);
    }

    /// <summary>What goes wrong in one step of the frame is logged, and the next step follows.</summary>
    internal static void Guard(Action call)
    {
        try
        {
            call();
        }
        catch (Exception error)
        {
            Log.Exception(error);
        }
    }
}
