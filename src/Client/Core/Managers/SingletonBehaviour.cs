namespace Zvk.Client.Core.Managers;

/// <summary>
/// A manager: a component of which the newest one is <see cref="Instance"/>. Managers come and go with scene changes, so
/// ask for the instance each time instead of keeping it.
/// </summary>
public abstract class SingletonBehaviour<T> : SingletonBehaviourBase where T : SingletonBehaviour<T>
{
    /// <summary>Null before the component is created and after it is destroyed.</summary>
    public static T? Instance { get; private set; }

    protected sealed override void BaseCreated()
    {
        Instance = (T)this;
        InitSingleton();
    }

    protected sealed override void BaseDestroyed()
    {
        try
        {
            base.BaseDestroyed();
            DestroySingleton();
        }
        finally
        {
            // A newer manager of this class may be the instance by now.
            if (Instance == this)
                Instance = null;
        }
    }
}
