using System.Collections;

namespace Zvk.Client.Core.Managers;

/// <summary>What every manager can do: set up, tear down, and bring itself back to its first state.</summary>
public abstract class SingletonBehaviourBase : DelegatedBehaviour
{
    protected virtual void InitSingleton() { }

    protected virtual void DestroySingleton() { }

    /// <summary>
    /// Returns the manager to its first state, in a routine on the manager itself. When the game is reset, the next manager waits for its
    /// end.
    /// </summary>
    protected internal virtual IEnumerator ResetSingleton()
    {
        yield return null;
    }
}
