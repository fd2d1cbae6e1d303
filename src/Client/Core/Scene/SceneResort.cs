using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Scene;

/// <summary>Numbers the renderers below it once, the farthest first, so that they cover each other by depth.</summary>
public sealed class SceneResort : Component
{
    /// <summary>The order of the farthest; afterwards the next free one.</summary>
    public int m_startOrder;

    /// <summary>Adds the middle depth of a mesh's corners to that of its object.</summary>
    public bool m_useVertex;

    protected override void OnCreated()
    {
        foreach (var renderer in Owner.GetAllBelow<Renderer>().OrderByDescending(DepthOf))
            renderer.SortingOrder = m_startOrder++;
    }

    private float DepthOf(Renderer renderer)
    {
        var depth = renderer.Transform.Position.Z;
        return m_useVertex && renderer is MeshRenderer { Mesh.Vertices: { Length: > 0 } corners }
            ? depth + corners.Average(corner => corner.Z)
            : depth;
    }
}
