namespace Zvk.Scripting;

/// <summary>
/// Lets C# work on the state's stack, and removes all that it has pushed at the end. If the state is closed meanwhile, the last frame to
/// end frees it.
/// </summary>
internal readonly ref struct LuaFrame
{
    /// <summary>The stack of the running coroutine, or 0 when the state is closed.</summary>
    public readonly nint Stack;

    private readonly LuaState _state;
    private readonly int _top;

    public LuaFrame(LuaState state)
    {
        _state = state;
        Stack = state.Enter();
        if (Stack != 0)
            _top = Lua.GetTop(Stack);
    }

    public bool IsOpen => Stack != 0;

    public void Dispose()
    {
        if (Stack != 0)
            _state.Leave(Stack, _top);
    }
}
