using System.Reflection;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Finds component classes by the simple names that templates use.</summary>
public static class ComponentTypes
{
    private static readonly Dictionary<string, Type> _byName = [];

    static ComponentTypes() => Add(typeof(Component).Assembly);

    /// <summary>Adds the component classes of an assembly. Throws if two classes have the same name, which shows at the first start.</summary>
    public static void Add(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
        {
            if (!type.IsSubclassOf(typeof(Component)) || type.IsAbstract || type.IsGenericTypeDefinition || type.IsNestedPrivate)
                continue;
            if (!_byName.TryAdd(type.Name, type) && _byName[type.Name] != type)
                throw new InvalidOperationException($"Two components are called {type.Name}: {type} and {_byName[type.Name]}");
        }
    }

    public static Type? Find(string name) => _byName.GetValueOrDefault(name);
}
