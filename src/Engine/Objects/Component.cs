using System.Collections;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>
/// A piece of behaviour on a scene object. Its creation callback runs inside the call that adds it, fields already set;
/// on an inactive object it waits for the first activation.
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

    /// <summary>Enabled on an object that is active in the scene: the component gets its callbacks.</summary>
    public bool IsActive { get; private set; }

    /// <summary>Active and started. Kept, since working it out makes the frame's walks a tenth slower.</summary>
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
        Dismiss();
        End();
    }

    protected virtual void OnCreated() { }
    protected virtual void OnEnabled() { }
    protected virtual void OnStart() { }
    protected virtual void OnFixedStep() { }
    protected virtual void OnFrame() { }
    protected virtual void OnLateFrame() { }
    protected virtual void OnDisabled() { }
    protected virtual void OnDestroyed() { }

    /// <summary>The owner's place in the tree changed, or that of an object above it.</summary>
    protected virtual void OnParentChanged() { }

    // The same moments for classes that others derive from. They come first on the way in and last on the way out, so that
    // nobody who overrides a callback has to think of its base. One that overrides such a step again calls it, as usual.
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

    /// <summary>Brings the callbacks in line with the enabled flag and the owner's activity.</summary>
    internal void Refresh()
    {
        if (_destroying || Owner is null)
            return;
        if (Owner.ActiveInHierarchy && !_created)
        {
            _created = true;
            World.Register(this, _callbacks.All);
            Enter(Callbacks.Created);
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
            Enter(Callbacks.Enabled);
        }
        else
        {
            Dismissed();
        }
    }

    /// <summary>The start callback, once, if the component is still there to have it.</summary>
    internal void Begin()
    {
        if (_started || !IsActive)
            return;
        _started = true;
        Running = true;
        Enter(Callbacks.Start);
    }

    /// <summary>First half of the end: the disabled callback.</summary>
    internal void Dismiss()
    {
        _destroying = true;
        if (!IsActive)
            return;
        IsActive = false;
        Dismissed();
    }

    /// <summary>Second half: the destruction callback, for what was ever created.</summary>
    internal void End()
    {
        if (_created)
            Leave(Callbacks.Destroyed);
        StopAllRoutines();
        IsDestroyed = true;
        World.Unregister(_callbacks.All);
    }

    internal void TellParentChanged() => Enter(Callbacks.ParentChanged);

    /// <summary>Within <see cref="Transform.TellMoves"/> and <see cref="Transform.ForgetMoves"/>, whenever the object moves or changes its layer.</summary>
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

    private void Dismissed()
    {
        Running = false;
        // Before the callback, which may switch the component on again.
        StopAllRoutines();
        Leave(Callbacks.Disabled);
    }

    private void Enter(Callbacks moment)
    {
        if ((_callbacks.Base & moment) != 0)
            CallBase(moment);
        if ((_callbacks.Own & moment) != 0)
            Call(moment);
    }

    private void Leave(Callbacks moment)
    {
        if ((_callbacks.Own & moment) != 0)
            Call(moment);
        if ((_callbacks.Base & moment) != 0)
            CallBase(moment);
    }

    // Spelled out: a delegate for each call would be garbage whenever something is switched on or off.
    private void Call(Callbacks moment)
    {
        try
        {
            switch (moment)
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

    private void CallBase(Callbacks moment)
    {
        try
        {
            switch (moment)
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
