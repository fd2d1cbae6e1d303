using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>
/// All objects of the scene, and the loops that run the components' callbacks. There is one world; only the game's thread may use it.
/// </summary>
public static class World
{
    private static readonly ComponentList _fixed = new();
    private static readonly ComponentList _frame = new();
    private static readonly ComponentList _late = new();
    private static readonly List<Component> _toStart = [];
    private static readonly List<EngineObject> _toDestroy = [];

    internal static List<SceneObject> RootList { get; } = [];

    public static IReadOnlyList<SceneObject> Roots => RootList;

    /// <summary>The first active object of that name.</summary>
    public static SceneObject? Find(string name) => Find(RootList, name);

    public static T? FindComponent<T>() where T : class
    {
        foreach (var root in RootList)
        {
            if (root.GetBelow<T>() is { } found)
                return found;
        }
        return null;
    }

    public static List<T> FindComponents<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        foreach (var root in RootList)
            root.GetAllBelow(found, includeInactive);
        return found;
    }

    /// <summary>Destroys every object, or with <paramref name="all"/> false only those that don't survive scene loads.</summary>
    public static void Clear(bool all = true)
    {
        // Destruction callbacks may create new objects, such as a last puff of smoke. Those go too; ten rounds, in case it never ends.
        for (var round = 0; round < 10; round++)
        {
            foreach (var root in RootList.FindAll(root => all || !root.SurvivesSceneLoads))
                root.DestroyNow();
        }
        DestroyDue();
    }

    internal static void Register(Component component, Callbacks callbacks)
    {
        if ((callbacks & Callbacks.FixedStep) != 0)
            _fixed.Add(component);
        if ((callbacks & Callbacks.Frame) != 0)
            _frame.Add(component);
        if ((callbacks & Callbacks.LateFrame) != 0)
            _late.Add(component);
    }

    internal static void Unregister(Callbacks callbacks)
    {
        if ((callbacks & Callbacks.FixedStep) != 0)
            _fixed.DestroyedCount++;
        if ((callbacks & Callbacks.Frame) != 0)
            _frame.DestroyedCount++;
        if ((callbacks & Callbacks.LateFrame) != 0)
            _late.DestroyedCount++;
    }

    internal static void StartLater(Component component) => _toStart.Add(component);

    internal static void DestroyLater(EngineObject thing) => _toDestroy.Add(thing);

    /// <summary>Runs the start callbacks that are due, and those of components that are created meanwhile.</summary>
    internal static void RunStarts()
    {
        for (var i = 0; i < _toStart.Count; i++)
            _toStart[i].RunStart();
        _toStart.Clear();
    }

    internal static void RunFixedSteps() => _fixed.Walk<FixedStep>();

    internal static void RunFrames() => _frame.Walk<EachFrame>();

    internal static void RunLateFrames() => _late.Walk<LateFrame>();

    internal static void DestroyDue()
    {
        for (var i = 0; i < _toDestroy.Count; i++)
        {
            if (_toDestroy[i] is SceneObject { IsDestroyed: false } sceneObject)
                sceneObject.DestroyNow();
            else if (_toDestroy[i] is Component { IsDestroyed: false } component)
                component.DestroyNow();
        }
        _toDestroy.Clear();
    }

    private static SceneObject? Find(IReadOnlyList<SceneObject> objects, string name)
    {
        foreach (var candidate in objects)
        {
            if (!candidate.ActiveInHierarchy)
                continue;
            if (candidate.Name == name)
                return candidate;
            if (Find(candidate.Children, name) is { } found)
                return found;
        }
        return null;
    }

    // Structs, so that the compiler makes a separate loop for each callback: calling through a delegate takes as long as the callback.
    private interface ICall
    {
        void On(Component component);
    }

    private readonly struct FixedStep : ICall
    {
        public void On(Component component) => component.FixedStep();
    }

    private readonly struct EachFrame : ICall
    {
        public void On(Component component) => component.EachFrame();
    }

    private readonly struct LateFrame : ICall
    {
        public void On(Component component) => component.LateFrame();
    }

    /// <summary>Components in the order of their creation. Those created during a loop are called from the next one on.</summary>
    private sealed class ComponentList
    {
        public int DestroyedCount;

        private readonly List<Component> _items = [];
        private bool _walking;

        public void Add(Component component) => _items.Add(component);

        public void Walk<TCall>() where TCall : struct, ICall
        {
            if (DestroyedCount > 0 && !_walking)
            {
                _items.RemoveAll(static component => component.IsDestroyed);
                DestroyedCount = 0;
            }
            var outer = _walking;
            _walking = true;
            var count = _items.Count;
            for (var i = 0; i < count; i++)
            {
                // One try block for as many calls as possible: one for each takes as long as the call.
                try
                {
                    for (; i < count; i++)
                    {
                        var component = _items[i];
                        if (component.Running)
                            default(TCall).On(component);
                    }
                }
                catch (Exception error)
                {
                    Log.Exception(error, _items[i]);
                }
            }
            _walking = outer;
        }
    }
}
