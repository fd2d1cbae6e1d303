using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Zvk.Scripting;

// Stops endless loops in scripts, which would block the game for good. A timer looks for them once a second, so they cost running scripts
// nothing.
public sealed unsafe partial class LuaState
{
    private readonly int _stop; // the registry key of a function in Boot.lua
    private readonly Lock _watchLock = new();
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

    private bool IsStopped => _busySeconds > Patience / 2;

    private bool IsStoppedForGood => _busySeconds > Patience / 2 + 1;

    /// <summary>
    /// Called by the timer on another thread: sets a hook when a call takes long. Lua calls it only while it runs code, not while a script
    /// waits for the host, as for a slow disk.
    /// </summary>
    internal void CheckCall()
    {
        lock (_watchLock)
        {
            if (_visits == 0 || IsClosed)
                return;
            if (_watchedCall != _endedCalls)
                (_watchedCall, _seconds, _busySeconds) = (_endedCalls, 0, 0);
            else if (++_seconds >= Patience / 2)
                Lua.Interrupt(_running, (nint)(delegate* unmanaged[Cdecl]<nint, nint, void>)&CountBusySecond);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void CountBusySecond(nint lua, nint info)
    {
        var state = Of(lua);
        Lua.RemoveHook(lua);
        if (state._watchedCall != state._endedCalls)
            return;
        state._busySeconds++;
        if (state.IsStopped)
            state.Stop(lua);
    }

    /// <summary>Makes the script on a coroutine fail: once at first, and for good if the call still goes on a second later.</summary>
    private void Stop(nint lua)
    {
        Lua.RawGet(lua, Lua.Registry, _stop);
        Lua.PushBoolean(lua, IsStoppedForGood ? 1 : 0);
        if (Lua.Call(lua, 1, 0, 0) != 0)
            Lua.Pop(lua, 1);
    }

    /// <summary>Called by Boot.lua with the coroutine that runs from now on.</summary>
    private static int ChangeRunning(LuaState state, nint lua)
    {
        // The timer may be interrupting the coroutine before, which can be freed from now on.
        lock (state._watchLock)
            state._running = Lua.ToThread(lua, 1);
        // The coroutine that was stopped may be one of many that a loop starts.
        if (state.IsStoppedForGood)
            state.Stop(lua);
        return 0;
    }

    private void EndWatchedCall()
    {
        // A stack overflow can come just before or after a coroutine runs, and leave that one here.
        (_endedCalls, _running) = (_endedCalls + 1, _main);
        if (_busySeconds == 0)
            return;
        _busySeconds = 0;
        Lua.RemoveHook(_main);
    }

    private void EndWatch()
    {
        lock (_watchLock)
            _watch?.Dispose();
    }
}
