using System.Reflection;
using System.Runtime.CompilerServices;

namespace Zvk.Scripting.Classes;

/// <summary>
/// The classes that scripts find in their global <c>CS</c>, by simple name whatever the namespace. The host fills it once at start.
/// <para>
/// Where a name has several classes, the namespace's last words tell them apart (<c>CS.Brannock.BrannockRequest</c>).
/// What only computes can be had of the runtime too, by its full name (<c>CS.System.Text.Rune</c>). All else is closed, since some of it
/// reaches programs, files and memory of this machine: scripts are downloaded.
/// </para>
/// </summary>
public static class ScriptClasses
{
    private static readonly Lock _lock = new();
    private static readonly Dictionary<string, List<Type>> _types = [];
    private static readonly Dictionary<string, Type> _named = [];
    private static readonly HashSet<string> _groups = ["System"];
    private static readonly List<(Assembly Assembly, string Space)> _spaces = [];
    private static readonly List<MethodInfo> _extensions = [];

    /// <summary>Whose public classes are all open.</summary>
    private static readonly HashSet<Assembly> _own = [typeof(ScriptClasses).Assembly];

    /// <summary>What is open of the runtime and of packages.</summary>
    private static readonly HashSet<string> _openSpaces =
    [
        "System", "System.Collections", "System.Collections.Generic", "System.Collections.ObjectModel", "System.Globalization", "System.Linq", "System.Numerics",
        "System.Text", "System.Text.RegularExpressions", "Google.Protobuf", "Google.Protobuf.Collections", "Google.Protobuf.Reflection", "Google.Protobuf.WellKnownTypes",
    ];

    private static readonly HashSet<Type> _openTypes = [typeof(Path)];

    private static readonly HashSet<(Type Type, string? Member)> _closed =
    [
        (typeof(ScriptClasses), null), (typeof(Environment), null), (typeof(AppDomain), null), (typeof(Activator), null),
        // These call any method by its name.
        (typeof(Type), nameof(Type.InvokeMember)), (typeof(Delegate), nameof(Delegate.CreateDelegate)),
    ];

    /// <summary>Names that stand for several classes, with the classes.</summary>
    public static IReadOnlyList<(string Name, Type[] Types)> Doubles
    {
        get
        {
            lock (_lock)
                return [.. _types.Where(t => t.Value.Count > 1 && !_named.ContainsKey(t.Key)).Select(t => (t.Key, t.Value.ToArray()))];
        }
    }

    /// <summary>Adds all public classes of an assembly, and the extension operations among them.</summary>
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

    /// <summary>Adds one namespace whose classes are looked up when asked for, after all others: for thousands that few scripts use.</summary>
    public static void AddLazily(Assembly assembly, string space)
    {
        lock (_lock)
        {
            _own.Add(assembly);
            _spaces.Add((assembly, space));
        }
    }

    /// <summary>Gives one class a name of its own, which goes before all others: for generic types, or to settle a double. "Group.Name" makes a group.</summary>
    public static void Add(string name, Type type)
    {
        lock (_lock)
        {
            _named[name] = type;
            _groups.UnionWith(name.Split('.')[..^1]);
        }
    }

    /// <summary>Keeps a class, or one static member of it, from scripts.</summary>
    public static void Close(Type type, string? member = null)
    {
        lock (_lock)
            _closed.Add((type, member));
    }

    /// <summary>However they came by the class: some members give a <see cref="Type"/>, or an object of it.</summary>
    internal static bool IsClosed(Type type, string member)
    {
        // Every callback has what their common base gives it.
        if (type.IsSubclassOf(typeof(Delegate)))
            type = typeof(Delegate);
        lock (_lock)
        {
            if (_closed.Contains((type, null)) || _closed.Contains((type, member)))
                return true;
            if (_own.Contains(type.Assembly))
                return false;
        }
        return !_openSpaces.Contains(type.Namespace ?? "") && !_openTypes.Contains(type) && !type.IsAssignableTo(typeof(Exception));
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
            return dot < 0 ? _spaces.Select(place => place.Assembly.GetType($"{place.Space}.{name}")).FirstOrDefault(type => type is { IsPublic: true }) : FindByFullName(path);
        }
    }

    internal static IEnumerable<MethodInfo> Extensions(Type type, string name)
    {
        lock (_lock)
            return [.. _extensions.Where(method => method.Name == name && Extends(method, type))];
    }

    internal static string[] ExtensionNames(Type type)
    {
        lock (_lock)
            return [.. _extensions.Where(method => Extends(method, type)).Select(method => method.Name)];
    }

    private static bool Extends(MethodInfo method, Type type) => method.GetParameters()[0].ParameterType.IsAssignableFrom(type);

    private static bool EndsWith(string? space, ReadOnlySpan<char> words) =>
        space is not null && space.AsSpan().EndsWith(words) && (space.Length == words.Length || space[^(words.Length + 1)] == '.');

    private static object? FindByFullName(string path)
    {
        var assemblies = AppDomain.CurrentDomain.GetAssemblies();
        if (assemblies.Select(assembly => assembly.GetType(path)).FirstOrDefault(type => type is { IsPublic: true }) is { } type)
            return type;
        return assemblies.Any(assembly => !assembly.IsDynamic && assembly.GetExportedTypes().Any(t => t.Namespace?.StartsWith(path) == true)) ? true : null;
    }
}
