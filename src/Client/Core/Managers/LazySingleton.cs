using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Managers;

/// <summary>A component that is found or created when <see cref="Instance"/> is first read. It survives scene changes.</summary>
public abstract class LazySingleton<T> : DelegatedBehaviour where T : LazySingleton<T>, new()
{
    private static readonly Lock _lock = new();
    private static T? _instance;

    /// <summary>While true, <see cref="Instance"/> creates nothing and is null.</summary>
    public static bool applicationIsQuitting { get; set; }

    public static T? Instance
    {
        get
        {
            if (applicationIsQuitting)
                return null;
            lock (_lock)
                return _instance ??= Find() ?? Make();
        }
    }

    protected override void BaseDestroyed()
    {
        base.BaseDestroyed();
        if (_instance == this)
            _instance = null;
    }

    private static T? Find()
    {
        var found = World.FindComponents<T>();
        if (found.Count > 1)
            GameDebug.LogError("Singleton", "Something went really wrong  - there should never be more than 1 singleton! Reopenning the scene might fix it.");
        return found.FirstOrDefault();
    }

    private static T Make() => new SceneObject($"(Singleton)_{typeof(T).FullName}") { SurvivesSceneLoads = true }.Add<T>();
}
