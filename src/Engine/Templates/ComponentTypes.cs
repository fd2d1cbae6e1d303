using System.Reflection;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Component classes by the simple name that templates use.</summary>
public static class ComponentTypes
{
    private static readonly Dictionary<string, Type> _byName = [];

    static ComponentTypes() => Add(typeof(Component).Assembly);

    /// <summary>Makes the components of an assembly known. Two classes of one name are an error of ours, told at start.</summary>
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
