namespace Zvk.Scripting;

/// <summary>
/// A script value that C# holds by identity: the same value gives the same object for as long as anyone keeps it.
/// Once its state is closed it does nothing and gives nothing.
/// </summary>
public class LuaReference
{
    internal readonly LuaState State;
    internal readonly int Key;

    private readonly nint _identity;

    internal LuaReference(LuaState state, int key, nint identity)
    {
        State = state;
        Key = key;
        _identity = identity;
    }

    /// <summary>Runs on the collector's thread: the state itself lets go at its next tick.</summary>
    ~LuaReference() => State.Release(Key, _identity);

    /// <summary>False once the state is closed.</summary>
    public bool IsAlive => !State.IsClosed;

    internal void PushTo(nint lua) => Lua.RawGet(lua, Lua.Registry, Key);
}
