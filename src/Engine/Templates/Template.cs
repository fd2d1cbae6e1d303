/*
 * Turns a parsed tree of nodes into a plan from which instances are made without looking up names
 * again. The constructor first lists all objects and their components, then builds the member
 * values, because a value may refer to an object that comes later in the tree. References are kept
 * as indices into that list, and owned data and lists as drafts. Instantiate creates objects and
 * components in the same order, so the indices fit, then sets the members, where Fresh and Copier
 * replace references and drafts with the instance's own objects.
 */
using System.Collections;
using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Templates;

/// <summary>
/// A tree of objects of which any number of instances can be made. All names and values are looked up once, when the template is built;
/// lists, curves and owned data are copied for each instance.
/// </summary>
public sealed class Template : Asset
{
    /// <summary>Added to the name of each instance. Remove as many characters to get the template's name.</summary>
    public const string CopySuffix = "(Clone)";

    /// <summary>A reference to one of the template's own objects, by index, or to a component of that object.</summary>
    private readonly record struct Reference(int ObjectIndex, int Component)
    {
        /// <summary>
        /// Both are negative, so that they can't collide with a component's index, which counts
        /// from 0.
        /// </summary>
        public const int Itself = -1;
        public const int ItsTransform = -2;
    }

    /// <summary>
    /// A ready value is set as it is in each instance; any other goes through Fresh first.
    /// </summary>
    private readonly record struct Setting(Member Member, object? Value, bool Ready);

    private sealed record ComponentPlan(Type Type, List<Setting> Settings);

    /// <summary>
    /// Parent is an index into _objects, or -1 for the root. It is smaller than the object's own
    /// index, so going through the list in order meets parents first.
    /// </summary>
    private sealed record ObjectPlan(string Name, int Parent, int Layer, bool Active, Pose Pose, List<ComponentPlan> Components);

    private readonly List<ObjectPlan> _objects = [];
    private readonly string _file;
    private readonly Func<string, Type, EngineObject?> _asset;

    /// <param name="file">Named in error messages.</param>
    /// <param name="asset">Finds the asset with a path and class; null when there is none.</param>
    /// <exception cref="TemplateException">There is no such class, member or value.</exception>
    public Template(TemplateNode root, string file, Func<string, Type, EngineObject?> asset)
    {
        // Both fields must be set before planning starts: Wrong needs the file name, and Build the
        // asset lookup.
        _file = file;
        _asset = asset;
        Name = root.Name;
        var nodes = new List<TemplateNode>();
        Plan(root, -1, nodes);
        // Plan adds to nodes and _objects together, so the same index means the same object in
        // both, and likewise for their components.
        for (var i = 0; i < nodes.Count; i++)
        {
            for (var j = 0; j < nodes[i].Components.Count; j++)
                PlanMembers(nodes[i].Components[j], _objects[i].Components[j], i);
        }
    }

    /// <summary>Whether any of the template's objects has such a component.</summary>
    public bool Has(Type component) => _objects.Exists(plan => plan.Components.Exists(part => part.Type.IsAssignableTo(component)));

    /// <summary>Makes an instance below the parent, in the pose that the template gives it.</summary>
    public SceneObject Instantiate(SceneObject? parent = null) => Instantiate(parent, null);

    /// <summary>Makes an instance at a position in the world.</summary>
    public SceneObject Instantiate(Vector3 position, Quaternion rotation, SceneObject? parent = null) =>
        Instantiate(parent, (position, rotation));

    /// <summary>
    /// Creates all objects and components before setting any member, since a member may refer to a
    /// component of a later object.
    /// </summary>
    private SceneObject Instantiate(SceneObject? parent, (Vector3 Position, Quaternion Rotation)? pose)
    {
        var objects = new SceneObject[_objects.Count];
        var components = new Component[_objects.Count][];
        for (var i = 0; i < objects.Length; i++)
        {
            var plan = _objects[i];
            // The root stays inactive until all members are set, so that creation callbacks see the complete tree.
            objects[i] = i == 0
                ? new SceneObject(plan.Name + CopySuffix, parent, active: false)
                : new SceneObject(plan.Name, objects[plan.Parent], plan.Active);
            objects[i].Layer = plan.Layer;
            objects[i].Transform.LocalPose = plan.Pose;
            components[i] = new Component[plan.Components.Count];
            for (var j = 0; j < components[i].Length; j++)
                components[i][j] = objects[i].Add(plan.Components[j].Type);
        }
        // Without a given pose the pattern doesn't match. This has to follow the assignment of
        // LocalPose, which would overwrite it; the template's scale stays.
        if (pose is var (position, rotation))
        {
            objects[0].Transform.Position = position;
            objects[0].Transform.Rotation = rotation;
        }
        for (var i = 0; i < objects.Length; i++)
        {
            for (var j = 0; j < components[i].Length; j++)
            {
                // Members are set in the order of the plan, so a property setter that depends on
                // another member sees it only if that one came earlier.
                foreach (var setting in _objects[i].Components[j].Settings)
                    setting.Member.Set(components[i][j], setting.Ready ? setting.Value : Fresh(setting.Value, objects, components));
            }
        }
        objects[0].Active = _objects[0].Active;
        return objects[0];
    }

