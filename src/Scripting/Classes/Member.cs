using System.Reflection;
using System.Runtime.CompilerServices;
using Google.Protobuf;

namespace Zvk.Scripting.Classes;

/// <summary>A member of a class as scripts use it: a method with all its overloads, or something to read and write.</summary>
internal sealed class Member
{
    private const BindingFlags Own = BindingFlags.Public | BindingFlags.DeclaredOnly;

    private readonly Lazy<Callback>? _call;
    private readonly Lazy<Callback>? _get;
    private readonly Lazy<Callback>? _set;
    private readonly Lazy<int>? _function;

    private Member(Func<Callback> call)
    {
        _call = new(call);
        _function = new(() => LuaState.Number(_call.Value));
    }

    private Member(Func<Callback> get, Func<Callback> set)
    {
        _get = new(get);
        _set = new(set);
    }

    public bool IsMethod => _call is not null;

    /// <summary>Calls the method. The object and the arguments lie on the stack from index 1 on.</summary>
    public Callback Call => _call!.Value;

    /// <summary>The number under which <see cref="LuaState"/> knows the method's callback.</summary>
    public int Function => _function!.Value;

    /// <summary>Reads the value. The stack holds the object and the name.</summary>
    public Callback Get => _get!.Value;

    /// <summary>Writes the value. The stack holds the object, the name and the value.</summary>
    public Callback Set => _set is null ? throw new LuaException("a method can't be written") : _set.Value;

    /// <summary>Compiles the member to machine code ahead of its first use.</summary>
    public void Prepare(bool isWritten)
    {
        RuntimeHelpers.PrepareDelegate((_call ?? _get!).Value);
        if (isWritten && _set is not null)
            RuntimeHelpers.PrepareDelegate(_set.Value);
    }

    public static Member? Find(HostClass owner, string name, bool isStatic)
    {
        var side = isStatic ? BindingFlags.Static : BindingFlags.Instance;
        // Scripts may write vector.x for vector.X.
        if (owner.Type.IsValueType && char.IsLower(name[0]))
            side |= BindingFlags.IgnoreCase;
        List<MethodInfo> methods = [];
        var isClosed = false;
        foreach (var level in Levels(owner.Type, isStatic))
        {
            foreach (var found in level.GetMember(name, Own | side))
            {
                if (!ScriptClasses.IsOpen(found))
                {
                    isClosed = true;
                }
                else if (found is MethodInfo method)
                {
                    if (!methods.Any(known => HasSameSignature(known, method)))
                        methods.Add(method);
                }
                else if (methods.Count == 0 && Of(owner, found) is { } member)
                {
                    return member;
                }
            }
        }
        if (!isStatic)
            methods.AddRange(ScriptClasses.Extensions(owner.Type, name));
        if (methods.Count > 0)
            return new Member(() => Overloads.Compile(owner, methods, isStatic ? 0 : 1, isStatic ? 1 : 2));

        if (isClosed)
            throw new LuaException($"{owner.Type.Name}.{name} isn't for scripts");

        if (SchemaName(owner.Type, name, side) is { } real)
            return owner.Find(real, isStatic);

        // For scripts a class and its type object are the same. So other names are members of the type object: object:GetType().Name.
        if (isStatic)
            return HostClass.Of(typeof(Type)).Find(name, false);

        // Static methods can also be called on an object: Loom.Instance:Post(f).
        methods.AddRange(owner.Type.GetMethods(BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy)
            .Where(method => method.Name == name && !method.IsSpecialName && ScriptClasses.IsOpen(method)));
        return methods.Count > 0 ? new Member(() => Overloads.Compile(owner, methods, 0, 2)) : null;
    }

    /// <summary>The C# name of what the schema's files spell in their own way: LockInputFlag.GM, row.skill_id.</summary>
    private static string? SchemaName(Type type, string name, BindingFlags side)
    {
        if (!type.IsEnum && !type.IsAssignableTo(typeof(IMessage)))
            return null;
        var plain = name.Replace("_", "");
        return Array.Find(type.GetMembers(Own | side), member => member.Name != name && member.Name.Equals(plain, StringComparison.OrdinalIgnoreCase))?.Name;
    }

    /// <summary>The names of all members of objects of the type, extension methods included.</summary>
    public static IEnumerable<string> NamesOf(Type type) =>
        Levels(type, false).SelectMany(level => level.GetMembers(Own | BindingFlags.Instance)).Select(member => member.Name).Concat(ScriptClasses.ExtensionNames(type));

    /// <summary>Whether objects of the type are maps with text as keys.</summary>
    public static bool HasTextKeys(Type type) => Levels(type, false)
        .SelectMany(level => level.GetMember("get_Item", Own | BindingFlags.Instance))
        .Any(getter => ((MethodInfo)getter).GetParameters() is [{ ParameterType: var key }] && key.IsAssignableFrom(typeof(string)));

    private static Member? Of(HostClass owner, MemberInfo found) => found switch
    {
        FieldInfo { IsLiteral: true } constant => Constant(constant.GetRawConstantValue()),
        Type nested => Constant(nested),
        FieldInfo field => new Member(
            () => MemberCompiler.Read(owner, field),
            () => field.IsInitOnly ? throw new LuaException($"{owner.Type.Name}.{field.Name} can't be written") : MemberCompiler.Write(owner, field)),
        PropertyInfo property when property.GetIndexParameters().Length == 0 => new Member(
            () => Accessor(owner, property, property.GetGetMethod()),
            () => Accessor(owner, property, property.GetSetMethod())),
        _ => null,
    };

    private static Member Constant(object? value)
    {
        Callback get = (state, lua) =>
        {
            state.PushObject(lua, value);
            return 1;
        };
        return new Member(() => get, () => throw new LuaException("a constant can't be written"));
    }

    private static Callback Accessor(HostClass owner, PropertyInfo property, MethodInfo? accessor) =>
        accessor is null || !ScriptClasses.IsOpen(accessor)
            ? throw new LuaException($"{owner.Type.Name}.{property.Name} can't be used this way")
            : MemberCompiler.Call(owner, accessor, accessor.IsStatic ? 0 : 1, 3);

    /// <summary>The type, its base classes, and last its interfaces.</summary>
    private static IEnumerable<Type> Levels(Type type, bool isStatic)
    {
        for (var level = type; level is not null; level = level.BaseType)
            yield return level;
        if (isStatic)
            yield break;
        foreach (var contract in type.GetInterfaces().OrderByDescending(i => i.IsGenericType))
            yield return contract;
        if (type.IsInterface)
            yield return typeof(object);
    }

    private static bool HasSameSignature(MethodInfo one, MethodInfo other) =>
        one.GetGenericArguments().Length == other.GetGenericArguments().Length &&
        one.GetParameters().Select(p => p.ParameterType).SequenceEqual(other.GetParameters().Select(p => p.ParameterType));
}
