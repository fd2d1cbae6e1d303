using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

[assembly: DisableRuntimeMarshalling]

namespace Zvk.Scripting;

/// <summary>
/// The plain C interface of Lua 5.4, as far as it's used here.
/// <para>
/// What neither allocates collectable memory nor calls back is marked so that the call costs a nanosecond. Everything
/// else may run the collector, which calls back into C# for host objects.
/// </para>
/// </summary>
internal static unsafe class Lua
{
    public const int Registry = -1_001_000;
    public const int GlobalsKey = 2;
    public const int MultipleResults = -1;

    public const int None = -1, Nil = 0, Boolean = 1, Number = 3, String = 4, Table = 5, Function = 6, UserData = 7;

    /// <summary>So many items of a list may wait on the stack for <see cref="QuickStoreItems"/>.</summary>
    public const int ItemsAtOnce = 4096;

    private const string Library = "lua54";
    private const int PausedKilobytes = 1 << 30;

    /// <summary>The place of a C function's own value `number`, counted from 1.</summary>
    public static int Upvalue(int number) => Registry - number;

    [DllImport(Library, EntryPoint = "luaL_newstate")] public static extern nint NewState();
    [DllImport(Library, EntryPoint = "luaL_openlibs")] public static extern void OpenLibraries(nint lua);
    [DllImport(Library, EntryPoint = "lua_close")] public static extern void Close(nint lua);

    [DllImport(Library, EntryPoint = "lua_gettop"), SuppressGCTransition] public static extern int GetTop(nint lua);
    [DllImport(Library, EntryPoint = "lua_settop"), SuppressGCTransition] public static extern void SetTop(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_checkstack"), SuppressGCTransition] public static extern int CheckStack(nint lua, int slots);
    [DllImport(Library, EntryPoint = "lua_pushvalue"), SuppressGCTransition] public static extern void PushValue(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_copy"), SuppressGCTransition] private static extern void Copy(nint lua, int from, int to);
    [DllImport(Library, EntryPoint = "lua_rotate"), SuppressGCTransition] public static extern void Rotate(nint lua, int index, int by);

    [DllImport(Library, EntryPoint = "lua_type"), SuppressGCTransition] public static extern int Type(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_isinteger"), SuppressGCTransition] public static extern int IsInteger(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_toboolean"), SuppressGCTransition] public static extern int ToBoolean(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_tointegerx"), SuppressGCTransition] public static extern long ToInteger(nint lua, int index, int* ok);
    [DllImport(Library, EntryPoint = "lua_tonumberx"), SuppressGCTransition] public static extern double ToNumber(nint lua, int index, int* ok);
    [DllImport(Library, EntryPoint = "lua_touserdata"), SuppressGCTransition] public static extern void* ToUserData(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_tothread"), SuppressGCTransition] public static extern nint ToThread(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_topointer"), SuppressGCTransition] public static extern nint ToPointer(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_tocfunction"), SuppressGCTransition] public static extern nint ToCFunction(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_rawlen"), SuppressGCTransition] public static extern ulong RawLength(nint lua, int index);

    /// <summary>Turns a number into a string in its place.</summary>
    [DllImport(Library, EntryPoint = "lua_tolstring")] public static extern byte* NumberToBytes(nint lua, int index, nint* length);

    /// <summary>For strings only: a number would be changed in its place.</summary>
    [DllImport(Library, EntryPoint = "lua_tolstring"), SuppressGCTransition] public static extern byte* ToBytes(nint lua, int index, nint* length);

    [DllImport(Library, EntryPoint = "lua_pushnil"), SuppressGCTransition] public static extern void PushNil(nint lua);
    [DllImport(Library, EntryPoint = "lua_pushboolean"), SuppressGCTransition] public static extern void PushBoolean(nint lua, int value);
    [DllImport(Library, EntryPoint = "lua_pushinteger"), SuppressGCTransition] public static extern void PushInteger(nint lua, long value);
    [DllImport(Library, EntryPoint = "lua_pushnumber"), SuppressGCTransition] public static extern void PushNumber(nint lua, double value);
    [DllImport(Library, EntryPoint = "lua_pushlstring")] public static extern byte* PushBytes(nint lua, byte* bytes, nint length);
    [DllImport(Library, EntryPoint = "lua_pushcclosure")] public static extern void PushCClosure(nint lua, nint function, int upvalues);
    [DllImport(Library, EntryPoint = "lua_newuserdatauv")] public static extern void* NewUserData(nint lua, nint size, int values);
    [DllImport(Library, EntryPoint = "lua_createtable")] public static extern void NewTable(nint lua, int items, int fields);

    [DllImport(Library, EntryPoint = "lua_pushlstring"), SuppressGCTransition] public static extern byte* QuickPushBytes(nint lua, byte* bytes, nint length);
    [DllImport(Library, EntryPoint = "lua_createtable"), SuppressGCTransition] public static extern void QuickNewTable(nint lua, int items, int fields);

