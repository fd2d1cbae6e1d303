using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Zvk.Scripting;

// Stops endless loops in scripts, which would block the game for good. A timer looks for them once a second, so they cost running scripts
// nothing.
public sealed unsafe partial class LuaState
{
    private readonly int _stop; // the registry key of a function in Boot.lua
    private readonly Lock _runningLock = new();
    private Timer? _watch;
    private nint _running;
    private int _endedCalls;
    private int _watchedCall;
    private int _seconds;
    private int _busySeconds;

    /// <summary>
    /// Seconds after which a call into the scripts fails, if Lua code was running in the second half of them. 0 for no limit.
    /// </summary>
    public int Patience
    {
        get;
        init
        {
            field = value;
            if (value > 0)
                _watch = new Timer(static state => ((LuaState)state!).CheckCall(), this, 1000, 1000);
        }
    }

    /// <summary>
    /// Called by the timer on another thread: sets a hook when a call takes long. Lua calls it only while it runs code, not while a script
    /// waits for the host, as for a slow disk.
    /// </summary>
    private void CheckCall()
    {
        lock (_watch!)
        {
            if (_visits == 0 || IsClosed)
                return;
            if (_watchedCall != _endedCalls)
            {
                (_watchedCall, _seconds, _busySeconds) = (_endedCalls, 0, 0);
                return;
            }
            if (++_seconds < Patience / 2)
                return;
            // A coroutine isn't freed before another one has taken its place here.
            lock (_runningLock)
                Lua.Interrupt(_running, (nint)(delegate* unmanaged[Cdecl]<nint, nint, void>)&CountBusySecond);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void CountBusySecond(nint lua, nint info)
    {
        var state = Of(lua);
        Lua.RemoveHook(lua);
        if (state._watchedCall != state._endedCalls || ++state._busySeconds <= state.Patience / 2)
            return;
        Lua.RawGet(lua, Lua.Registry, state._stop);
        if (Lua.Call(lua, 0, 0, 0) != 0)
            Lua.Pop(lua, 1);
    }

    /// <summary>Called by Boot.lua with the coroutine that runs from now on. Returns the one before.</summary>
    private static int ChangeRunning(LuaState state, nint lua)
    {
        var before = state._running;
        var now = Lua.ToThread(lua, 1) is not 0 and var thread ? thread : (nint)Lua.ToInteger(lua, 1);
        lock (state._runningLock)
            state._running = now;
        Lua.PushInteger(lua, before);
        return 1;
    }

    private void EndWatch()
    {
        if (_watch is null)
            return;
        lock (_watch)
            _watch.Dispose();
    }
}
