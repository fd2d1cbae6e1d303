using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using Google.Protobuf.Reflection;
using Zvk.Scripting.Modules;

namespace Zvk.Scripting;

/// <summary>
/// A Lua 5.4 state. Its scripts find the classes of the host in the global <c>CS</c>. It belongs to the thread that created it: on any
/// other its members throw, and script functions that are called there go through <see cref="Post"/>.
/// <para>
/// Errors are passed on as values: a failing script gives its C# caller a <see cref="LuaException"/>, a failing C# member gives
/// the script an ordinary Lua error. The state can be closed at any moment, even by a script: tables and functions that C# still
/// holds then do nothing.
/// </para>
/// </summary>
public sealed unsafe partial class LuaState : IDisposable
{
    /// <summary>How many host objects <see cref="Tick"/> checks.</summary>
    private const int CheckedEachTick = 64;

    /// <summary>
    /// Says whether a host object has been destroyed. The state lets go of such objects, and scripts see them as <c>IsNull</c>.
    /// </summary>
    public Func<object, bool>? IsDestroyed;

    /// <summary>
    /// Runs an action on the state's thread. Calls of script functions on other threads go this way, unless the caller wants a result.
    /// Without it they throw.
    /// </summary>
    public Action<Action>? Post;

    /// <summary>Finds the type of a message by the name that a script uses; null if there is none.</summary>
    public Func<string, MessageDescriptor?>? FindMessage;

    /// <summary>Finds the text of a script by the name given to <c>require</c>; null if there is none.</summary>
    public Func<string, byte[]?>? Loader;

    internal readonly ProtocolBuffers Messages;
    internal readonly int EmptyList;

    /// <summary>The registry key of the function that makes the metatable for a type of messages.</summary>
    internal readonly int MessageMeta;

    private static int _threads;

    /// <summary>
    /// A number for the current thread. It is faster to read than the thread's own id, and every call into the scripts reads it.
    /// </summary>
    [ThreadStatic]
    private static int _threadNumber;

    // -1 once the state is closed.
    private int _thread = _threadNumber > 0 ? _threadNumber : _threadNumber = Interlocked.Increment(ref _threads);
    private readonly nint _main;
    private readonly GCHandle _self;

    // Keys in Lua's registry: functions of Boot.lua and metatables.
    private readonly int _handler;
    private readonly int _get;
    private readonly int _set;
    private readonly int _errorMeta;
    private readonly int _arrayMeta;

    private readonly ConcurrentQueue<(int Key, nint Identity)> _released = new();
    private readonly Dictionary<nint, (int Key, WeakReference<LuaReference> Value)> _references = [];
    private nint _current;
    private int _visits;

    public LuaState()
    {
        _main = _current = _running = Lua.NewState();
        _self = GCHandle.Alloc(this);
        *((nint*)_main - 1) = GCHandle.ToIntPtr(_self);
        Lua.OpenLibraries(_main);
        _objects = new HostObjects(_main);

        using var boot = typeof(LuaState).Assembly.GetManifestResourceStream("Boot.lua")!;
        var code = new byte[boot.Length];
        boot.ReadExactly(code);
        using LuaFrame frame = new(this);
        Lua.NewTable(_main, 0, 0);
        _arrayMeta = Lua.Ref(_main, Lua.Registry);
        _objectMeta = NewMetatable(_main, collected: true);
        _valueMeta = NewMetatable(_main, collected: false);
        Check(_main, Lua.Load(_main, code, "=host\0"u8));
        PushFunction(_main, _findClass);
        PushFunction(_main, _findScript);
        PushFunction(_main, _changeRunning);
        Check(_main, Lua.Call(_main, 3, 7, 0));
        _stop = Lua.Ref(_main, Lua.Registry);
        EmptyList = Lua.Ref(_main, Lua.Registry);
        _errorMeta = Lua.Ref(_main, Lua.Registry);
        _set = Lua.Ref(_main, Lua.Registry);
        _get = Lua.Ref(_main, Lua.Registry);
        _handler = Lua.Ref(_main, Lua.Registry);
        MessageMeta = Lua.Ref(_main, Lua.Registry);

        Messages = new ProtocolBuffers(this);
        AddModule("quibbet", Quibbet.Functions);
        AddModule("pb", ProtocolBuffers.Functions);
    }

