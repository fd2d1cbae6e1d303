using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Shows a mesh: solid and with depth, or in the common order of blended things, as its shader says.</summary>
public class MeshRenderer : Renderer
{
    private static readonly Material _solid = new(Shader.Solid) { Name = "Solid" };

    /// <summary><see cref="Mesh.Quad"/> as sprites are drawn: many of them together.</summary>
    private static readonly QuadBatch _quad = MakeQuad();

    public Mesh? Mesh { get; set; }

    /// <summary>Which light map of the surroundings lies over it; −1 for none.</summary>
    public int LightMapIndex { get; set; } = -1;

    /// <summary>Its part of that light map: a factor on the mesh's light coordinates, then what is added to them.</summary>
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