    [DllImport(Library, EntryPoint = "lua_rawget"), SuppressGCTransition] public static extern int RawGet(nint lua, int table);
    [DllImport(Library, EntryPoint = "lua_rawgeti"), SuppressGCTransition] public static extern int RawGet(nint lua, int table, long key);
    [DllImport(Library, EntryPoint = "lua_rawset"), SuppressGCTransition] public static extern void RawSet(nint lua, int table);
    [DllImport(Library, EntryPoint = "lua_rawseti"), SuppressGCTransition] public static extern void RawSet(nint lua, int table, long key);
    [DllImport(Library, EntryPoint = "lua_getmetatable"), SuppressGCTransition] public static extern int GetMetatable(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_setmetatable"), SuppressGCTransition] public static extern int SetMetatable(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_getupvalue"), SuppressGCTransition] public static extern byte* GetUpvalue(nint lua, int function, int number);

    /// <summary>Raises an error for a key that isn't in the table: only for keys it gave itself.</summary>
    [DllImport(Library, EntryPoint = "lua_next"), SuppressGCTransition] public static extern int Next(nint lua, int table);

    [DllImport(Library, EntryPoint = "luaL_ref")] public static extern int Ref(nint lua, int table);
    [DllImport(Library, EntryPoint = "luaL_unref")] public static extern void Unref(nint lua, int table, int reference);
    [DllImport(Library, EntryPoint = "luaL_where")] public static extern void PushPlace(nint lua, int level);
    [DllImport(Library, EntryPoint = "luaL_loadbufferx")] private static extern int Load(nint lua, byte* code, nint length, byte* name, byte* mode);
    [DllImport(Library, EntryPoint = "lua_pcallk")] private static extern int Call(nint lua, int arguments, int results, int handler, nint context, nint continuation);
    [DllImport(Library, EntryPoint = "lua_toclose")] public static extern void MarkToClose(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_gc")] private static extern int Collect(nint lua, int what, int argument);
    [DllImport(Library, EntryPoint = "lua_getinfo")] private static extern int GetInfo(nint lua, byte* what, void* info);
    [DllImport(Library, EntryPoint = "lua_sethook")] private static extern void SetHook(nint lua, nint hook, int events, int count);

    public static long ToInteger(nint lua, int index) => ToInteger(lua, index, null);

    public static double ToNumber(nint lua, int index) => ToNumber(lua, index, null);

    public static void Pop(nint lua, int count) => SetTop(lua, -count - 1);

    /// <summary>Moves the value on top to another place.</summary>
    public static void Replace(nint lua, int index)
    {
        Copy(lua, -1, index);
        Pop(lua, 1);
    }

    /// <summary>Calls the function below its arguments. Not 0: it failed, and the error lies on the stack.</summary>
    public static int Call(nint lua, int arguments, int results, int handler) => Call(lua, arguments, results, handler, 0, 0);

    /// <summary>Compiles text (never binary code, which could break the process). Not 0: the message lies on the stack.</summary>
    public static int Load(nint lua, ReadOnlySpan<byte> code, ReadOnlySpan<byte> zeroEndedName)
    {
        fixed (byte* text = code, name = zeroEndedName, mode = "t"u8)
            return Load(lua, text, code.Length, name, mode);
    }

    public static void CollectAll(nint lua) => Collect(lua, 2, 0);

    /// <summary>Some of the collector's work; true when that ends a round. Not while it's paused.</summary>
    public static bool CollectSome(nint lua) => Collect(lua, 5, 0) != 0;

    /// <summary>
    /// Until the collector is resumed it runs no step, so nothing calls back into C#, and the calls named "quick" may be used.
    /// It's told that a terabyte less is in use, and later the opposite: so it still counts what is allocated meanwhile.
    /// </summary>
    public static void PauseCollector(nint lua) => Collect(lua, 5, -PausedKilobytes);

    public static void ResumeCollector(nint lua) => Collect(lua, 5, PausedKilobytes);

    public static long MemoryInUse(nint lua) => Collect(lua, 3, 0) * 1024L + Collect(lua, 4, 0);

    /// <summary>
    /// Moves the last items of a list from the stack into their table. The first time it makes the table in their size;
    /// later the table lies below them.
    /// </summary>
    public static void QuickStoreItems(nint lua, int items, int waiting)
    {
        if (items == waiting)
        {
            QuickNewTable(lua, items, 0);
            Rotate(lua, -waiting - 1, 1);
        }
        for (; waiting > 0; waiting--, items--)
            RawSet(lua, -waiting - 1, items);
    }

    /// <summary>How many parameters the function names, or -1 when it takes any number.</summary>
    public static int ParameterCount(nint lua, int function)
    {
        var info = stackalloc byte[256];
        PushValue(lua, function);
        fixed (byte* what = ">u"u8)
            GetInfo(lua, what, info);
        // Where lua_Debug has isvararg and nparams.
        return info[62] != 0 ? -1 : info[61];
    }

    /// <summary>Calls the hook before the next instruction, and then before each. Any thread may ask for it while the coroutine runs.</summary>
    public static void Interrupt(nint lua, nint hook) => SetHook(lua, hook, 8, 1);

    public static void GoOn(nint lua) => SetHook(lua, 0, 0, 0);
}
