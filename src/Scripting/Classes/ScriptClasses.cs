using System.Collections;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using Google.Protobuf;
using Google.Protobuf.Collections;

namespace Zvk.Scripting.Classes;

/// <summary>
/// The classes that scripts find in their global <c>CS</c>, by simple name whatever the namespace. The host fills it once at start.
/// <para>
/// If several classes have the same name, the last words of the namespace tell them apart (<c>CS.Brannock.BrannockRequest</c>).
/// </para>
/// <para>
/// Scripts are downloaded, so they can only use the game's own public classes and a few of .NET that compute or hold values
/// (<c>CS.System.Uri</c>). They may get objects of other classes and pass them on, but can't use their members.
/// </para>
/// </summary>
public static class ScriptClasses
{
    private static readonly Lock _lock = new();
    private static readonly Dictionary<string, List<Type>> _types = [];
    private static readonly Dictionary<string, Type> _named = [];
    private static readonly HashSet<string> _groups = ["System"];
    private static readonly List<(Assembly Assembly, string Namespace)> _lazyNamespaces = [];
    private static readonly List<MethodInfo> _extensions = [];

    /// <summary>The assemblies whose public classes are all open to scripts.</summary>
    private static readonly HashSet<Assembly> _own = [];

    /// <summary>
    /// The open classes of .NET and of packages. None of them may give access to files, programs, memory, or members by their name.
    /// </summary>
    private static readonly HashSet<Type> _open =
    [
        typeof(object), typeof(bool), typeof(char), typeof(string), typeof(sbyte), typeof(byte), typeof(short), typeof(ushort), typeof(int), typeof(uint),
        typeof(long), typeof(ulong), typeof(float), typeof(double), typeof(decimal), typeof(Nullable<>), typeof(Exception), typeof(Uri),
        typeof(Math), typeof(Random), typeof(DateTime), typeof(TimeSpan), typeof(DayOfWeek), typeof(DateTimeKind), typeof(MidpointRounding),
        typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion), typeof(Matrix3x2), typeof(Matrix4x4), typeof(Plane),
        typeof(Array), typeof(ArrayList), typeof(Hashtable), typeof(Queue), typeof(DictionaryEntry), typeof(KeyValuePair<,>),
        typeof(List<>), typeof(Dictionary<,>), typeof(OrderedDictionary<,>), typeof(SortedDictionary<,>), typeof(HashSet<>), typeof(Queue<>), typeof(Stack<>),
        typeof(IEnumerable), typeof(ICollection), typeof(IList), typeof(IDictionary), typeof(IEnumerator), typeof(IEnumerable<>), typeof(IEnumerator<>), typeof(ICollection<>),
        typeof(IList<>), typeof(IDictionary<,>), typeof(IReadOnlyCollection<>), typeof(IReadOnlyList<>), typeof(IReadOnlyDictionary<,>),
        typeof(RepeatedField<>), typeof(MapField<,>), typeof(ByteString), typeof(IMessage), typeof(LuaTable), typeof(LuaFunction),
        // For the name of a class: object:GetType().Name.
        typeof(MemberInfo),
    ];

    private static readonly HashSet<(Type Type, string? Member)> _closed = [];

    /// <summary>The names that several classes have, with these classes.</summary>
    public static IReadOnlyList<(string Name, Type[] Types)> Doubles
    {
        get
        {
            lock (_lock)
                return [.. _types.Where(t => t.Value.Count > 1 && !_named.ContainsKey(t.Key)).Select(t => (t.Key, t.Value.ToArray()))];
        }
    }

    /// <summary>Adds all public classes of an assembly, and their extension methods.</summary>
    public static void Add(Assembly assembly)
    {
        lock (_lock)
        {
            _own.Add(assembly);
            foreach (var type in assembly.GetExportedTypes())
            {
                if (type.IsNested)
                    continue;
                if (!_types.TryGetValue(type.Name, out var types))
                    _types[type.Name] = types = [];
                if (types.Contains(type))
                    continue;
                types.Add(type);
                _groups.UnionWith(type.Namespace?.Split('.') ?? []);
                if (type is { IsAbstract: true, IsSealed: true } && type.IsDefined(typeof(ExtensionAttribute)))
                    _extensions.AddRange(type.GetMethods().Where(method => method.IsDefined(typeof(ExtensionAttribute))));
            }
        }
    }

    /// <summary>
    /// Adds a namespace whose classes are only looked up when nothing else has the name: for thousands of classes of which scripts use few.
    /// </summary>
    public static void AddLazily(Assembly assembly, string name)
    {
        lock (_lock)
        {
            _own.Add(assembly);
            _lazyNamespaces.Add((assembly, name));
        }
    }

    /// <summary>
    /// Gives a class an additional name, which comes before all others: for generic types, or where several classes have the same name.
    /// "Group.Name" also makes the group.
    /// </summary>
    public static void Add(string name, Type type)
    {
        lock (_lock)
        {
            _named[name] = type;
            _groups.UnionWith(name.Split('.')[..^1]);
        }
    }

    /// <summary>Closes a public class of the game, or one member of it, to scripts.</summary>
    public static void Close(Type type, string? member = null)
    {
        // A property can also be used by the names of its two accessors.
        lock (_lock)
            _closed.UnionWith([(type, member), (type, "get_" + member), (type, "set_" + member)]);
    }

    /// <summary>
    /// Whether scripts may use a member, however they got hold of its class. Methods that take something closed, such as a memory address,
    /// are closed too.
    /// </summary>
    internal static bool IsOpen(MemberInfo member)
    {
        var type = member.DeclaringType!;
        lock (_lock)
            return IsOpen(type) && !_closed.Contains((type, member.Name)) && (member is not MethodBase method || method.GetParameters().All(IsAllowed));

        // Methods of .NET with a ref parameter are closed as well: some read on behind the reference.
        bool IsAllowed(ParameterInfo parameter) => CanHave(parameter.ParameterType) && (!parameter.ParameterType.IsByRef || parameter.IsOut || _own.Contains(type.Assembly));
    }

    internal static bool CanMake(Type type)
    {
        lock (_lock)
            return IsOpen(type) && !type.IsAbstract;
    }

    /// <summary>Whether scripts find a class, or a group of classes, by this name.</summary>
    public static bool Has(string path) => Find(path) is not null;

    /// <summary>The class at a dotted path, or true for a group of classes, or null.</summary>
    internal static object? Find(string path)
    {
        lock (_lock)
        {
            if (_named.TryGetValue(path, out var named))
                return named;
            var dot = path.LastIndexOf('.');
            var name = path[(dot + 1)..];
            if (_types.TryGetValue(name, out var types) && types.Find(type => dot < 0 || EndsWith(type.Namespace, path.AsSpan(0, dot))) is { } type)
                return type;
            if (_groups.Contains(name))
                return true;
            return dot < 0 ? _lazyNamespaces.Select(lazy => lazy.Assembly.GetType($"{lazy.Namespace}.{name}")).FirstOrDefault(type => type is { IsPublic: true })
                : _open.FirstOrDefault(type => type.FullName == path) ?? (_open.Any(type => type.Namespace!.StartsWith(path)) ? true : (object?)null);
        }
    }

    internal static IEnumerable<MethodInfo> Extensions(Type type, string name)
    {
        lock (_lock)
            return [.. _extensions.Where(method => method.Name == name && Extends(method, type) && IsOpen(method))];
    }

    internal static string[] ExtensionNames(Type type)
    {
        lock (_lock)
            return [.. _extensions.Where(method => Extends(method, type)).Select(method => method.Name)];
    }

    private static bool Extends(MethodInfo method, Type type) => method.GetParameters()[0].ParameterType.IsAssignableFrom(type);

    private static bool EndsWith(string? name, ReadOnlySpan<char> words) =>
        name is not null && name.AsSpan().EndsWith(words) && (name.Length == words.Length || name[^(words.Length + 1)] == '.');

    private static bool IsOpen(Type type) =>
        _own.Contains(type.Assembly) ? type.IsVisible && !_closed.Contains((type, null)) : _open.Contains(type.IsGenericType ? type.GetGenericTypeDefinition() : type);

    private static bool CanHave(Type type) =>
        type.HasElementType ? CanHave(type.GetElementType()!) : IsOpen(type) || type.IsGenericParameter || type == typeof(Type) || type.IsAssignableTo(typeof(Delegate));
}
