using Zvk.Scripting.Classes;

namespace Zvk.Scripting;

/// <summary>The type of callback for C# members that take any delegate. The script function gets all arguments.</summary>
public delegate void FreeCallback(params object?[] arguments);

/// <summary>
/// A reference to a script function. Calls through a typed delegate make no garbage. The same function and type always give the same
/// delegate.
/// </summary>
public sealed class LuaFunction : LuaReference
{
    private readonly List<Delegate> _callbacks = [];

    internal LuaFunction(LuaState state, int key, nint identity) : base(state, key, identity)
    {
    }

    /// <summary>Calls the function and returns all its results; none if the state is closed.</summary>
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
    /// The function as a delegate of any type. In a closed state it does nothing and returns the default. Called on another thread, it runs
    /// later on the state's own thread, or throws if its type has a result.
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
        var created = ScriptCallback.Make(type, this);
        _callbacks.Add(created);
        return created;
    }

    internal void CallFreely(params object?[] arguments)
    {
        if (!State.TryPost(this, arguments))
            Call(arguments);
    }
}
