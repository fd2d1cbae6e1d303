using System.Collections;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>
/// A piece of behaviour on a scene object. Its creation callback runs before the call that adds it returns, when its fields are already
/// set. On an inactive object that callback waits until the object is first activated.
/// </summary>
public abstract class Component : EngineObject
{
    public SceneObject Owner { get; private set; } = null!;
    public Transform Transform { get; private set; } = null!;

    public override string Name
    {
        get => Owner?.Name ?? "";
        set => Owner.Name = value;
    }

    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;
            _enabled = value;
            Refresh();
        }
    }

    /// <summary>Whether the component is enabled and its object active in the scene. Only then does it get start and frame callbacks.</summary>
    public bool IsActive { get; private set; }

    /// <summary>Active and started. Stored, because computing it for each callback made the loops over all components a tenth slower.</summary>
    internal bool Running { get; private set; }

    /// <summary>Also true inside the creation callback, where the component is not active yet.</summary>
    internal bool MayStartRoutines => _enabled && !_destroying && Owner.ActiveInHierarchy;

    internal List<Routine>? Routines;

    private bool _enabled = true;
    private bool _created;
    private bool _started;
    private bool _destroying;
    private CallbackSet _callbacks;

    public T Add<T>() where T : Component, new() => Owner.Add<T>();
    public T? Get<T>() where T : class => Owner.Get<T>();

    /// <summary>Runs the routine to its first wait before this returns. It ends when the component is disabled or destroyed.</summary>
    public Routine StartRoutine(IEnumerator steps) => Frame.Routines.Start(this, steps);

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines() => Frame.Routines.StopAll(this);

    public void Destroy() => World.DestroyLater(this);

    public void DestroyNow()
    {
        if (_destroying)
            return;
        Owner?.Remove(this);
        BeginDestruction();
        EndDestruction();
    }

    protected virtual void OnCreated() { }
    protected virtual void OnEnabled() { }
    protected virtual void OnStart() { }
    protected virtual void OnFixedStep() { }
    protected virtual void OnFrame() { }
    protected virtual void OnLateFrame() { }
    protected virtual void OnDisabled() { }
    protected virtual void OnDestroyed() { }

    /// <summary>The owner, or an object above it, was given another parent.</summary>
    protected virtual void OnParentChanged() { }

    // The same callbacks for base classes. They run before the On… callbacks, or after them for Disabled and Destroyed, so a class that
    // overrides an On… callback never has to call base. A class that overrides a Base… method has to, as usual.
    protected virtual void BaseCreated() { }
    protected virtual void BaseEnabled() { }
    protected virtual void BaseStart() { }
    protected virtual void BaseFixedStep() { }
    protected virtual void BaseFrame() { }
    protected virtual void BaseLateFrame() { }
    protected virtual void BaseDisabled() { }
    protected virtual void BaseDestroyed() { }
    protected virtual void BaseParentChanged() { }

    internal void Attach(SceneObject owner)
    {
        Owner = owner;
        Transform = owner.Transform;
        _callbacks = CallbackSet.Of(GetType());
    }

    /// <summary>Runs the created, enabled or disabled callback if the enabled flag or the owner's activity calls for it.</summary>
    internal void Refresh()
    {
        if (_destroying || Owner is null)
            return;
        if (Owner.ActiveInHierarchy && !_created)
        {
            _created = true;
            World.Register(this, _callbacks.All);
            RunBaseFirst(Callbacks.Created);
            if (_destroying)
                return;
            if (!MayStartRoutines)
                StopAllRoutines();
        }
        var active = _enabled && Owner.ActiveInHierarchy && _created;
        if (active == IsActive)
            return;
        IsActive = active;
        if (active)
        {
            if ((_callbacks.All & Callbacks.Start) == 0)
                _started = true;
            if (!_started)
                World.StartLater(this);
            Running = _started;
            RunBaseFirst(Callbacks.Enabled);
        }
        else
        {
            Deactivate();
        }
    }

    /// <summary>Runs the start callback, unless it has run before or the component is no longer active.</summary>
    internal void RunStart()
    {
        if (_started || !IsActive)
            return;
        _started = true;
        Running = true;
        RunBaseFirst(Callbacks.Start);
    }

    /// <summary>First half of the destruction: runs the disabled callback.</summary>
    internal void BeginDestruction()
    {
        _destroying = true;
        if (!IsActive)
            return;
        IsActive = false;
        Deactivate();
    }

    /// <summary>Second half of the destruction: runs the destruction callback, if the creation callback ever ran.</summary>
    internal void EndDestruction()
    {
        if (_created)
            RunBaseLast(Callbacks.Destroyed);
        StopAllRoutines();
        IsDestroyed = true;
        World.Unregister(_callbacks.All);
    }

    internal void TellParentChanged() => RunBaseFirst(Callbacks.ParentChanged);

    /// <summary>Called whenever the object moves or changes its layer, after <see cref="Transform.AddMoveListener"/>.</summary>
    internal virtual void TellMoved() { }

    internal void FixedStep()
    {
        if ((_callbacks.Base & Callbacks.FixedStep) != 0)
            BaseFixedStep();
        OnFixedStep();
    }

    internal void EachFrame()
    {
        if ((_callbacks.Base & Callbacks.Frame) != 0)
            BaseFrame();
        OnFrame();
    }

    internal void LateFrame()
    {
        if ((_callbacks.Base & Callbacks.LateFrame) != 0)
            BaseLateFrame();
        OnLateFrame();
    }

    private void Deactivate()
    {
        Running = false;
        // Before the callback, which may enable the component again and start new routines.
        StopAllRoutines();
        RunBaseLast(Callbacks.Disabled);
    }

    private void RunBaseFirst(Callbacks callback)
    {
        if ((_callbacks.Base & callback) != 0)
            CallBase(callback);
        if ((_callbacks.Own & callback) != 0)
            Call(callback);
    }

    private void RunBaseLast(Callbacks callback)
    {
        if ((_callbacks.Own & callback) != 0)
            Call(callback);
        if ((_callbacks.Base & callback) != 0)
            CallBase(callback);
    }

    // A switch, since a delegate for each call would be garbage whenever a component is enabled or disabled.
    private void Call(Callbacks callback)
    {
        try
        {
            switch (callback)
            {
                case Callbacks.Created: OnCreated(); break;
                case Callbacks.Enabled: OnEnabled(); break;
                case Callbacks.Start: OnStart(); break;
                case Callbacks.Disabled: OnDisabled(); break;
                case Callbacks.Destroyed: OnDestroyed(); break;
                case Callbacks.ParentChanged: OnParentChanged(); break;
            }
        }
        catch (Exception error)
        {
            Log.Exception(error, this);
        }
    }

    private void CallBase(Callbacks callback)
    {
        try
        {
            switch (callback)
            {
                case Callbacks.Created: BaseCreated(); break;
                case Callbacks.Enabled: BaseEnabled(); break;
                case Callbacks.Start: BaseStart(); break;
                case Callbacks.Disabled: BaseDisabled(); break;
                case Callbacks.Destroyed: BaseDestroyed(); break;
                case Callbacks.ParentChanged: BaseParentChanged(); break;
            }
        }
        catch (Exception error)
        {
            Log.Exception(error, this);
        }
    }
}
