/*
 * Lists by reflection which public fields and properties of a class hold lasting state, and reads
 * and writes them. Of builds the list of a type once and caches it; Copier goes through the whole
 * list to copy a component or owned data, while Template picks single members by name with Find.
 */
using System.Collections.Concurrent;
using System.Reflection;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>A public field or property that templates can set and copies take over.</summary>
public sealed class Member
{
    /// <summary>
    /// Of hands out the cached array itself, so callers must not change it.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, Member[]> _members = new();

    /// <summary>
    /// One of these two is set, the other is null; Get and Set choose by _field.
    /// </summary>
    private readonly FieldInfo? _field;
    private readonly PropertyInfo? _property;

    private Member(FieldInfo field)
    {
        _field = field;
        Name = field.Name;
        Type = field.FieldType;
    }

    private Member(PropertyInfo property)
    {
        _property = property;
        Name = property.Name;
        Type = property.PropertyType;
    }

    public string Name { get; }
    public Type Type { get; }

    /// <summary>All such members of a type, in the order of their declaration, those of base classes first.</summary>
    public static Member[] Of(Type type) => _members.GetOrAdd(type, static type =>
    {
        const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.DeclaredOnly;
        // Keyed by name, so that a property overridden in a derived class replaces the base's
        // entry instead of being listed twice.
        var members = new Dictionary<string, Member>();
        foreach (var level in Levels(type).Reverse())
        {
            foreach (var field in level.GetFields(Own).Where(field => !field.IsInitOnly && IsLasting(field, field.FieldType)))
                members[field.Name] = new(field);
            foreach (var property in level.GetProperties(Own).Where(property => IsSettable(property) && IsLasting(property, property.PropertyType)))
                members[property.Name] = new(property);
        }
        return [.. members.Values];
    });

    public static Member? Find(Type type, string name) => Array.Find(Of(type), member => member.Name == name);

    public object? Get(object owner) => _field is null ? _property!.GetValue(owner) : _field.GetValue(owner);

    public void Set(object owner, object? value)
    {
        if (_field is null)
            _property!.SetValue(owner, value);
        else
            _field.SetValue(owner, value);
    }

    /// <summary>
    /// Goes from the type upwards, which is why Of reverses it. It stops before EngineObject, whose
    /// own members are thus left out.
    /// </summary>
    private static IEnumerable<Type> Levels(Type type)
    {
        for (var level = type; level is not null && level != typeof(EngineObject) && level != typeof(object); level = level.BaseType)
            yield return level;
    }

    /// <summary>
    /// Indexers are left out because they can't be read without arguments. Name is excluded at any
    /// level, as instances and copies get their names on creation.
    /// </summary>
    private static bool IsSettable(PropertyInfo property) =>
        property.GetIndexParameters().Length == 0 && property.GetMethod is { IsPublic: true } && property.SetMethod is { IsPublic: true }
        && property.Name != nameof(EngineObject.Name);

    /// <summary>
    /// Delegates are left out: a copied one would still call its original target.
    /// </summary>
    private static bool IsLasting(MemberInfo member, Type type) =>
        !typeof(Delegate).IsAssignableFrom(type) && !member.IsDefined(typeof(MomentaryAttribute), inherit: true);
}
