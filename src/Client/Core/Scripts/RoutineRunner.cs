using System.Collections;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Lets scripts wait for whatever routines can wait for: a time, a load, the end of the frame. If its object is destroyed meanwhile, no
/// callback comes.
/// </summary>
public sealed class RoutineRunner : Component
{
    public Routine YieldAndCallback(object? wait, Action callback)
    {
        return StartRoutine(Steps());

        IEnumerator Steps()
        {
            yield return wait;
            callback();
        }
    }
}
