namespace Zvk.Engine.Objects;

/// <summary>
/// A node of the scene's tree, with a name, a transform, components, and children in order.
/// A new one is active, and has no parent unless one is given.
/// </summary>
public sealed class SceneObject : EngineObject
{
    private readonly List<Component> _components = [];
    private readonly List<SceneObject> _children = [];
    private bool _active;
    private bool _ending;

    public SceneObject(string name = "", SceneObject? parent = null) : this(name, parent, active: true) { }

    internal SceneObject(string name, SceneObject? parent, bool active)
    {
        Name = name;
        Transform = new Transform(this);
        _active = active;
        parent?.ThrowIfEnding(this);
        Transform.Parent = parent?.Transform;
        Siblings.Add(this);
        ActiveInHierarchy = active && parent is not { ActiveInHierarchy: false };
    }

    public Transform Transform { get; }
    public SceneObject? Parent => Transform.Parent?.Owner;
    public IReadOnlyList<SceneObject> Children => _children;
    public IReadOnlyList<Component> Components => _components;

    /// <summary>
    /// <see cref="Children"/> for loops that run at each move: the interface costs a virtual call per child, and an allocation for foreach.
    /// </summary>
    internal List<SceneObject> ChildList => _children;

    private List<SceneObject> Siblings => Parent?._children ?? World.RootList;

    /// <summary>0 to 31. Decides which cameras see the object and what it collides with. <see cref="Layers"/> has the names.</summary>
    public int Layer
    {
        get => Transform.Layer;
        set
        {
            ArgumentOutOfRangeException.ThrowIfGreaterThan((uint)value, 31u, nameof(Layer));
            Transform.Layer = value;
            Transform.TellMoved();
        }
    }

    /// <summary>Whether the object stays when the scene changes, with all below it. Only read for objects without a parent.</summary>
    public bool SurvivesSceneLoads { get; set; }

    public bool ActiveInHierarchy { get; private set; }

    /// <summary>The object's own flag. It only counts while every object above is active too: see <see cref="ActiveInHierarchy"/>.</summary>
    public bool Active
    {
        get => _active;
        set
        {
            if (_active == value || _ending)
                return;
            _active = value;
            UpdateActivity();
        }
    }

    public T Add<T>() where T : Component, new() => (T)Add(new T());

    /// <summary>Adds a component and sets its fields before its creation callback runs.</summary>
    public T Add<T>(Action<T> setUp) where T : Component, new()
    {
        var component = new T();
        setUp(component);
        return (T)Add(component);
    }

    public Component Add(Type type) => Add((Component)Activator.CreateInstance(type)!);

