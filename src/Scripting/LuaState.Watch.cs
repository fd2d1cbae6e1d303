using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Zvk.Scripting;

// A loop without an end would stop the game for good. Whoever looks for one does so once a second, so scripts pay nothing for it.
public sealed unsafe partial class LuaState
{
    private readonly int _stop;
    private Timer? _watch;
    private nint _running;
    private int _calls;
    private int _longCall;
    private int _seconds;
    private int _signs;

    /// <summary>Seconds after which a call into the scripts fails, if it was at work in the later half of them. 0 lets it take its time.</summary>
    public int Patience
    {
        get;
        init
        {
            field = value;
            if (value > 0)
                _watch = new Timer(static state => ((LuaState)state!).Look(), this, 1000, 1000);
        }
    }

    /// <summary>
    /// On another thread: has a late script give a sign of work. One that waits for the host, for a slow disk, can't.
    /// </summary>
    private void Look()
    {
        lock (_watch!)
        {
            if (_visits == 0 || IsClosed)
                return;
            if (_longCall != _calls)
            {
                (_longCall, _seconds, _signs) = (_calls, 0, 0);
                return;
            }
            if (++_seconds < Patience / 2)
                return;
            Lua.Interrupt(_running, (nint)(delegate* unmanaged[Cdecl]<nint, nint, void>)&GiveSign);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void GiveSign(nint lua, nint info)
    {
        var state = Of(lua);
        Lua.GoOn(lua);
        if (state._longCall != state._calls || ++state._signs <= state.Patience / 2)
            return;
        Lua.RawGet(lua, Lua.Registry, state._stop);
        if (Lua.Call(lua, 0, 0, 0) != 0)
            Lua.Pop(lua, 1);
    }

    /// <summary>Scripts tell which coroutine runs from now on, and are told which one did.</summary>
    private static int ChangeRunning(LuaState state, nint lua)
    {
        var before = state._running;
        state._running = Lua.ToThread(lua, 1) is not 0 and var thread ? thread : (nint)Lua.ToInteger(lua, 1);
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
