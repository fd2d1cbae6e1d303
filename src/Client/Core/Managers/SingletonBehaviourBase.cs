using System.Collections;

namespace Zvk.Client.Core.Managers;

/// <summary>What every manager can do: set up, tear down, and bring itself back to its first state.</summary>
public abstract class SingletonBehaviourBase : DelegatedBehaviour
{
    protected virtual void InitSingleton() { }

    protected virtual void DestroySingleton() { }

    /// <summary>A routine on the manager itself. A game reset waits for its end before it goes on to the next manager.</summary>
    protected internal virtual IEnumerator ResetSingleton()
    {
        yield return null;
    }
}