    public bool IsClosed { get; private set; }

    /// <summary>Whether the state is open and this is the thread that it belongs to.</summary>
    private bool IsOnThread => _threadNumber == _thread;

    public LuaTable Globals
    {
        get
        {
            ObjectDisposedException.ThrowIf(IsClosed, this);
            using LuaFrame frame = new(this);
            Lua.RawGet(frame.Stack, Lua.Registry, Lua.GlobalsKey);
            return To<LuaTable>(frame.Stack, -1)!;
        }
    }

    /// <summary>The bytes that Lua has allocated.</summary>
    public long MemoryInUse
    {
        get
        {
            using LuaFrame frame = new(this);
            return frame.IsOpen ? Lua.MemoryInUse(frame.Stack) : 0;
        }
    }

    /// <summary>How many host objects the scripts hold, and how many Lua values C# holds.</summary>
    public (int Objects, int References) Held => (_objects.Count, _references.Count);

    public LuaTable NewTable()
    {
        ObjectDisposedException.ThrowIf(IsClosed, this);
        using LuaFrame frame = new(this);
        Lua.NewTable(frame.Stack, 0, 0);
        return To<LuaTable>(frame.Stack, -1)!;
    }

    /// <summary>Runs a script and returns all its results. Error messages contain its name.</summary>
    /// <exception cref="LuaException">It doesn't compile, or it failed.</exception>
    public object?[] Run(string code, string name = "chunk") => Run(Encoding.UTF8.GetBytes(code), name);

    /// <inheritdoc cref="Run(string, string)"/>
    public object?[] Run(ReadOnlySpan<byte> code, string name = "chunk")
    {
        using LuaFrame frame = new(this);
        if (!frame.IsOpen)
            return [];
        var top = PushHandler(frame.Stack);
        Check(frame.Stack, Lua.Load(frame.Stack, code, ChunkName(name)));
        Run(frame.Stack, top, 0, Lua.MultipleResults);
        return Results(frame.Stack, top);
    }

    /// <summary>
    /// To be called once a frame: releases Lua values that C# no longer holds, and looks for destroyed objects among some of the host
    /// objects.
    /// </summary>
    public void Tick()
    {
        using LuaFrame frame = new(this);
        if (!frame.IsOpen)
            return;
        while (_released.TryDequeue(out var released))
        {
            if (_references.TryGetValue(released.Identity, out var held) && held.Key == released.Key)
                _references.Remove(released.Identity);
            Lua.Unref(frame.Stack, Lua.Registry, released.Key);
        }
        if (_objects.IsCollectionDue)
            _objects.Collect(frame.Stack);
        if (IsDestroyed is not null)
            _objects.DropDestroyed(IsDestroyed, CheckedEachTick);
    }

    /// <summary>Runs a full collection of garbage in Lua.</summary>
    public void CollectGarbage()
    {
        using LuaFrame frame = new(this);
        if (frame.IsOpen)
            Lua.CollectAll(frame.Stack);
    }

    public void Dispose()
    {
        if (IsClosed)
            return;
        AssertThread();
        IsClosed = true;
        _thread = -1;
        if (_visits == 0)
            Close();
    }

    /// <summary>
    /// The state that a coroutine belongs to. Its handle lies in the space that Lua leaves for the host before each coroutine.
    /// </summary>
    internal static LuaState Of(nint lua) => Unsafe.As<LuaState>(GCHandle.FromIntPtr(*((nint*)lua - 1)).Target!);

    internal nint Enter()
    {
        if (IsClosed)
            return 0;
        AssertThread();
        _visits++;
        return _current;
    }

    internal void Leave(nint lua, int top)
    {
        Lua.SetTop(lua, top);
        if (--_visits > 0)
            return;
        EndWatchedCall();
        if (IsClosed)
            Close();
    }

    /// <summary>
    /// Pushes the message handler, which adds Lua's stack to errors. Returns the top of the stack before that, for
    /// <see cref="Run(nint, int, int, int)"/>.
    /// </summary>
    internal int PushHandler(nint lua)
    {
        var top = Lua.GetTop(lua);
        Lua.RawGet(lua, Lua.Registry, _handler);
        return top;
    }

    internal void Run(nint lua, int top, int arguments, int results) => Check(lua, Lua.Call(lua, arguments, results, top + 1));