    /// <summary>The first component of this class, of one derived from it, or with this interface; null when there is none.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found)
                return found;
        }
        return null;
    }

    public Component? Get(Type type) => _components.Find(type.IsInstanceOfType);

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>The first such component on this object, or else on the nearest object above that has one.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var current = this; current is not null; current = current.Parent)
        {
            if (current.Get<T>() is { } found)
                return found;
        }
        return null;
    }

    /// <summary>The first such component on this object or below it, depth first.</summary>
    public T? GetBelow<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy)
            return null;
        if (Get<T>() is { } own)
            return own;
        foreach (var child in _children)
        {
            if (child.GetBelow<T>(includeInactive) is { } found)
                return found;
        }
        return null;
    }

    /// <summary>All such components: those of this object, then those of its children, depth first.</summary>
    public List<T> GetAllBelow<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        GetAllBelow(found, includeInactive);
        return found;
    }

    public void GetAllBelow<T>(List<T> found, bool includeInactive = false) where T : class
    {
        if (!includeInactive && !ActiveInHierarchy)
            return;
        foreach (var component in _components)
        {
            if (component is T match)
                found.Add(match);
        }
        foreach (var child in _children)
            child.GetAllBelow(found, includeInactive);
    }

    /// <summary>The child at a relative path ("a/b/c"), active or not.</summary>
    public SceneObject? Child(string path)
    {
        var current = this;
        foreach (var name in path.Split('/'))
        {
            current = current._children.Find(child => child.Name == name);
            if (current is null)
                return null;
        }
        return current;
    }

    /// <summary>Gives the object another parent. It keeps its pose in the world, or else the one relative to its parent.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldPose = true)
    {
        if (parent == Parent || _ending)
            return;
        ThrowIfAbove(parent);
        parent?.ThrowIfEnding(this);
        var pose = keepWorldPose ? Transform.WorldPose : default;
        Siblings.Remove(this);
        Transform.Parent = parent?.Transform;
        Siblings.Add(this);
        Transform.Invalidate();
        if (keepWorldPose)
            Transform.WorldPose = pose;
        TellParentChanged();
        UpdateActivity();
    }

    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            if (_ending || Parent is { _ending: true })
                return;
            Siblings.Remove(this);
            Siblings.Insert(Math.Clamp(value, 0, Siblings.Count), this);
        }
    }

    /// <summary>Destroys the object at the end of this frame's logic, before drawing.</summary>
    public void Destroy() => World.DestroyLater(this);

    /// <summary>Destroys the object and all below it at once: first all disabled callbacks run, then all destruction callbacks.</summary>
    public void DestroyNow()
    {
        if (_ending)
            return;
        BeginDestruction();
        Siblings.Remove(this);
        EndDestruction();
    }

    internal void Remove(Component component) => _components.Remove(component);

    internal Component Add(Component component)
    {
        ThrowIfEnding(component);
        component.Attach(this);
        _components.Add(component);
        component.Refresh();
        return component;
    }

    private void UpdateActivity()
    {
        var active = _active && Parent is not { ActiveInHierarchy: false };
        if (active == ActiveInHierarchy)
            return;
        ActiveInHierarchy = active;
        RefreshEach(_components, static component => component.Refresh());
        RefreshEach(_children, static child => child.UpdateActivity());
    }

    /// <summary>
    /// Brings each item up to date with this object's activity. Their callbacks may change the list: if items have shifted, the loop starts
    /// again, which does nothing for those already up to date. If a callback changes this object's activity, the loop ends.
    /// </summary>
    private void RefreshEach<T>(List<T> items, Action<T> refresh) where T : EngineObject
    {
        var active = ActiveInHierarchy;
        for (var i = 0; i < items.Count && ActiveInHierarchy == active && !_ending; i++)
        {
            var item = items[i];
            refresh(item);
            if (i >= items.Count || items[i] != item)
                i = -1;
        }
    }

    private void TellParentChanged()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].TellParentChanged();
        for (var i = 0; i < _children.Count; i++)
            _children[i].TellParentChanged();
    }

    private void BeginDestruction()
    {
        _ending = true;
        for (var i = 0; i < _components.Count; i++)
            _components[i].BeginDestruction();
        for (var i = 0; i < _children.Count; i++)
            _children[i].BeginDestruction();
    }

    private void EndDestruction()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].EndDestruction();
        for (var i = 0; i < _children.Count; i++)
            _children[i].EndDestruction();
        ActiveInHierarchy = false;
        IsDestroyed = true;
        Transform.EndDestruction();
        // Others may still refer to this object: they find it empty.
        _components.Clear();
        _children.Clear();
    }

    /// <summary>Throws if this object is the parent itself, or lies above it.</summary>
    internal void ThrowIfAbove(SceneObject? parent)
    {
        for (; parent is not null; parent = parent.Parent)
        {
            if (parent == this)
                throw new InvalidOperationException($"{Name} can't lie below itself");
        }
    }

    /// <summary>Throws if this object is being destroyed: a part that joins now would never get its destruction callback.</summary>
    private void ThrowIfEnding(EngineObject part)
    {
        if (_ending)
            throw new InvalidOperationException($"{(part is Component ? part.GetType().Name : part.Name)} can't be added to {Name}, which is destroyed");
    }
}
