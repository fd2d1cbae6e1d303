using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Shows a mesh: solid and with depth, or in the common order of blended things, as its shader says.</summary>
public sealed class MeshRenderer : Renderer
{
    private static readonly Material _solid = new(Shader.Solid) { Name = "Solid" };

    public Mesh? Mesh { get; set; }

    private protected override Material DefaultMaterial => _solid;

    protected internal override void Draw(DrawList list)
    {
        if (Mesh.IsAlive() && Mesh.Triangles.Length > 0)
            list.Add(this, Mesh);
    }
}
