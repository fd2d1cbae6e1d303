namespace Zvk.Scripting;

/// <summary>
/// A reference to a script table. Reads and writes behave as in a script, metatables included. A missing key gives the fallback.
/// </summary>
public sealed class LuaTable : LuaReference
{
    internal LuaTable(LuaState state, int key, nint identity) : base(state, key, identity)
    {
    }

    public object? this[object key]
    {
        get => Get<object>(key);
        set => Set(key, value);
    }

    /// <summary>The number of items at the indices 1, 2, 3 …</summary>
    public int Length
    {
        get
        {
            using LuaFrame frame = new(State);
            if (!frame.IsOpen)
                return 0;
            PushTo(frame.Stack);
            return (int)Lua.RawLength(frame.Stack, -1);
        }
    }

    /// <summary>The value under a key. A value of another type counts as missing.</summary>
    public T? Get<T>(string key, T? fallback = default) => Read(key, fallback);

    /// <inheritdoc cref="Get{T}(string, T)"/>
    public T? Get<T>(long key, T? fallback = default) => Read(key, fallback);

    /// <inheritdoc cref="Get{T}(string, T)"/>
    public T? Get<T>(object key, T? fallback = default) => Read(key, fallback);

    /// <summary>The value at the end of a dotted path, "runtimeSettings.resolution". A missing step gives the fallback.</summary>
    public T? Find<T>(string path, T? fallback = default)
    {
        using LuaFrame frame = new(State);
        if (!frame.IsOpen)
            return fallback;
        PushTo(frame.Stack);
        foreach (var step in path.AsSpan().Split('.'))
        {
            if (Lua.Type(frame.Stack, -1) != Lua.Table)
                return fallback;
            LuaState.PushText(frame.Stack, path.AsSpan(step));
            State.GetField(frame.Stack);
        }
        return State.TryTo(frame.Stack, -1, out T? value) ? value : fallback;
    }

    public void Set<T>(string key, T value) => Write(key, value);

    public void Set<T>(long key, T value) => Write(key, value);

    public void Set<T>(object key, T value) => Write(key, value);

    /// <summary>All keys and values as they are at the moment of the call, in no order.</summary>
    public List<KeyValuePair<object, object?>> ToList()
    {
        List<KeyValuePair<object, object?>> pairs = [];
        using LuaFrame frame = new(State);
        if (!frame.IsOpen)
            return pairs;
        PushTo(frame.Stack);
        Lua.PushNil(frame.Stack);
        while (Lua.Next(frame.Stack, -2) != 0)
        {
            pairs.Add(new(State.To<object>(frame.Stack, -2)!, State.To<object>(frame.Stack, -1)));
            Lua.Pop(frame.Stack, 1);
        }
        return pairs;
    }

    private T? Read<TKey, T>(TKey key, T? fallback)
    {
        using LuaFrame frame = new(State);
        if (!frame.IsOpen)
            return fallback;
        PushTo(frame.Stack);
        State.Push(frame.Stack, key);
        State.GetField(frame.Stack);
        return State.TryTo(frame.Stack, -1, out T? value) ? value : fallback;
    }

    private void Write<TKey, T>(TKey key, T value)
    {
        using LuaFrame frame = new(State);
        if (!frame.IsOpen)
            return;
        PushTo(frame.Stack);
        State.Push(frame.Stack, key);
        State.Push(frame.Stack, value);
        State.SetField(frame.Stack);
    }
}
