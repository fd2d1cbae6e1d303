using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Scripting;

namespace Zvk.Client.Core.Scripts;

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

    public InjectionEntry[] m_injections = [];

    private LuaTable? _sandbox;

    /// <summary>The script broke off: what it defines further down is missing.</summary>
    public bool IsBroken { get; private set; }

    /// <summary>Writing none keeps those there are.</summary>
    [Momentary]
    public InjectionEntry[]? Injections
    {
        get => m_injections;
        set => m_injections = value is { Length: > 0 } ? value : m_injections;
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
        IsBroken = true;
        LuaManager.Instance?.DoAsset(path, _sandbox);
        IsBroken = false;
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