    /// <summary>The results of a call: all that lies above its message handler.</summary>
    internal object?[] Results(nint lua, int top)
    {
        var results = new object?[Lua.GetTop(lua) - top - 1];
        NeedStack(lua, 8);
        for (var i = 0; i < results.Length; i++)
            results[i] = To<object>(lua, top + 2 + i);
        return results;
    }

    /// <summary>Pops a key and pushes the value that the table below it has for it.</summary>
    internal void GetField(nint lua)
    {
        Lua.PushValue(lua, -1);
        if (Lua.RawGet(lua, -3) != Lua.Nil || Lua.GetMetatable(lua, -3) == 0)
        {
            Lua.Rotate(lua, -2, 1);
            Lua.Pop(lua, 1);
            return;
        }
        Lua.Pop(lua, 2);
        var top = PushHandler(lua);
        Lua.RawGet(lua, Lua.Registry, _get);
        Lua.PushValue(lua, top - 1);
        Lua.PushValue(lua, top);
        Run(lua, top, 2, 1);
    }

    /// <summary>Pops a key and a value and stores them in the table below.</summary>
    internal void SetField(nint lua)
    {
        if (Lua.Type(lua, -2) == Lua.Nil)
            throw new ArgumentNullException("key");
        var top = PushHandler(lua);
        Lua.RawGet(lua, Lua.Registry, _set);
        for (var i = top - 2; i <= top; i++)
            Lua.PushValue(lua, i);
        Run(lua, top, 3, 0);
    }

    /// <summary>Marks the table on top as an array, so that it is still known as one when it is empty.</summary>
    internal void MarkArray(nint lua)
    {
        Lua.RawGet(lua, Lua.Registry, _arrayMeta);
        Lua.SetMetatable(lua, -2);
    }

    internal bool IsArray(nint lua, int table)
    {
        if (Lua.GetMetatable(lua, table) == 0)
            return false;
        Lua.RawGet(lua, Lua.Registry, _arrayMeta);
        var same = Lua.ToPointer(lua, -1) == Lua.ToPointer(lua, -2);
        Lua.Pop(lua, 2);
        return same;
    }

    /// <summary>The reference for a Lua value: the same as before, while anyone holds it.</summary>
    internal LuaReference Hold(nint lua, int index)
    {
        var identity = Lua.ToPointer(lua, index);
        if (_references.TryGetValue(identity, out var held) && held.Value.TryGetTarget(out var known))
            return known;
        Lua.PushValue(lua, index);
        var key = Lua.Ref(lua, Lua.Registry);
        var reference = Lua.Type(lua, index) switch
        {
            Lua.Table => new LuaTable(this, key, identity),
            Lua.Function => new LuaFunction(this, key, identity),
            _ => new LuaReference(this, key, identity),
        };
        _references[identity] = (key, new WeakReference<LuaReference>(reference));
        return reference;
    }

    internal void Release(int key, nint identity)
    {
        if (!IsClosed)
            _released.Enqueue((key, identity));
    }

    /// <summary>Makes room on the stack for so many more values.</summary>
    internal static void NeedStack(nint lua, int slots)
    {
        if (Lua.CheckStack(lua, slots) == 0)
            throw new LuaException("the Lua stack is full");
    }

    private void AddModule(string name, (string Name, int Function)[] functions)
    {
        using LuaFrame frame = new(this);
        Lua.NewTable(frame.Stack, 0, functions.Length);
        foreach ((var function, var number) in functions)
        {
            PushText(frame.Stack, function);
            PushFunction(frame.Stack, number);
            Lua.RawSet(frame.Stack, -3);
        }
        Globals.Find<LuaTable>("package.loaded")!.Set(name, To<LuaTable>(frame.Stack, -1));
    }

    private static byte[] ChunkName(string name) => Encoding.UTF8.GetBytes($"={name}\0");

    private void Check(nint lua, int status)
    {
        if (status != 0)
            throw TakeError(lua);
    }

    private LuaException TakeError(nint lua) => new(To<string>(lua, -1) ?? "a script failed without a message") { IsPlaced = true };

    private void Close()
    {
        EndWatch();
        Lua.Close(_main);
        _self.Free();
    }

    private void AssertThread()
    {
        if (!IsOnThread)
            throw new LuaException("scripts run on the thread that created their state: other threads can neither read their tables nor wait for results");
    }
}
