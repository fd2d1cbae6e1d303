/*
 * Gathers everything a model's default scene shows into one mesh. Read walks the flattened nodes
 * and hands each primitive, with its node's world matrix, to Add, which appends it to the lists
 * and converts it to the game's axes and picture origin. The lists belong to one Models instance
 * and so to one Read: they start empty, and are copied into the mesh at the end.
 */
using System.Numerics;
using SharpGLTF.Schema2;
using Zvk.Engine.Graphics;
using Color = Zvk.Engine.Objects.Color;
using Mesh = Zvk.Engine.Graphics.Mesh;

namespace Zvk.Packer;

/// <summary>
/// Models as modelling programs save them (.glb). All that stands in the file's scene becomes one mesh; materials and pictures
/// are the game's own, so those in the file are left out.
/// </summary>
public sealed class Models
{
    /// <summary>
    /// Entry i of each of the five vertex lists describes the same vertex, so Add has to append to
    /// all five, with a default where the model lacks the data.
    /// </summary>
    private readonly List<Vector3> _vertices = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Vector2> _uvs = [];
    private readonly List<Vector2> _lightUvs = [];
    private readonly List<Color32> _colors = [];
    private readonly List<int> _triangles = [];

    private Models() { }

    public static Mesh Read(string file)
    {
        var models = new Models();
        foreach (var node in Node.Flatten(Load(file)))
        {
            foreach (var part in node.Mesh?.Primitives ?? [])
                models.Add(part, node.WorldMatrix);
        }
        if (models._triangles.Count == 0)
            throw new Mistake(file, 1, "the model shows nothing");
        return new()
        {
            Vertices = [.. models._vertices],
            Normals = [.. models._normals],
            Uvs = [.. models._uvs],
            LightUvs = [.. models._lightUvs],
            Colors = [.. models._colors],
            Triangles = [.. models._triangles],
        };
    }

    /// <summary>
    /// The filter lets the Mistake about a missing scene through; otherwise it would be reported as
    /// an unreadable model.
    /// </summary>
    private static Scene Load(string file)
    {
        try
        {
            return ModelRoot.Load(file).DefaultScene ?? throw new Mistake(file, 1, "the model has no scene");
        }
        catch (Exception error) when (error is not Mistake)
        {
            // Its reader has many ways to say that it can't read something.
            throw new Mistake(file, 1, $"this is no model: {error.Message.Split('\n')[0]}");
        }
    }

    private void Add(MeshPrimitive part, Matrix4x4 world)
    {
        var places = part.GetVertexAccessor("POSITION").AsVector3Array();
        var normals = part.GetVertexAccessor("NORMAL")?.AsVector3Array();
        var uvs = part.GetVertexAccessor("TEXCOORD_0")?.AsVector2Array();
        var lightUvs = part.GetVertexAccessor("TEXCOORD_1")?.AsVector2Array() ?? uvs;
        var colors = part.GetVertexAccessor("COLOR_0")?.AsColorArray();
        var first = _vertices.Count;
        for (var i = 0; i < places.Count; i++)
        {
            _vertices.Add(Mirror(Vector3.Transform(places[i], world)));
            // A scale in the world matrix changes a normal's length, hence the normalizing.
            _normals.Add(normals is null ? -Vector3.UnitZ : Vector3.Normalize(Mirror(Vector3.TransformNormal(normals[i], world))));
            _uvs.Add(uvs is null ? default : Flip(uvs[i]));
            _lightUvs.Add(lightUvs is null ? default : Flip(lightUvs[i]));
            _colors.Add(colors is null ? Color32.White : new Color(colors[i].X, colors[i].Y, colors[i].Z, colors[i].W));
        }
        // Indices count from the part's own first vertex. After 24 earlier vertices, triangle 0,
        // 1, 2 becomes 24, 26, 25: mirroring z reverses the winding, and swapping two corners
        // restores it.
        foreach (var (a, b, c) in part.GetTriangleIndices())
            _triangles.AddRange([first + a, first + c, first + b]);
    }

    /// <summary>There z comes out of the picture.</summary>
    private static Vector3 Mirror(Vector3 place) => place with { Z = -place.Z };

    /// <summary>There pictures begin at the top.</summary>
    private static Vector2 Flip(Vector2 uv) => uv with { Y = 1 - uv.Y };
}
