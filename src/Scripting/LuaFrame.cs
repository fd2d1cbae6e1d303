namespace Zvk.Scripting;

/// <summary>
/// One visit of C# to the state's stack: gives back every slot at its end. A state that is closed meanwhile goes after the last visit.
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
