using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Objects;
using Zvk.Scripting;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Passes the engine's callbacks on to functions in the sandbox of its object, so that a template can have behaviour written in Lua
/// alone. The functions are looked up once, at creation.
/// </summary>
public sealed class LuaHookBehaviour : DelegatedBehaviour
{
    private LuaInjector? _injector;
    private Action? _create;
    private Action? _start;
    private Action<float>? _lateFrame;
    private Action<float>? _fixedStep;
    private Action? _enable;
    private Action<float>? _frame;
    private Action? _disable;
    private Action? _destroy;

    /// <summary>
    /// Runs a script on an object in a new sandbox, which it returns. If the object had hooks before, they still call the old one.
    /// </summary>
    public static LuaTable? AttachLua(SceneObject obj, string? asset)
    {
        var injector = obj.GetOrAdd<LuaInjector>();
        injector.UpdateScript(asset);
        obj.GetOrAdd<LuaHookBehaviour>();
        return injector.Sandbox;
    }

    protected override void OnCreated()
    {
        _injector = Get<LuaInjector>();
        if (_injector?.Sandbox is { } sandbox)
        {
            _create = sandbox.Get<Action>("Create");
            _start = sandbox.Get<Action>("Start");
            _lateFrame = sandbox.Get<Action<float>>("LateFrame");
            _fixedStep = sandbox.Get<Action<float>>("FixedStep");
            _enable = sandbox.Get<Action>("Enable");
            _frame = sandbox.Get<Action<float>>("Frame");
            _disable = sandbox.Get<Action>("Disable");
            _destroy = sandbox.Get<Action>("Destroy");
        }
        _create?.Invoke();
    }

    protected override void OnEnabled() => _enable?.Invoke();

    protected override void OnStart() => _start?.Invoke();

    protected override void OnFixedStep() => _fixedStep?.Invoke(GameTime.deltaTime);

    protected override void OnFrame() => _frame?.Invoke(GameTime.deltaTime);

    protected override void OnLateFrame() => _lateFrame?.Invoke(GameTime.deltaTime);

    protected override void OnDisabled() => _disable?.Invoke();

    protected override void OnDestroyed()
    {
        try
        {
            _destroy?.Invoke();
        }
        finally
        {
            _create = _start = _enable = _disable = _destroy = null;
            _frame = _lateFrame = _fixedStep = null;
            _injector?.Unload();
            _injector = null;
        }
    }
}
