using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

[assembly: DisableRuntimeMarshalling]

namespace Zvk.Scripting;

/// <summary>
/// The plain C interface of Lua 5.4, as far as it's used here.
/// <para>
/// Functions that neither allocate collectable memory nor call back are marked with SuppressGCTransition, so that a call costs a
/// nanosecond. All others may run Lua's collector, which calls back into C# for host objects.
/// </para>
/// </summary>
internal static unsafe class Lua
{
    public const int Registry = -1_001_000;
    public const int GlobalsKey = 2;
    public const int MultipleResults = -1;

    public const int None = -1, Nil = 0, Boolean = 1, Number = 3, String = 4, Table = 5, Function = 6, UserData = 7;

    /// <summary>The most items of a list that may lie on the stack until <see cref="QuickStoreItems"/> moves them to the table.</summary>
    public const int ItemsAtOnce = 4096;

    /// <summary>Lua keeps one copy of each text of up to so many bytes: the same text has the same address.</summary>
    public const int LongestSharedText = 40;

    private const string Library = "lua54";
    private const int PausedKilobytes = 1 << 30;

    // Lua's own numbers for what lua_gc does and when a hook is called.
    private const int GcCollect = 2, GcCount = 3, GcCountBytes = 4, GcStep = 5;
    private const int MaskCount = 8;

    /// <summary>The stack index of a C function's upvalue, counted from 1.</summary>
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

    /// <summary>Converts a number on the stack to a string, in place.</summary>
    [DllImport(Library, EntryPoint = "lua_tolstring")] public static extern byte* NumberToBytes(nint lua, int index, nint* length);

    /// <summary>Returns the bytes of a string on the stack. Never call it for a number, which it would turn into a string.</summary>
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

    /// <summary>Raises a Lua error for a key that is not in the table: pass only keys that it returned.</summary>
    [DllImport(Library, EntryPoint = "lua_next"), SuppressGCTransition] public static extern int Next(nint lua, int table);

    [DllImport(Library, EntryPoint = "luaL_ref")] public static extern int Ref(nint lua, int table);
    [DllImport(Library, EntryPoint = "luaL_unref")] public static extern void Unref(nint lua, int table, int reference);
    [DllImport(Library, EntryPoint = "luaL_where")] public static extern void PushPosition(nint lua, int level);
    [DllImport(Library, EntryPoint = "luaL_loadbufferx")] private static extern int Load(nint lua, byte* code, nint length, byte* name, byte* mode);
    [DllImport(Library, EntryPoint = "lua_pcallk")] private static extern int Call(nint lua, int arguments, int results, int handler, nint context, nint continuation);
    [DllImport(Library, EntryPoint = "lua_toclose")] public static extern void MarkToClose(nint lua, int index);
    [DllImport(Library, EntryPoint = "lua_getinfo")] private static extern int GetInfo(nint lua, byte* what, void* info);
    [DllImport(Library, EntryPoint = "lua_sethook")] private static extern void SetHook(nint lua, nint hook, int events, int count);

    /// <summary>
    /// In C, any number of arguments can follow the operation. Macs with Apple's processor look for them behind the eighth argument, all
    /// other systems right behind the operation.
    /// </summary>
    [DllImport(Library, EntryPoint = "lua_gc")]
    private static extern int Collect(nint lua, int operation, nint argument, nint fourth, nint fifth, nint sixth, nint seventh, nint eighth, nint onMacs);

    private static int Collect(nint lua, int operation, int argument) => Collect(lua, operation, argument, 0, 0, 0, 0, 0, argument);

    public static long ToInteger(nint lua, int index) => ToInteger(lua, index, null);

    public static double ToNumber(nint lua, int index) => ToNumber(lua, index, null);

    public static void Pop(nint lua, int count) => SetTop(lua, -count - 1);

    /// <summary>Moves the value on top to another index.</summary>
    public static void Replace(nint lua, int index)
    {
        Copy(lua, -1, index);
        Pop(lua, 1);
    }

    /// <summary>
    /// Calls the function that lies below its arguments. If the result is not 0, the call has failed and the error lies on the stack.
    /// </summary>
    public static int Call(nint lua, int arguments, int results, int handler) => Call(lua, arguments, results, handler, 0, 0);

    /// <summary>
    /// Compiles source text, never bytecode, which could crash the process. If the result is not 0, the error message lies on the stack.
    /// </summary>
    public static int Load(nint lua, ReadOnlySpan<byte> code, ReadOnlySpan<byte> zeroEndedName)
    {
        fixed (byte* text = code, name = zeroEndedName, mode = "t"u8)
            return Load(lua, text, code.Length, name, mode);
    }

    public static void CollectAll(nint lua) => Collect(lua, GcCollect, 0);

    /// <summary>Runs a step of the collector; true when that ends a cycle. Not to be called while it is paused.</summary>
    public static bool CollectSome(nint lua) => Collect(lua, GcStep, 0) != 0;

    /// <summary>
    /// Stops the collector until it is resumed. Meanwhile nothing calls back into C#, and the functions named Quick… may be used. It works
    /// by telling the collector that a terabyte less is in use, and later the opposite, so that it still counts what is allocated
    /// meanwhile.
    /// </summary>
    public static void PauseCollector(nint lua) => Collect(lua, GcStep, -PausedKilobytes);

    public static void ResumeCollector(nint lua) => Collect(lua, GcStep, PausedKilobytes);

    public static long MemoryInUse(nint lua) => Collect(lua, GcCount, 0) * 1024L + Collect(lua, GcCountBytes, 0);

    /// <summary>
    /// Moves the last items of a list from the stack to their table. The first call creates the table; later it lies below them.
    /// </summary>
    public static void QuickStoreItems(nint lua, int items, int onStack)
    {
        if (items == onStack)
        {
            QuickNewTable(lua, items, 0);
            Rotate(lua, -onStack - 1, 1);
        }
        for (; onStack > 0; onStack--, items--)
            RawSet(lua, -onStack - 1, items);
    }

    /// <summary>How many parameters the function names, or -1 when it takes any number.</summary>
    public static int ParameterCount(nint lua, int function)
    {
        var info = stackalloc byte[256];
        PushValue(lua, function);
        fixed (byte* what = ">u"u8)
            GetInfo(lua, what, info);
        // The offsets of isvararg and nparams in lua_Debug.
        return info[62] != 0 ? -1 : info[61];
    }

    /// <summary>Lets Lua call the hook before each instruction. Any thread may call this while the coroutine runs.</summary>
    public static void Interrupt(nint lua, nint hook) => SetHook(lua, hook, MaskCount, 1);

    public static void RemoveHook(nint lua) => SetHook(lua, 0, 0, 0);
}
