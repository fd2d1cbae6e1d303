using System.Collections;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Zvk.Scripting.Classes;

namespace Zvk.Scripting;

/// <summary>
/// A C# function that scripts can call: it reads its arguments from the Lua stack, pushes its results and returns their number. It may
/// throw, but must not call functions of Lua that raise errors.
/// </summary>
internal delegate int Callback(LuaState state, nint lua);

// Calls from scripts. No exception leaves these functions.
public sealed unsafe partial class LuaState
{
    private static readonly Lock _numberLock = new();
    private static Callback[] _callbacks = new Callback[1024];
    private static int _callbackCount;

    private static readonly int _findClass = Number(FindClass);
    private static readonly int _findScript = Number(FindScript);
    private static readonly int _changeRunning = Number(ChangeRunning);
    private static readonly int _next = Number(Next);

    private static readonly (string Event, int Function)[] _events =
    [
        ("__call", Number(Construct)),
        ("__len", Number(Length)),
        ("__pairs", Number(Pairs)),
        ("__tostring", Number(Describe)),
        ("__eq", Number(new Operator("op_Equality").Run)),
        ("__lt", Number(new Operator("op_LessThan").Run)),
        ("__le", Number(new Operator("op_LessThanOrEqual").Run)),
        ("__add", Number(new Operator("op_Addition").Run)),
        ("__sub", Number(new Operator("op_Subtraction").Run)),
        ("__mul", Number(new Operator("op_Multiply").Run)),
        ("__div", Number(new Operator("op_Division").Run)),
        ("__unm", Number(new Operator("op_UnaryNegation").Run)),
    ];

