using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Scripting;

namespace Zvk.Client.Core;

/// <summary>
/// Gives its object a sandbox: a script table with the globals of the object's own script, which knows this component as "this".
/// </summary>
public sealed class LuaInjector : DelegatedBehaviour
{
    /// <summary>A part of the template that the script wants to find.</summary>
    [OwnedData]
    public sealed class InjectionEntry
    {
        public string gasketName = "";
        public string componentName = "";
        public EngineObject? target;
    }

    /// <summary>Below the script folder, without extension. Set by the template.</summary>
    public string? m_luaScriptPath;

    private InjectionEntry[] _injections = [];
    private LuaTable? _sandbox;

    /// <summary>Writing none keeps those there are.</summary>
    public InjectionEntry[]? Injections
    {
        get => _injections;
        set => _injections = value is { Length: > 0 } ? value : _injections;
    }

    /// <summary>Made on first use, and again when the state it lived in has ended.</summary>
    public LuaTable? Sandbox
    {
        get
        {
            InitSandbox();
            return _sandbox;
        }
    }

    public void InitSandbox()
    {
        if (_sandbox is not { IsAlive: true })
            UpdateScript(m_luaScriptPath);
    }

    /// <summary>Starts over with a new sandbox and runs the script in it. Without a path it holds "this" and no more.</summary>
    public void UpdateScript(string? path)
    {
        _sandbox = LuaManager.Instance?.CreateSandbox?.Invoke();
        if (_sandbox is null)
            return;
        _sandbox.Set("this", this);
        LuaManager.Instance?.DoAsset(path, _sandbox);
    }

    /// <summary>Gives the sandbox back. Whoever uses the component calls it when done.</summary>
    public void Unload()
    {
        if (_sandbox is { IsAlive: true })
            LuaManager.Instance?.DestroySandbox?.Invoke(_sandbox);
        _sandbox = null;
    }

    protected override void OnCreated() => InitSandbox();
}
