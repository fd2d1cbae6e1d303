using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>All that is in the scene, and the walks that give components their callbacks. One a process, on the game's thread.</summary>
public static class World
{
    private static readonly ComponentList _fixed = new();
    private static readonly ComponentList _frame = new();
    private static readonly ComponentList _late = new();
    private static readonly List<Component> _starting = [];
    private static readonly List<EngineObject> _leaving = [];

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

    /// <summary>Ends every object; with <paramref name="all"/> false, those stay that survive scene loads.</summary>
    public static void Clear(bool all = true)
    {
        // What goes may leave something behind, a last puff of smoke: that goes too, unless there is no end of it.
        for (var round = 0; round < 10; round++)
        {
            foreach (var root in RootList.FindAll(root => all || !root.SurvivesSceneLoads))
                root.DestroyNow();
        }
        DestroyLeaving();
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
            _fixed.Gone++;
        if ((callbacks & Callbacks.Frame) != 0)
            _frame.Gone++;
        if ((callbacks & Callbacks.LateFrame) != 0)
            _late.Gone++;
    }

    internal static void StartLater(Component component) => _starting.Add(component);

    internal static void DestroyLater(EngineObject thing) => _leaving.Add(thing);

    /// <summary>Start callbacks that are due, those of what they create included.</summary>
    internal static void RunStarts()
    {
        for (var i = 0; i < _starting.Count; i++)
            _starting[i].Begin();
        _starting.Clear();
    }

    internal static void RunFixedSteps() => _fixed.Walk<FixedStep>();

    internal static void RunFrames() => _frame.Walk<EachFrame>();

    internal static void RunLateFrames() => _late.Walk<LateFrame>();

    internal static void DestroyLeaving()
    {
        for (var i = 0; i < _leaving.Count; i++)
        {
            if (_leaving[i] is SceneObject { IsDestroyed: false } place)
                place.DestroyNow();
            else if (_leaving[i] is Component { IsDestroyed: false } component)
                component.DestroyNow();
        }
        _leaving.Clear();
    }

    private static SceneObject? Find(IReadOnlyList<SceneObject> places, string name)
    {
        foreach (var place in places)
        {
            if (!place.ActiveInHierarchy)
                continue;
            if (place.Name == name)
                return place;
            if (Find(place.Children, name) is { } found)
                return found;
        }
        return null;
    }

    // As structs, so that each walk is compiled for its own callback: a delegate in between costs as much as the callback.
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

    /// <summary>Components in the order of their creation. What a walk creates waits for the next one.</summary>
    private sealed class ComponentList
    {
        public int Gone;

        private readonly List<Component> _items = [];
        private bool _walking;

        public void Add(Component component) => _items.Add(component);

        public void Walk<TCall>() where TCall : struct, ICall
        {
            if (Gone > 0 && !_walking)
            {
                _items.RemoveAll(static component => component.IsDestroyed);
                Gone = 0;
            }
            var outer = _walking;
            _walking = true;
            var count = _items.Count;
            for (var i = 0; i < count; i++)
            {
                // One guard for a run of calls: setting one up for each costs as much as the call.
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