    private static nint InvokePointer => (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Invoke;

    /// <summary>Registers a callback for all states. They call it by the number that this returns.</summary>
    internal static int Number(Callback callback)
    {
        lock (_numberLock)
        {
            if (_callbackCount == _callbacks.Length)
                Array.Resize(ref _callbacks, _callbackCount * 2);
            _callbacks[_callbackCount] = callback;
            return _callbackCount++;
        }
    }

    private static void PushFunction(nint lua, int number)
    {
        Lua.PushInteger(lua, number);
        Lua.PushCClosure(lua, InvokePointer, 1);
    }

    private static int NewMetatable(nint lua, bool collected)
    {
        Lua.NewTable(lua, 0, _events.Length + 3);
        // These two come first, since Lua then finds them faster: that saves 5 ns at each use of a member.
        SetPointer("__index", (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Index);
        SetPointer("__newindex", (nint)(delegate* unmanaged[Cdecl]<nint, int>)&NewIndex);
        if (collected)
            SetPointer("__gc", (nint)(delegate* unmanaged[Cdecl]<nint, int>)&Collected);
        foreach ((var name, var function) in _events)
        {
            PushText(lua, name);
            PushFunction(lua, function);
            Lua.RawSet(lua, -3);
        }
        return Lua.Ref(lua, Lua.Registry);

        void SetPointer(string name, nint function)
        {
            PushText(lua, name);
            Lua.PushCClosure(lua, function, 0);
            Lua.RawSet(lua, -3);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Invoke(nint lua)
    {
        var number = (ulong)Lua.ToInteger(lua, Lua.Upvalue(1));
        return Of(lua).Guard(lua, number < (ulong)_callbacks.Length ? _callbacks[number] : _nothing);
    }

    /// <summary>Reads a member: (host value, name) → value.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Index(nint lua)
    {
        var state = Of(lua);
        var block = (HostBlock*)Lua.ToUserData(lua, 1);
        if (block is null)
            return state.Guard(lua, _readNewMember);
        ref var entry = ref state._members.Find(Lua.ToPointer(lua, 2), block->ClassId);
        if (entry.Function == 0)
            return state.Guard(lua, entry.Read ?? _readNewMember);
        Lua.RawGet(lua, Lua.Registry, entry.Function);
        return 1;
    }

    /// <summary>Writes a member: (host value, name, value).</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int NewIndex(nint lua)
    {
        var state = Of(lua);
        var block = (HostBlock*)Lua.ToUserData(lua, 1);
        return state.Guard(lua, (block is null ? null : state._members.Find(Lua.ToPointer(lua, 2), block->ClassId).Write) ?? _writeNewMember, writes: true);
    }

    /// <summary>
    /// Runs a callback on the calling coroutine. The calls to Lua stand outside the try block, where they cost half as much.
    /// </summary>
    private int Guard(nint lua, Callback callback, bool writes = false)
    {
        var outer = _current;
        _current = lua;
        int results;
        try
        {
            results = callback(this, lua);
        }
        catch (Exception exception)
        {
            results = Fail(lua, exception, writes);
        }
        _current = outer;
        return results;
    }

    /// <summary>
    /// Begins a call of a script function: pushes the error handler and the function, and returns the stack. Returns 0 if the state is
    /// closed or belongs to another thread.
    /// </summary>
    internal nint BeginCall(LuaFunction function)
    {
        if (!IsOnThread)
            return 0;
        _visits++;
        var lua = _current;
        Lua.RawGet(lua, Lua.Registry, _handler);
        Lua.RawGet(lua, Lua.Registry, function.Key);
        return lua;
    }

    /// <summary>
    /// Deals with a call for which <see cref="BeginCall"/> returned 0: posts it to the state's thread, or throws if the caller wants a
    /// result. In a closed state it does nothing.
    /// </summary>
    /// <param name="function">The function to call.</param>
    /// <param name="arguments">Null when the caller wants a result.</param>
    internal void CallLater(LuaFunction function, object?[]? arguments)
    {
        if (!IsClosed && (arguments is null || !TryPost(function, arguments)))
            AssertThread();
    }

    /// <summary>Posts the call to the state's thread. False if this is that thread, or nothing can be posted.</summary>
    internal bool TryPost(LuaFunction function, object?[] arguments)
    {
        if (IsClosed || IsOnThread || Post is not { } post)
            return false;
        post(() => function.Call(arguments));
        return true;
    }

    /// <summary>
    /// Calls the function with the arguments that were pushed since <see cref="BeginCall"/>. An exception also ends the call.
    /// </summary>
    internal void Call(nint lua, int arguments, int results)
    {
        if (Lua.Call(lua, arguments, results, -arguments - 2) != 0)
            throw EndFailedCall(lua, 1, TakeError(lua));
    }

    /// <summary>Reads one of the results. An exception also ends the call.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal T? ToResult<T>(nint lua, int results, int index) =>
        TryTo(lua, index, out T? value) ? value : throw EndFailedCall(lua, results, Mismatch(lua, index, typeof(T)));

    internal void EndCall(nint lua, int results) => Leave(lua, -results - 2);

    private LuaException EndFailedCall(nint lua, int results, LuaException exception)
    {
        EndCall(lua, results);
        return exception;
    }

    /// <summary>Called by Lua when it collects the value of a host object.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Collected(nint lua)
    {
        var block = BlockAt(lua, 1);
        if (block is not null && block->Kind == HostBlock.Object)
        {
            Of(lua)._objects.Remove(*(int*)(block + 1));
            *(int*)(block + 1) = 0;
        }
        return 0;
    }

    /// <summary>
    /// Turns an exception into a Lua error that is raised only after the callback has returned, so that Lua's longjmp never crosses a
    /// managed frame: a table is left on the stack that Lua closes after the return, and closing it raises the message.
    /// </summary>
    private int Fail(nint lua, Exception exception, bool writes)
    {
        var member = writes && Lua.Type(lua, 2) == Lua.String ? $"{To<string>(lua, 2)}: " : "";
        Lua.SetTop(lua, 0);
        Lua.PushPosition(lua, 1);
        var text = exception switch
        {
            LuaException { IsPlaced: true } => exception.Message,
            // A value that is written to a member is no argument, so its place means nothing to authors.
            LuaException => To<string>(lua, 1) + member + (writes ? exception.Message.Replace(" at place 3", "", StringComparison.Ordinal) : exception.Message),
            NullReferenceException => $"{To<string>(lua, 1)}nil was given where an object or a class is wanted. {exception}",
            _ => To<string>(lua, 1) + exception,
        };
        Lua.NewTable(lua, 1, 0);
        PushText(lua, text);
        Lua.RawSet(lua, -2, 1);
        Lua.RawGet(lua, Lua.Registry, _errorMeta);
        Lua.SetMetatable(lua, -2);
        Lua.MarkToClose(lua, -1);
        return 0;
    }

    private static int Construct(LuaState state, nint lua)
    {
        var block = BlockAt(lua, 1);
        return block->Kind == HostBlock.Class ? HostClass.ById(block->ClassId).Construct(state, lua) : throw new LuaException("an object can't be called");
    }

    private static int Length(LuaState state, nint lua)
    {
        var type = HostClass.Of(state.Target(lua, 1).GetType());
        var count = type.Find("Count", false) ?? type.Find("Length", false) ?? throw new LuaException($"{type.Type.Name} has no count");
        return count.Get(state, lua);
    }

    /// <summary>
    /// For pairs(collection): the keys and values of a map, or the items of another collection with their indices from 0 on.
    /// </summary>
    private static int Pairs(LuaState state, nint lua)
    {
        if (state.Target(lua, 1) is not IEnumerable items)
            throw new LuaException("only collections have pairs");
        PushFunction(lua, _next);
        state.PushObject(lua, items.GetEnumerator());
        return 2;
    }

    private static int Next(LuaState state, nint lua)
    {
        var items = (IEnumerator)state.Target(lua, 1);
        if (!items.MoveNext())
            return 0;
        if (items is IDictionaryEnumerator map)
        {
            state.PushObject(lua, map.Key);
            state.PushObject(lua, map.Value);
        }
        else
        {
            Lua.PushInteger(lua, Lua.Type(lua, 2) == Lua.Nil ? 0 : Lua.ToInteger(lua, 2) + 1);
            state.PushObject(lua, items.Current);
        }
        return 2;
    }

    private static int Describe(LuaState state, nint lua)
    {
        var block = BlockAt(lua, 1);
        PushText(lua, state.To<object>(lua, 1)?.ToString() ?? $"destroyed {HostClass.ById(block->ClassId).Type.Name}");
        return 1;
    }

    private static int FindClass(LuaState state, nint lua)
    {
        state.PushObject(lua, ScriptClasses.Find(state.To<string>(lua, 1)!));
        return 1;
    }

    private static int FindScript(LuaState state, nint lua)
    {
        var name = state.To<string>(lua, 1)!;
        var code = state.Loader?.Invoke(name);
        if (code is null)
            PushText(lua, $"no script '{name}'");
        else if (Lua.Load(lua, code, ChunkName(name)) != 0)
            throw state.TakeError(lua);
        return 1;
    }
}
