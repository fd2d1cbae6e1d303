using System.Collections;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Copies objects with their components. Lists, arrays and owned data are copied too; assets and other objects are shared.</summary>
public static class Copier
{
    /// <summary>Owned data as a template describes it. Each instance gets a new object from it.</summary>
    internal sealed record Draft(Type Type)
    {
        public List<(Member Member, object? Value)> Values { get; } = [];
    }

    internal sealed record DraftList(Type Type, Type Element)
    {
        public List<object?> Values { get; } = [];
    }

    /// <summary>
    /// Copies an object with its components and all below it. References within the copied tree lead to the copies, all others stay.
    /// The copy has the same parent, unless another is given, the same local pose, and the name with <see cref="Template.CopySuffix"/>.
    /// </summary>
    public static SceneObject Clone(this SceneObject original, SceneObject? parent = null)
    {
        // The copy would copy itself without end.
        original.ThrowIfAbove(parent);
        var copyOf = new Dictionary<object, object>();
        var copies = new List<(Component Original, Component Copy)>();
        var clone = CopyTree(original, parent ?? original.Parent, original.Name + Template.CopySuffix, active: false, copyOf, copies);
        foreach (var (source, copy) in copies)
        {
            foreach (var member in Member.Of(source.GetType()))
                member.Set(copy, Copy(member.Get(source), part => copyOf.GetValueOrDefault(part, part)));
        }
        clone.Active = original.Active;
        return clone;
    }

    internal static object? Copy(object? value, Func<object, object> translate)
    {
        switch (value)
        {
            case null or string:
                return value;
            case Draft draft:
                var data = Activator.CreateInstance(draft.Type)!;
                foreach (var (member, part) in draft.Values)
                    member.Set(data, Copy(part, translate));
                return data;
            case DraftList draft:
                return FillList(draft.Type, draft.Element, draft.Values, translate);
            case Array { Rank: 1 } array:
                return FillList(array.GetType(), array.GetType().GetElementType()!, array, translate);
            case IList list when list.GetType() is { IsGenericType: true } type && type.GetGenericTypeDefinition() == typeof(List<>):
                return FillList(type, type.GetGenericArguments()[0], list, translate);
            default:
                return value.GetType().IsDefined(typeof(OwnedDataAttribute), inherit: true) ? CopyData(value, translate) : translate(value);
        }
    }

    private static SceneObject CopyTree(SceneObject original, SceneObject? parent, string name, bool active, Dictionary<object, object> copyOf, List<(Component, Component)> copies)
    {
        var copy = new SceneObject(name, parent, active) { Layer = original.Layer };
        copy.Transform.LocalPose = original.Transform.LocalPose;
        copyOf[original] = copy;
        copyOf[original.Transform] = copy.Transform;
        foreach (var component in original.Components)
        {
            var copiedComponent = copy.Add(component.GetType());
            copyOf[component] = copiedComponent;
            copies.Add((component, copiedComponent));
        }
        foreach (var child in original.Children)
            CopyTree(child, copy, child.Name, child.Active, copyOf, copies);
        return copy;
    }

    private static object CopyData(object data, Func<object, object> translate)
    {
        var copy = Activator.CreateInstance(data.GetType())!;
        foreach (var member in Member.Of(data.GetType()))
            member.Set(copy, Copy(member.Get(data), translate));
        return copy;
    }

    private static object FillList(Type type, Type element, ICollection values, Func<object, object> translate)
    {
        var list = type.IsArray ? Array.CreateInstance(element, values.Count) : (IList)Activator.CreateInstance(type)!;
        var index = 0;
        foreach (var value in values)
        {
            var copy = Copy(value, translate);
            if (type.IsArray)
                list[index++] = copy;
            else
                list.Add(copy);
        }
        return list;
    }
}
