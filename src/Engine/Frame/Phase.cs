using Zvk.Engine.Platform;

namespace Zvk.Engine.Frame;

/// <summary>Calls that a subsystem has made at one point of every frame, in the order they were added.</summary>
public sealed class Phase
{
    private Action[] _calls = [];

    public void Add(Action call) => _calls = [.. _calls, call];

    public void Remove(Action call) => _calls = Array.FindAll(_calls, other => other != call);

    internal void Run()
    {
        foreach (var call in _calls)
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
}
