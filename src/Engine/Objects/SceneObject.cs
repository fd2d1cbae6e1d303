namespace Zvk.Engine.Objects;

/// <summary>
/// A named place in the scene: a transform, components, children in order.
/// A new one is active and lies at the top of the tree unless a parent is given.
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
        parent?.Admit(this);
        Transform.Parent = parent?.Transform;
        Siblings.Add(this);
        ActiveInHierarchy = active && parent is not { ActiveInHierarchy: false };
    }

    public Transform Transform { get; }
    public SceneObject? Parent => Transform.Parent?.Owner;
    public IReadOnlyList<SceneObject> Children => _children;
    public IReadOnlyList<Component> Components => _components;

    /// <summary>The same for what walks them with each move: through the interface every step is a call, and an enumerator garbage.</summary>
    internal List<SceneObject> ChildList => _children;

    private List<SceneObject> Siblings => Parent?._children ?? World.RootList;

    /// <summary>0 to 31: one number for what cameras see and what collides. Names stand in <see cref="Layers"/>.</summary>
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

    /// <summary>A top object with this mark stays when the scene changes, with all below it.</summary>
    public bool SurvivesSceneLoads { get; set; }

    public bool ActiveInHierarchy { get; private set; }

    /// <summary>The object's own flag; it shows only while every object above is active too.</summary>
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

    /// <summary>Adds a component whose fields must stand before its creation callback runs.</summary>
    public T Add<T>(Action<T> setUp) where T : Component, new()
    {
        var component = new T();
        setUp(component);
        return (T)Add(component);
    }

    public Component Add(Type type) => Add((Component)Activator.CreateInstance(type)!);

    /// <summary>The first component of the class or one derived from it, or that implements the interface.</summary>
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

    /// <summary>The component of that class on this object or the nearest one above it.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var place = this; place is not null; place = place.Parent)
        {
            if (place.Get<T>() is { } found)
                return found;
        }
        return null;
    }

    /// <summary>The component of that class on this object or, depth first, below it.</summary>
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

    /// <summary>All of them: this object first, then its children depth first, in their order.</summary>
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
            if (component is T one)
                found.Add(one);
        }
        foreach (var child in _children)
            child.GetAllBelow(found, includeInactive);
    }

    /// <summary>The child at a relative path ("a/b/c"), active or not.</summary>
    public SceneObject? Child(string path)
    {
        var place = this;
        foreach (var name in path.Split('/'))
        {
            place = place._children.Find(child => child.Name == name);
            if (place is null)
                return null;
        }
        return place;
    }

    /// <summary>Moves the object in the tree: its world pose stays, or else its local one.</summary>
    public void SetParent(SceneObject? parent, bool keepWorldPose = true)
    {
        if (parent == Parent || _ending)
            return;
        for (var above = parent; above is not null; above = above.Parent)
        {
            if (above == this)
                throw new InvalidOperationException($"{Name} can't lie below itself");
        }
        parent?.Admit(this);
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

    /// <summary>Goes now, with all below it: every disabled callback first, then every destruction callback.</summary>
    public void DestroyNow()
    {
        if (_ending)
            return;
        Dismiss();
        Siblings.Remove(this);
        End();
    }

    internal void Remove(Component component) => _components.Remove(component);

    internal Component Add(Component component)
    {
        Admit(component);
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
        Tell(_components, static component => component.Refresh());
        Tell(_children, static child => child.UpdateActivity());
    }

    /// <summary>
    /// Callbacks may add, remove and move, or switch this very object again, which ends the walk. Where the list has
    /// shifted it begins anew: who is up to date already hears nothing.
    /// </summary>
    private void Tell<T>(List<T> all, Action<T> refresh) where T : EngineObject
    {
        var active = ActiveInHierarchy;
        for (var i = 0; i < all.Count && ActiveInHierarchy == active && !_ending; i++)
        {
            var one = all[i];
            refresh(one);
            if (i >= all.Count || all[i] != one)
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

    private void Dismiss()
    {
        _ending = true;
        for (var i = 0; i < _components.Count; i++)
            _components[i].Dismiss();
        for (var i = 0; i < _children.Count; i++)
            _children[i].Dismiss();
    }

    private void End()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].End();
        for (var i = 0; i < _children.Count; i++)
            _children[i].End();
        ActiveInHierarchy = false;
        IsDestroyed = true;
        Transform.End();
        // Whoever still holds the object finds nothing of it.
        _components.Clear();
        _children.Clear();
    }

    /// <summary>Nothing joins an object that goes: it would never hear of its own end.</summary>
    private void Admit(EngineObject part)
    {
        if (_ending)
            throw new InvalidOperationException($"{Name} is destroyed and takes no {(part is Component ? part.GetType().Name : part.Name)}");
    }
}
