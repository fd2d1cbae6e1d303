using System.Collections;
using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace Zvk.Scripting.Classes;

/// <summary>How the values of a type are passed to scripts.</summary>
internal enum Passing
{
    /// <summary>As a reference to the C# object, or as the script value that stands for it.</summary>
    Reference,
    Boolean,
    Integer,
    Real,
    Character,

    /// <summary>As a copy of its bytes in script memory.</summary>
    Copy,
}

/// <summary>A C# type as scripts see it. Its members are compiled on first use, once for all states.</summary>
internal abstract class HostClass
{
    private static readonly ConcurrentDictionary<Type, HostClass> _classes = [];
    private static readonly Lock _lock = new();
    private static HostClass[] _byId = new HostClass[256];
    private static int _count;

    public readonly Type Type;
    public readonly int Id;

    /// <summary>
    /// For delegate types: the number of the callback that calls a delegate, which the Lua function holds as its second upvalue.
    /// </summary>
    public readonly Lazy<int> Invoker;

    private readonly ConcurrentDictionary<(string Name, bool IsStatic), Member?> _members = [];
    private readonly Lazy<HashSet<string>?> _names;
    private readonly Lazy<Callback> _constructor;
    private readonly Lazy<bool> _canBeMade;

    protected HostClass(Type type)
    {
        Type = type;
        Invoker = new(() => LuaState.Number(MemberCompiler.Call(this, type.GetMethod("Invoke")!, Lua.Upvalue(2), 1)));
        _names = new(() => Member.HasTextKeys(type) ? [.. Member.NamesOf(type)] : null);
        _canBeMade = new(() => ScriptClasses.CanMake(type) || type.IsSubclassOf(typeof(Delegate)));
        _constructor = new(() => Overloads.Compile(this, type.GetConstructors().Where(ScriptClasses.IsOpen), 0, 2));
        lock (_lock)
        {
            Id = _count++;
            if (Id == _byId.Length)
                Array.Resize(ref _byId, Id * 2);
            _byId[Id] = this;
        }
    }

    public static HostClass Of(Type type) => _classes.GetOrAdd(type, static type =>
        (HostClass)typeof(HostClass<>).MakeGenericType(type).GetField("Instance")!.GetValue(null)!);

    /// <summary>The class with an id. The complement of an id stands for the static members.</summary>
    public static HostClass ById(int id) => _byId[id < 0 ? ~id : id];

    /// <summary>Whether values are copied to script memory.</summary>
    public abstract bool IsCopied { get; }

    /// <summary>The member of that name, or null.</summary>
    public Member? Find(string name, bool isStatic) =>
        _members.GetOrAdd((name, isStatic), static (key, self) => Member.Find(self, key.Name, key.IsStatic), this);

    /// <summary>
    /// Whether the type is a map and the text one of its keys, not a member. Keys are not cached, since there may be any number of them.
    /// </summary>
    public bool IsKey(string text) => _names.Value is { } names && !names.Contains(text);

    /// <summary>Creates an object. The stack holds the class and the arguments.</summary>
    public int Construct(LuaState state, nint lua)
    {
        if (!_canBeMade.Value)
            throw new LuaException($"{Type.Name} can't be made");
        if (Type.IsValueType && Lua.GetTop(lua) == 1)
            state.PushObject(lua, Activator.CreateInstance(Type));
        else if (Type.IsAssignableTo(typeof(Delegate)))
            state.PushObject(lua, state.ToObject(lua, 2, Type));
        else
            return _constructor.Value(state, lua);
        return 1;
    }

    /// <summary>Compiles the constructor ahead of its first use, if scripts may call it.</summary>
    public void PrepareConstructor()
    {
        if (_canBeMade.Value && !Type.IsAssignableTo(typeof(Delegate)))
            RuntimeHelpers.PrepareDelegate(_constructor.Value);
    }

    /// <summary>Reads <c>object[key]</c>; a missing key gives nil.</summary>
    public int GetItem(LuaState state, nint lua)
    {
        try
        {
            if (Find("get_Item", false) is { IsMethod: true } indexer)
                return indexer.Call(state, lua);
        }
        catch (Exception missing) when (missing is KeyNotFoundException or ArgumentOutOfRangeException or IndexOutOfRangeException)
        {
        }
        Lua.PushNil(lua);
        return 1;
    }

    public int SetItem(LuaState state, nint lua) =>
        Find("set_Item", false) is { IsMethod: true } indexer ? indexer.Call(state, lua) : throw new LuaException($"{Type.Name} has no such member to write");

    public abstract object? Read(LuaState state, nint lua, int index);

    public abstract void Push(LuaState state, nint lua, object value);

    /// <summary>Copies the value at an address in script memory into an object.</summary>
    public abstract object Box(nint address);

    /// <summary>A script table's items as an array of this type.</summary>
    public abstract IList ReadItems(LuaState state, nint lua, int table);
}

internal sealed class HostClass<T> : HostClass
{
    public static readonly Passing Passing = Choose();
    public static readonly HostClass<T> Instance = new();

    private HostClass() : base(typeof(T))
    {
    }

    public override bool IsCopied => Passing == Passing.Copy;

    public override object? Read(LuaState state, nint lua, int index) => state.To<T>(lua, index);

    public override void Push(LuaState state, nint lua, object value) => state.Push(lua, (T)value);

    public override object Box(nint address)
    {
        unsafe
        {
            return Unsafe.ReadUnaligned<T>((void*)address)!;
        }
    }

    public override IList ReadItems(LuaState state, nint lua, int table)
    {
        var items = new T?[(int)Lua.RawLength(lua, table)];
        for (var i = 0; i < items.Length; i++)
        {
            Lua.RawGet(lua, table, i + 1);
            items[i] = state.To<T>(lua, -1);
            Lua.Pop(lua, 1);
        }
        return items;
    }

    private static Passing Choose() => Type.GetTypeCode(typeof(T)) switch
    {
        TypeCode.Boolean => Passing.Boolean,
        TypeCode.Char => Passing.Character,
        TypeCode.Single or TypeCode.Double or TypeCode.Decimal => Passing.Real,
        TypeCode.SByte or TypeCode.Byte or TypeCode.Int16 or TypeCode.UInt16 or TypeCode.Int32 or TypeCode.UInt32 or TypeCode.Int64 or TypeCode.UInt64 => Passing.Integer,
        _ when typeof(T) == typeof(nint) || typeof(T) == typeof(nuint) => Passing.Integer,
        _ when typeof(T).IsValueType && !RuntimeHelpers.IsReferenceOrContainsReferences<T>() && Nullable.GetUnderlyingType(typeof(T)) is null => Passing.Copy,
        _ => Passing.Reference,
    };
}
