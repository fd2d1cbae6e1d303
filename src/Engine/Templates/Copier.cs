using System.Collections;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>Copies what belongs to one component: lists, arrays and owned data, down to what others own too.</summary>
public static class Copier
{
    /// <summary>Owned data as a template describes it, made anew for each instance.</summary>
    internal sealed record Draft(Type Type)
    {
        public List<(Member Member, object? Value)> Values { get; } = [];
    }

    internal sealed record DraftList(Type Type, Type Element)
    {
        public List<object?> Values { get; } = [];
    }

    /// <summary>
    /// A copy of the tree with its components. References inside it lead into the copy, all others stay.
    /// The copy has the same parent and local place, and the name with <see cref="Template.CopySuffix"/>.
    /// </summary>
    public static SceneObject Clone(this SceneObject original, SceneObject? parent = null)
    {
        var twins = new Dictionary<object, object>();
        var copies = new List<(Component Original, Component Copy)>();
        var clone = CopyTree(original, parent ?? original.Parent, original.Name + Template.CopySuffix, active: false, twins, copies);
        foreach (var (source, copy) in copies)
        {
            foreach (var member in Member.Of(source.GetType()))
                member.Set(copy, Copy(member.Get(source), part => twins.GetValueOrDefault(part, part)));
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

    private static SceneObject CopyTree(SceneObject original, SceneObject? parent, string name, bool active, Dictionary<object, object> twins, List<(Component, Component)> copies)
    {
        var copy = new SceneObject(name, parent, active) { Layer = original.Layer };
        copy.Transform.LocalPose = original.Transform.LocalPose;
        twins[original] = copy;
        twins[original.Transform] = copy.Transform;
        foreach (var component in original.Components)
        {
            var twin = copy.Add(component.GetType());
            twins[component] = twin;
            copies.Add((component, twin));
        }
        foreach (var child in original.Children)
            CopyTree(child, copy, child.Name, child.Active, twins, copies);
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
