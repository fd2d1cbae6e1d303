using System.Numerics;
using System.Runtime.CompilerServices;
using ImGuiNET;
using Zvk.Client.Content;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Editors;

/// <summary>The panels of an editor with the tree of all objects, and with the place and the public members of the selected one.</summary>
public sealed class Inspector : Component
{
    private const float Left = 73, Width = 27, TreeHeight = 38;

    private readonly InspectorFields _fields = new();
    private string _template = "";
    private SceneObject? _next;

    public SceneObject? Chosen { get; private set; }

    /// <summary>Chooses an object as soon as the last one has taken what its author is still typing.</summary>
    public void Choose(SceneObject? obj) => _next = obj;

    protected override void OnStart()
    {
        Choose(Owner);
        Panels.Show(Draw);
    }

    protected override void OnDestroyed() => Panels.Hide(Draw);

    private void Draw()
    {
        Chosen = Chosen.Alive();
        Gui.Window(Left, TreeHeight, Width, 100 - TreeHeight, "属性", DrawChosen);
        Gui.Window(Left, 0, Width, TreeHeight, "物体", DrawTree);
        Chosen = _next;
    }

    private void DrawTree()
    {
        // A copy, since the list may change in the loop.
        foreach (var root in World.Roots.ToArray())
            DrawBranch(root);
    }

    private void DrawBranch(SceneObject obj)
    {
        var flags = ImGuiTreeNodeFlags.OpenOnArrow | ImGuiTreeNodeFlags.SpanAvailWidth
            | (obj == Chosen ? ImGuiTreeNodeFlags.Selected : 0) | (obj.Children.Count == 0 ? ImGuiTreeNodeFlags.Leaf : 0);
        var open = ImGui.TreeNodeEx($"{Panels.Write(obj.Name)}###{RuntimeHelpers.GetHashCode(obj)}", flags);
        if (ImGui.IsItemClicked())
            Choose(obj);
        if (!open)
            return;
        foreach (var child in obj.Children)
            DrawBranch(child);
        ImGui.TreePop();
    }

    private void DrawChosen()
    {
        _fields.AcceptCommas();
        // The parts of a stage come from its buttons. Its file can't contain others.
        if (Get<EditStage>() is null && _fields.Text("模板", ref _template))
            AddTemplate();
        if (Chosen is not { } obj)
            return;
        ImGui.Separator();
        // The outermost objects belong to the editor, which needs each of them once.
        ImGui.BeginDisabled(obj.Parent is null);
        if (ImGui.Button(Panels.Write("复制")))
            Duplicate(obj);
        ImGui.SameLine();
        if (ImGui.Button(Panels.Write("删除")))
        {
            Choose(obj.Parent);
            obj.Destroy();
        }
        ImGui.EndDisabled();
        DrawPlace(obj);
        foreach (var component in obj.Components.ToArray())
        {
            if (component != this && ImGui.CollapsingHeader($"{component.GetType().Name}###{RuntimeHelpers.GetHashCode(component)}", ImGuiTreeNodeFlags.DefaultOpen))
                _fields.Draw(component);
        }
    }

    private void DrawPlace(SceneObject obj)
    {
        var name = obj.Name;
        if (_fields.Text("名字", ref name))
            obj.Name = name;
        var active = obj.Active;
        if (ImGui.Checkbox(Panels.Write("显示"), ref active))
            obj.Active = active;
        var (position, angles, scale) = (obj.Transform.LocalPosition, obj.Transform.LocalEuler, obj.Transform.LocalScale);
        if (ImGui.DragFloat3(Panels.Write("位置"), ref position, 0.02f))
            obj.Transform.LocalPosition = position;
        if (ImGui.DragFloat3(Panels.Write("旋转"), ref angles, 0.5f))
            obj.Transform.LocalEuler = angles;
        if (ImGui.DragFloat3(Panels.Write("缩放"), ref scale, 0.01f))
            obj.Transform.LocalScale = scale;
    }

    /// <summary>Makes a template a piece of the edited scene, or else puts it below the chosen object, and chooses it.</summary>
    private void AddTemplate()
    {
        if (ResourceManager.Instance?.InstantiateTemplate(_template, Vector3.Zero, Quaternion.Identity) is not { } instance)
            return;
        instance.SetParent(Get<EditScene>() is { } scene ? World.Find(scene.sceneName) : Chosen, keepWorldPose: false);
        Choose(instance);
    }

    /// <summary>The copy stands a step aside, where it can be seen.</summary>
    private void Duplicate(SceneObject obj)
    {
        var copy = obj.Clone();
        copy.Name = obj.Name;
        copy.Transform.LocalPosition += Vector3.UnitX;
        Choose(copy);
    }
}
