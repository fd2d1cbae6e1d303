namespace Zvk.Scripting;

/// <summary>
/// A reference to a Lua value. The same value gives the same object for as long as anyone keeps it. Once the state is closed, it does
/// nothing and returns nothing.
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

    /// <summary>Runs on the finaliser's thread. The state releases the value at its next <see cref="LuaState.Tick"/>.</summary>
    ~LuaReference() => State.Release(Key, _identity);

    /// <summary>False once the state is closed.</summary>
    public bool IsAlive => !State.IsClosed;

    internal void PushTo(nint lua) => Lua.RawGet(lua, Lua.Registry, Key);
}
