using Zvk.Scripting.Classes;

namespace Zvk.Scripting;

/// <summary>What a script function becomes where C# takes callbacks of any type: it gets all the arguments there are.</summary>
public delegate void FreeCallback(params object?[] arguments);

/// <summary>
/// A script function, by identity. As a typed callback it costs no garbage; the same function and type give the same callback object.
/// </summary>
public sealed class LuaFunction : LuaReference
{
    private readonly List<Delegate> _callbacks = [];

    internal LuaFunction(LuaState state, int key, nint identity) : base(state, key, identity)
    {
    }

    /// <summary>Calls with any arguments and gives all results. In a closed state: none.</summary>
    /// <exception cref="LuaException">The function failed.</exception>
    public object?[] Call(params ReadOnlySpan<object?> arguments)
    {
        using LuaFrame frame = new(State);
        if (!frame.IsOpen)
            return [];
        var lua = frame.Stack;
        LuaState.NeedStack(lua, arguments.Length + 8);
        var top = State.PushHandler(lua);
        PushTo(lua);
        foreach (var argument in arguments)
            State.Push(lua, argument);
        State.Run(lua, top, arguments.Length, Lua.MultipleResults);
        return State.Results(lua, top);
    }

    /// <summary>
    /// The function as a callback of any type. In a closed state it does nothing and gives the result type's default. Called on
    /// another thread it runs later on the state's own, and fails there when its type has a result.
    /// </summary>
    public T To<T>() where T : Delegate => (T)To(typeof(T));

    /// <inheritdoc cref="To{T}"/>
    public Delegate To(Type type)
    {
        if (type.IsAbstract)
            type = typeof(FreeCallback);
        foreach (var callback in _callbacks)
        {
            if (callback.GetType() == type)
                return callback;
        }
        var made = ScriptCallback.Make(type, this);
        _callbacks.Add(made);
        return made;
    }

    internal void CallFreely(params object?[] arguments)
    {
        if (!State.TryPost(this, arguments))
            Call(arguments);
    }
}
