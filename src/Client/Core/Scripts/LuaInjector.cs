using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Scripting;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Gives its object a sandbox: a Lua table with the globals of the object's script. The script finds this component in it as "this".
/// </summary>
public sealed class LuaInjector : DelegatedBehaviour
{
    /// <summary>An object or component of the template that the script finds by name.</summary>
    [OwnedData]
    public sealed class InjectionEntry
    {
        public string gasketName = "";
        public string componentName = "";
        public EngineObject? target;
    }

    /// <summary>Path of the script below the script folder, without extension. Set by the template.</summary>
    public string? m_luaScriptPath;

    public InjectionEntry[] m_injections = [];

    private LuaTable? _sandbox;

    /// <summary>True when the script has failed: what it defines after the error is missing.</summary>
    public bool IsBroken { get; private set; }

    /// <summary>Setting null or an empty array keeps the current entries.</summary>
    [Momentary]
    public InjectionEntry[]? Injections
    {
        get => m_injections;
        set => m_injections = value is { Length: > 0 } ? value : m_injections;
    }

    /// <summary>Created on first use, and again after its Lua state was closed.</summary>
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

    /// <summary>Creates a new sandbox and runs the script in it. Without a path, the sandbox only holds "this".</summary>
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

    /// <summary>Releases the sandbox. Whoever uses the component calls this when done.</summary>
    public void Unload()
    {
        if (_sandbox is { IsAlive: true })
            LuaManager.Instance?.DestroySandbox?.Invoke(_sandbox);
        _sandbox = null;
    }

    protected override void OnCreated() => InitSandbox();
}
