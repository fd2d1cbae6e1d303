using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Scene;

/// <summary>Sets the sorting order of all renderers below its object once, by their depth: the farthest is drawn first.</summary>
public sealed class SceneResort : Component
{
    /// <summary>The sorting order of the farthest renderer. Once all have theirs, it is the next free number.</summary>
    public int m_startOrder;

    /// <summary>Adds the average depth of a mesh's vertices to that of its object.</summary>
    public bool m_useVertex;

    protected override void OnCreated()
    {
        foreach (var renderer in Owner.GetAllBelow<Renderer>().OrderByDescending(DepthOf))
            renderer.SortingOrder = m_startOrder++;
    }

    private float DepthOf(Renderer renderer)
    {
        var depth = renderer.Transform.Position.Z;
        return m_useVertex && renderer is MeshRenderer { Mesh.Vertices: { Length: > 0 } vertices }
            ? depth + vertices.Average(vertex => vertex.Z)
            : depth;
    }
}
