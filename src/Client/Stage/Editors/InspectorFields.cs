using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using ImGuiNET;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// Draws a field for each public member of a component. Assets and templates are chosen by their paths, as in templates. If a member holds
/// an object, that is made from the template and kept inactive.
/// </summary>
internal sealed class InspectorFields
{
    private const int LongestText = 256;

    private readonly Dictionary<uint, string> _drafts = [];
    private SceneObject? _instances;

    public void Draw(Component component)
    {
        ImGui.PushID(component.GetHashCode());
        foreach (var member in Member.Of(component.GetType()))
        {
            if (!TryGet(member, component, out var value))
                continue;
            if (Edit(member.Name, member.Type, ref value))
                TrySet(member, component, value);
        }
        ImGui.PopID();
    }

    /// <summary>Returns true when the text was changed and the field is left: half a path would be wrong.</summary>
    public bool Text(string label, ref string text)
    {
        var field = ImGui.GetID(label);
        var isDraft = _drafts.TryGetValue(field, out var draft);
        var shown = Panels.Write(draft ?? text);
        ImGui.InputText(Panels.Write(label), ref shown, LongestText);
        if (ImGui.IsItemActive())
            _drafts[field] = shown;
        else
            _drafts.Remove(field);
        if (!isDraft || ImGui.IsItemActive() || shown == text)
            return false;
        text = shown;
        return true;
    }

    /// <summary>Lets authors type numbers with a comma. ImGui leaves it out, so that 7,5 would be 75.</summary>
    public void AcceptCommas()
    {
        // In a text field, a comma stays a comma.
        if (_drafts.Count > 0)
            return;
        var typed = ImGui.GetIO().InputQueueCharacters;
        for (var i = 0; i < typed.Size; i++)
        {
            if (typed[i] == ',')
                typed[i] = '.';
        }
    }

    private bool Edit(string label, Type type, ref object? value)
    {
        switch (value)
        {
            case bool yes:
                return ImGui.Checkbox(label, ref yes) & Assign(yes, ref value);
            case int number:
                return ImGui.DragInt(label, ref number, 0.1f) & Assign(number, ref value);
            case float number:
                return ImGui.DragFloat(label, ref number, 0.02f) & Assign(number, ref value);
            case Vector2 vector:
                return ImGui.DragFloat2(label, ref vector, 0.02f) & Assign(vector, ref value);
            case Vector3 vector:
                return ImGui.DragFloat3(label, ref vector, 0.02f) & Assign(vector, ref value);
            case Vector4 vector:
                return ImGui.DragFloat4(label, ref vector, 0.02f) & Assign(vector, ref value);
            case Color color:
                var parts = new Vector4(color.R, color.G, color.B, color.A);
                return ImGui.ColorEdit4(label, ref parts) & Assign(new Color(parts.X, parts.Y, parts.Z, parts.W), ref value);
            case Enum:
                return EditEnum(label, type, ref value);
            case string text:
                return EditText(label, ref text) & Assign(text, ref value);
            case IList list:
                EditList(label, list);
                return false;
        }
        return type.IsAssignableTo(typeof(EngineObject)) && EditObject(label, type, ref value);
    }

    private static bool EditEnum(string label, Type type, ref object? value)
    {
        var names = Enum.GetNames(type);
        var chosen = Array.IndexOf(names, value!.ToString());
        if (!ImGui.Combo(label, ref chosen, names, names.Length))
            return false;
        value = Enum.Parse(type, names[chosen]);
        return true;
    }

    /// <summary>Shows the long paths of stage files as the paths of their templates.</summary>
    private bool EditText(string label, ref string text)
    {
        var isPath = text.StartsWith(StoredPath.Prefix, StringComparison.Ordinal) && StoredPath.TemplateOf(text) is not null;
        var shown = isPath ? StoredPath.TemplateOf(text)! : text;
        if (!Text(label, ref shown))
            return false;
        text = isPath && shown != "" ? StoredPath.Of(shown) : shown;
        return true;
    }

    private void EditList(string label, IList list)
    {
        if (list.GetType().GetInterfaces().FirstOrDefault(static face => face.IsGenericType && face.GetGenericTypeDefinition() == typeof(IList<>)) is not { } known
            || !ImGui.TreeNode($"{label} ({list.Count.ToString(CultureInfo.InvariantCulture)})###{label}"))
            return;
        for (var i = 0; i < list.Count; i++)
        {
            var item = list[i];
            if (Edit($"{i}", known.GenericTypeArguments[0], ref item) && !list.IsReadOnly)
                list[i] = item;
        }
        ImGui.TreePop();
    }

    /// <summary>Edits an asset or an object by its path. An empty path sets null.</summary>
    private bool EditObject(string label, Type type, ref object? value)
    {
        var path = (value as EngineObject).Alive()?.Name ?? "";
        if (!Text(label, ref path))
            return false;
        value = path == "" ? null : Find(type, path);
        return path == "" || value is not null;
    }

    private object? Find(Type type, string path)
    {
        if (type.IsAssignableTo(typeof(Asset)))
            return ResourceManager.Instance?.GetResourceByType<Asset>(path) is { } asset && type.IsInstanceOfType(asset) ? asset : null;
        if (MakeObject(path) is not { } made)
            return null;
        return type == typeof(SceneObject) ? made : type == typeof(Transform) ? made.Transform : made.GetAllBelow<Component>(includeInactive: true).Find(type.IsInstanceOfType);
    }

    /// <summary>Makes an object from a template. The path may end with the name of one of the template's objects.</summary>
    private SceneObject? MakeObject(string path)
    {
        _instances = _instances.Alive() ?? new SceneObject("Templates") { Active = false };
        if (ResourceManager.Instance!.GetResourceByType<Template>(path, silent: true) is { } whole)
        {
            var made = whole.Instantiate(_instances);
            made.Name = whole.Name;
            return made;
        }
        var end = Math.Max(0, path.LastIndexOf('/'));
        return ResourceManager.Instance.GetResourceByType<Template>(path[..end])?.Instantiate(_instances).Child(path[(end + 1)..]);
    }

    private static bool Assign(object changed, ref object? value)
    {
        value = changed;
        return true;
    }

    // A member may throw, and an exception in the middle of a panel would leave the library in disorder.
    private static bool TryGet(Member member, Component component, out object? value)
    {
        value = null;
        try
        {
            value = member.Get(component);
            return true;
        }
        catch (TargetInvocationException)
        {
            return false;
        }
    }

    private static void TrySet(Member member, Component component, object? value)
    {
        try
        {
            member.Set(component, value);
        }
        catch (TargetInvocationException error)
        {
            GameDebug.LogWarning("Edit", error.InnerException!.Message);
        }
    }
}
