using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using Google.Protobuf.Reflection;
using Zvk.Scripting.Modules;

namespace Zvk.Scripting;

/// <summary>
/// One Lua 5.4 state with the whole host in its global <c>CS</c>. Belongs to the thread that made it: on any other, whatever
/// touches it throws, and callbacks wait for <see cref="Post"/>.
/// <para>
/// Errors cross as values: a failing script gives its C# caller a <see cref="LuaException"/>, a failing C# member gives
/// the script an ordinary Lua error. Closing is allowed at any moment, even from inside a script: everything that C#
/// still holds of the state turns inert.
/// </para>
/// </summary>
public sealed unsafe partial class LuaState : IDisposable
{
    /// <summary>How many host objects one tick looks at.</summary>
    private const int CheckedEachTick = 64;

    /// <summary>Tells a host object that has been destroyed. The state lets go of those, and scripts see them as <c>IsNull</c>.</summary>
    public Func<object, bool>? IsDestroyed;

    /// <summary>
    /// Brings work of other threads to the state's own: script functions that are called elsewhere go this way, unless somebody
    /// waits for their result. Without it they can't be called there.
    /// </summary>
    public Action<Action>? Post;

    /// <summary>Gives the message type of a name that a script uses, or null.</summary>
    public Func<string, MessageDescriptor?>? FindMessage;

    /// <summary>Gives the text of a script by the name that <c>require</c> was asked for, or null.</summary>
    public Func<string, byte[]?>? Loader;

    internal readonly ProtocolBuffers Messages;
    internal readonly int EmptyList;

    /// <summary>Registry key of the function that makes the metatable for a type of messages.</summary>
    internal readonly int MessageMeta;

    private static int _threads;

    /// <summary>The thread's number here: quicker to read than its own, and every call into the scripts does.</summary>
    [ThreadStatic]
    private static int _threadNumber;

    // -1 once the state is closed.
    private int _thread = _threadNumber > 0 ? _threadNumber : _threadNumber = Interlocked.Increment(ref _threads);
    private readonly nint _main;
    private readonly GCHandle _self;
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

    /// <summary>Open, and called on its own thread.</summary>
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

    /// <summary>Bytes that the scripts' side takes up.</summary>
    public long MemoryInUse
    {
        get
        {
            using LuaFrame frame = new(this);
            return frame.IsOpen ? Lua.MemoryInUse(frame.Stack) : 0;
        }
    }

    /// <summary>Host objects and script values that one side holds of the other.</summary>
    public (int Objects, int References) Held => (_objects.Count, _references.Count);

    public LuaTable NewTable()
    {
        ObjectDisposedException.ThrowIf(IsClosed, this);
        using LuaFrame frame = new(this);
        Lua.NewTable(frame.Stack, 0, 0);
        return To<LuaTable>(frame.Stack, -1)!;
    }

    /// <summary>Runs a script and gives all it returns. Its name stands in error messages.</summary>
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

    /// <summary>Once a frame: lets go of what C# no longer holds, and looks through some of the host objects for destroyed ones.</summary>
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
        if (_objects.IsRoundDue)
            _objects.Collect(frame.Stack);
        if (IsDestroyed is not null)
            _objects.DropDestroyed(IsDestroyed, CheckedEachTick);
    }

    /// <summary>A whole collection of the scripts' side.</summary>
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

    /// <summary>The state behind any of its coroutines.</summary>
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
        // Whatever has failed meanwhile, no coroutine runs now.
        (_calls, _running) = (_calls + 1, _main);
        if (IsClosed)
            Close();
    }

    /// <summary>Puts down what adds the script's stack to errors and gives the top as it was, which <see cref="Run(nint, int, int, int)"/> wants.</summary>
    internal int PushHandler(nint lua)
    {
        var top = Lua.GetTop(lua);
        Lua.RawGet(lua, Lua.Registry, _handler);
        return top;
    }

    internal void Run(nint lua, int top, int arguments, int results) => Check(lua, Lua.Call(lua, arguments, results, top + 1));

    /// <summary>All that a call left above its handler.</summary>
    internal object?[] Results(nint lua, int top)
    {
        var results = new object?[Lua.GetTop(lua) - top - 1];
        NeedStack(lua, 8);
        for (var i = 0; i < results.Length; i++)
            results[i] = To<object>(lua, top + 2 + i);
        return results;
    }

    /// <summary>Takes the key from the stack and leaves the value that the table below has for it.</summary>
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

    /// <summary>Takes key and value from the stack and puts them into the table below.</summary>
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

    /// <summary>Marks the table on top as an array, so that it's still known as one when it's empty.</summary>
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

    /// <summary>The C# object for a script value: the one given before, while anyone holds it.</summary>
    internal LuaReference Hold(nint lua, int index)
    {
        var identity = Lua.ToPointer(lua, index);
        if (_references.TryGetValue(identity, out var held) && held.Value.TryGetTarget(out var known))
            return known;
        Lua.PushValue(lua, index);
        var key = Lua.Ref(lua, Lua.Registry);
        var made = Lua.Type(lua, index) switch
        {
            Lua.Table => new LuaTable(this, key, identity),
            Lua.Function => new LuaFunction(this, key, identity),
            _ => new LuaReference(this, key, identity),
        };
        _references[identity] = (key, new WeakReference<LuaReference>(made));
        return made;
    }

    internal void Release(int key, nint identity)
    {
        if (!IsClosed)
            _released.Enqueue((key, identity));
    }

    /// <summary>Makes room for so many more values.</summary>
    internal static void NeedStack(nint lua, int slots)
    {
        if (Lua.CheckStack(lua, slots) == 0)
            throw new LuaException("the stack of the scripts is full");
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
            throw new LuaException("scripts run on the thread that made their state: another can neither read their tables nor wait for a result");
    }
}