    /// <summary>
    /// Copier walks through drafts and lists and calls the function for the parts that it doesn't
    /// copy itself. References become this instance's objects, and other parts, such as assets, are
    /// shared.
    /// </summary>
    private static object? Fresh(object? value, SceneObject[] objects, Component[][] components) => Copier.Copy(value, part => part switch
    {
        Reference { Component: Reference.ItsTransform } reference => objects[reference.ObjectIndex].Transform,
        Reference { Component: Reference.Itself } reference => objects[reference.ObjectIndex],
        Reference reference => components[reference.ObjectIndex][reference.Component],
        _ => part,
    });

    /// <summary>
    /// Adds a node and then everything below it, depth first: a root with children A and B, where A
    /// has a child C, gives root 0, A 1, C 2 and B 3.
    /// </summary>
    private void Plan(TemplateNode node, int parent, List<TemplateNode> nodes)
    {
        // An object starts with its parent's layer, which a setting of its own can replace. The
        // parent is already planned, so its final layer is known.
        var (layer, active, pose) = (parent < 0 ? 0 : _objects[parent].Layer, true, Pose.Origin);
        foreach (var (name, value) in node.Settings)
        {
            switch (name)
            {
                case "layer":
                    layer = Layers.Find(value.Text ?? "");
                    if (layer < 0)
                        throw Wrong(value.Line, $"there is no layer \"{value.Text}\"");
                    break;
                case "active":
                    active = Parse<bool>(value);
                    break;
                case "at":
                    pose = pose with { Position = Parse<Vector3>(value) };
                    break;
                case "turn":
                    pose = pose with { Rotation = Parse<Quaternion>(value) };
                    break;
                case "scale":
                    pose = pose with { Scale = Parse<Vector3>(value) };
                    break;
                default:
                    throw Wrong(value.Line, $"an object has no \"{name}\": layer, active, at, turn, scale");
            }
        }
        // Taken before the object is added, when the count equals the index that it will get. The
        // children need it as their parent.
        var own = _objects.Count;
        nodes.Add(node);
        _objects.Add(new(node.Name, parent, layer, active, pose, node.Components.ConvertAll(component =>
            new ComponentPlan(ComponentTypes.Find(component.Type) ?? throw Wrong(component.Line, $"there is no component {component.Type}"), []))));
        foreach (var child in node.Children)
            Plan(child, own, nodes);
    }

    private void PlanMembers(TemplateComponent component, ComponentPlan plan, int objectIndex)
    {
        foreach (var (name, source) in component.Members)
        {
            var member = FindMember(plan.Type, name, source.Line);
            var value = Build(member.Type, source, objectIndex);
            // Reference is a struct, so it has to be excluded from the value types; it would
            // otherwise be passed to the member itself.
            plan.Settings.Add(new(member, value, Ready: value is null or string or ValueType and not Reference or EngineObject));
        }
    }

    /// <summary>
    /// The order of the cases matters: nested members and lists come first, then "none", then
    /// objects of the tree, then assets, and plain values last.
    /// </summary>
    private object? Build(Type type, TemplateValue source, int objectIndex)
    {
        if (source.Members is not null)
            return BuildData(type, source, objectIndex);
        // A text can also stand for a list without items. Items is then null, and BuildList makes
        // an empty list.
        if (source.Items is not null || (ElementOf(type) is not null && source.Text == ""))
            return BuildList(type, source, objectIndex);
        var text = source.Text!;
        // For a string member "none" is ordinary text, and for a plain int it fails to parse
        // further down; an int? gets null.
        if (text == "none" && MayBeNone(type))
            return null;
        // Interfaces are looked up among the components, so a member can ask for any component
        // that implements one.
        if (type == typeof(SceneObject) || type == typeof(Transform) || type.IsAssignableTo(typeof(Component)) || (type.IsInterface && ElementOf(type) is null))
            return Find(type, text, objectIndex) ?? throw Wrong(source.Line, $"no {type.Name} is reached by \"{text}\" from here");
        // Such a member takes both objects and assets. The tree comes first, so an object reached
        // by this text hides an asset of the same name.
        if (type == typeof(EngineObject) && Find(typeof(SceneObject), text, objectIndex) is { } below)
            return below;
        if (type.IsAssignableTo(typeof(EngineObject)))
            return _asset(text, type);
        return ValueText.TryParse(type, text, out var value) ? value : throw Wrong(source.Line, $"\"{text}\" is no {ValueText.Describe(type)}");
    }

