using System.Reflection;
using System.Text.RegularExpressions;

namespace Zvk.Scripting.Classes;

/// <summary>
/// Compiles the members that scripts mention before they are used. Each takes up to a millisecond, and the first moments of a fight need
/// two hundred.
/// </summary>
public static partial class Foresight
{
    private const BindingFlags Anything = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy;

    /// <summary>
    /// Compiles members of the classes that the scripts name, and of all types that these members lead to. Can be called on any thread.
    /// </summary>
    public static void Read(IReadOnlyList<string> scripts)
    {
        var used = Words(scripts, Uses());
        var written = Words(scripts, Writes());
        // The classes that are passed to generic methods, as in Get(CS.Label).
        var chosen = scripts.SelectMany(script => Choices().Matches(script)).Select(static found => (Method: found.Groups[1].Value, Class: ScriptClasses.Find(found.Groups[2].Value) as Type))
            .Distinct().ToLookup(static choice => choice.Method, static choice => choice.Class);
        var classes = Words(scripts, Classes()).Select(ScriptClasses.Find).OfType<Type>().ToHashSet();
        foreach (var name in Words(scripts, Makes()))
        {
            if (ScriptClasses.Find(name) is Type made)
                HostClass.Of(made).PrepareConstructor();
        }
        var next = new Queue<Type>(classes);
        while (next.TryDequeue(out var type))
        {
            foreach (var member in type.GetMembers(Anything).Where(member => used.Contains(member.Name)))
            {
                Prepare(type, member, written.Contains(member.Name), chosen[member.Name]);
                if (ResultOf(member) is { } result && classes.Add(result))
                    next.Enqueue(result);
            }
        }
    }

    private static void Prepare(Type type, MemberInfo member, bool isWritten, IEnumerable<Type?> choices)
    {
        try
        {
            var owner = HostClass.Of(type);
            owner.Find(member.Name, IsStatic(member))?.Prepare(isWritten);
            if (member is MethodInfo { IsGenericMethodDefinition: true, IsStatic: false } open)
                Overloads.Prepare(owner, open, choices.OfType<Type>());
        }
        catch (Exception error) when (error is LuaException or ArgumentException)
        {
            // Scripts can't use this member. One that tries will get the error.
        }
    }

    private static bool IsStatic(MemberInfo member) => member switch
    {
        MethodBase method => method.IsStatic,
        PropertyInfo property => property.GetAccessors() is [{ IsStatic: true }, ..],
        FieldInfo field => field.IsStatic,
        _ => true,
    };

    private static Type? ResultOf(MemberInfo member)
    {
        var type = member switch
        {
            MethodInfo method => method.ReturnType,
            PropertyInfo property => property.PropertyType,
            FieldInfo field => field.FieldType,
            _ => null,
        };
        return type is null or { IsPrimitive: true } or { ContainsGenericParameters: true } or { IsByRef: true } or { IsPointer: true }
            || type == typeof(void) || type == typeof(object) ? null : type;
    }

    private static HashSet<string> Words(IEnumerable<string> scripts, Regex pattern) =>
        [.. scripts.SelectMany(script => pattern.Matches(script)).Select(static found => found.Groups[1].Value)];

    [GeneratedRegex(@"[.:]([A-Za-z_]\w*)")]
    private static partial Regex Uses();

    [GeneratedRegex(@"\.(\w+)\s*(?:=[^=]|,)")]
    private static partial Regex Writes();

    [GeneratedRegex(@"\bCS\.(\w+)")]
    private static partial Regex Classes();

    [GeneratedRegex(@"\bCS\.(\w+)\(")]
    private static partial Regex Makes();

    [GeneratedRegex(@":(\w+)\(CS\.(\w+)")]
    private static partial Regex Choices();
}
