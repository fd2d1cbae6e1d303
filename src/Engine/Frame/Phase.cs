using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>Callbacks that run at one point of every frame, in the order in which they were added. Adding one twice changes nothing.</summary>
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

    /// <summary>Logs what the call throws, so that the rest of the frame still runs.</summary>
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