    private object BuildData(Type type, TemplateValue source, int objectIndex)
    {
        if (!type.IsDefined(typeof(OwnedDataAttribute), inherit: true))
            throw Wrong(source.Line, $"{type.Name} takes no members of its own");
        // Only a description: Copier creates a new object from it for each instance, so that
        // instances don't share data.
        var data = new Copier.Draft(type);
        foreach (var (name, value) in source.Members!)
        {
            var member = FindMember(type, name, value.Line);
            data.Values.Add((member, Build(member.Type, value, objectIndex)));
        }
        return data;
    }

    private object BuildList(Type type, TemplateValue source, int objectIndex)
    {
        var element = ElementOf(type) ?? throw Wrong(source.Line, $"{type.Name} is no list");
        var items = new Copier.DraftList(type, element);
        foreach (var item in source.Items ?? [])
            items.Values.Add(Build(element, item, objectIndex));
        return items;
    }

    /// <summary>
    /// Finds the object or component that a path leads to. The path may start at the component's own object, or else at any one above it: the
    /// nearest that fits counts. "." is the object itself, ".." the one above it; objects above can also be named directly.
    /// </summary>
    private object? Find(Type type, string path, int objectIndex)
    {
        // An object that fits the path but lacks the component doesn't end the search. With "."
        // and a component type that only the grandparent has, both lower objects are passed over
        // and the grandparent's component is found.
        for (var from = objectIndex; from >= 0; from = _objects[from].Parent)
        {
            // A child with the name is preferred to the object itself; the object's own name is
            // compared only when the walk fails.
            var found = path == "." ? from : Walk(from, path);
            if (found < 0 && path == _objects[from].Name)
                found = from;
            if (found < 0)
                continue;
            if (type == typeof(SceneObject))
                return new Reference(found, Reference.Itself);
            if (type == typeof(Transform))
                return new Reference(found, Reference.ItsTransform);
            // Derived classes fit too, and the first component that fits is taken.
            var component = _objects[found].Components.FindIndex(plan => plan.Type.IsAssignableTo(type));
            if (component >= 0)
                return new Reference(found, component);
        }
        return null;
    }

    /// <summary>
    /// Follows a path step by step and gives the index of its last object, or -1. From a hand,
    /// "../head" leads to the parent and then to its first child called head.
    /// </summary>
    private int Walk(int from, string path)
    {
        foreach (var name in path.Split('/'))
        {
            from = name == ".." ? _objects[from].Parent : _objects.FindIndex(plan => plan.Parent == from && plan.Name == name);
            // Must end here: the root's parent is -1, so a further name would be compared with the
            // root.
            if (from < 0)
                return -1;
        }
        return from;
    }

    private Member FindMember(Type type, string name, int line) =>
        Member.Find(type, name) ?? throw Wrong(line, $"{type.Name} has no \"{name}\" to set");

    private T Parse<T>(TemplateValue value) =>
        value.Text is not null && ValueText.TryParse(typeof(T), value.Text, out var parsed) ? (T)parsed! : throw Wrong(value.Line, $"\"{value.Text}\" is no {ValueText.Describe(typeof(T))}");

    /// <summary>
    /// Strings are excluded, so that they can hold the word "none".
    /// </summary>
    private static bool MayBeNone(Type type) => type != typeof(string) && (!type.IsValueType || Nullable.GetUnderlyingType(type) is not null);

    /// <summary>
    /// The type of a list's items: int for both int[] and List&lt;int&gt;. Null means that the type
    /// isn't treated as a list.
    /// </summary>
    private static Type? ElementOf(Type type) =>
        type.IsArray ? type.GetElementType()
        : type.IsGenericType && type.IsAssignableTo(typeof(IList)) ? type.GetGenericArguments()[0]
        : null;

    /// <summary>
    /// Returns the exception instead of throwing it, so that callers can write "?? throw" within an
    /// expression.
    /// </summary>
    private TemplateException Wrong(int line, string message) => new(_file, line, message);
}
