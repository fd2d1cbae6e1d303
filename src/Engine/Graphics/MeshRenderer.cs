using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Draws a mesh. Its shader decides whether it is opaque, with depth, or blended and sorted like all other renderers.</summary>
public class MeshRenderer : Renderer
{
    private static readonly Material _solid = new(Shader.Solid) { Name = "Solid" };

    /// <summary>What is drawn for <see cref="Mesh.Quad"/>, so that many of them can share a draw call.</summary>
    private static readonly QuadBatch _quad = MakeQuad();

    public Mesh? Mesh { get; set; }

    /// <summary>The index of its light map in the surroundings; −1 for none.</summary>
    public int LightMapIndex { get; set; } = -1;

    /// <summary>The mesh's part of its light map: the scale (x, y) and the offset (z, w) of its light coordinates.</summary>
    public Vector4 LightMapArea { get; set; } = new(1, 1, 0, 0);

    private protected override Material DefaultMaterial => _solid;

    protected internal override void Draw(DrawList list)
    {
        if (Mesh == Mesh.Quad && UsedMaterial.Shader.IsFlat)
            list.Add(this, _quad);
        else if (Mesh.IsAlive() && Mesh.Triangles.Length > 0)
            list.Add(this, Mesh);
    }

    private static QuadBatch MakeQuad()
    {
        var quad = new QuadBatch();
        quad.Add(new(-0.5f, -0.5f, 1, 1), new(0, 0, 1, 1), Color32.White);
        return quad;
    }
}
