using System.Numerics;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using Zvk.Engine.Graphics;
using Color = Zvk.Engine.Objects.Color;
using Mesh = Zvk.Engine.Graphics.Mesh;

namespace Zvk.Packer;

/// <summary>
/// A model as modelling programs save it (.glb). All that stands in the file's scene becomes one mesh; materials and pictures
/// are the game's own, so those in the file are left out.
/// </summary>
internal sealed class Model
{
    private readonly List<Vector3> _vertices = [];
    private readonly List<Vector3> _normals = [];
    private readonly List<Vector2> _uvs = [];
    private readonly List<Vector2> _lightUvs = [];
    private readonly List<Color32> _colors = [];
    private readonly List<int> _triangles = [];
    private readonly List<BoneWeights> _weights = [];
    private readonly List<(Node Node, Matrix4x4 BindPose)> _bones = [];

    public Model(string file)
    {
        Scene = Load(file);
        var nodes = Node.Flatten(Scene).Where(static node => node.Mesh is not null).ToArray();
        var hasBones = Array.Exists(nodes, static node => node.Skin is not null);
        foreach (var node in nodes)
        {
            // Bones alone say where their corners stand. What has none of its own in such a model hangs on its node.
            var first = _bones.Count;
            if (node.Skin is { } skin)
                _bones.AddRange(Enumerable.Range(0, skin.JointsCount).Select(joint => (skin.Joints[joint], Mirror(skin.InverseBindMatrices[joint]))));
            else if (hasBones)
                _bones.Add((node, Mirror(Matrix4x4.Invert(node.WorldMatrix, out var back) ? back : Matrix4x4.Identity)));
            foreach (var part in node.Mesh.Primitives)
            {
                Add(part, node.Skin is null ? node.WorldMatrix : Matrix4x4.Identity);
                if (node.Skin is not null)
                    AddWeights(part, first);
                else if (hasBones)
                    _weights.AddRange(Enumerable.Repeat(new BoneWeights((ushort)first, 0, 0, 0, Vector4.UnitX), _vertices.Count - _weights.Count));
            }
        }
        if (_triangles.Count == 0)
            throw new Mistake(file, 1, "the model shows nothing");
        Material = nodes[0].Mesh.Primitives[0].Material?.Name;
        Mesh = new()
        {
            Vertices = [.. _vertices],
            Normals = [.. _normals],
            Uvs = [.. _uvs],
            LightUvs = [.. _lightUvs],
            Colors = [.. _colors],
            Triangles = [.. _triangles],
            BoneWeights = [.. _weights],
            BindPoses = [.. _bones.Select(static bone => bone.BindPose)],
        };
    }

    public Mesh Mesh { get; }

    public Scene Scene { get; }

    /// <summary>The name of the first one.</summary>
    public string? Material { get; }

    /// <summary>In the order in which the mesh counts them; none in a model that keeps its form.</summary>
    public IEnumerable<Node> Bones => _bones.Select(static bone => bone.Node);

    /// <summary>There z comes out of the picture.</summary>
    public static Vector3 Mirror(Vector3 place) => place with { Z = -place.Z };

    public static Quaternion Mirror(Quaternion turn) => new(-turn.X, -turn.Y, turn.Z, turn.W);

    private static Matrix4x4 Mirror(Matrix4x4 way) => Matrix4x4.CreateScale(1, 1, -1) * way * Matrix4x4.CreateScale(1, 1, -1);

    private static Scene Load(string file)
    {
        try
        {
            // Programs round weights, and some leave their sum to others.
            return ModelRoot.Load(file, ValidationMode.TryFix).DefaultScene ?? throw new Mistake(file, 1, "the model has no scene");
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
            _normals.Add(normals is null ? -Vector3.UnitZ : Vector3.Normalize(Mirror(Vector3.TransformNormal(normals[i], world))));
            _uvs.Add(uvs is null ? default : Flip(uvs[i]));
            _lightUvs.Add(lightUvs is null ? default : Flip(lightUvs[i]));
            _colors.Add(colors is null ? Color32.White : new Color(colors[i].X, colors[i].Y, colors[i].Z, colors[i].W));
        }
        foreach (var (a, b, c) in part.GetTriangleIndices())
            _triangles.AddRange([first + a, first + c, first + b]);
    }

    /// <param name="first">Where the bones of this part begin among all.</param>
    private void AddWeights(MeshPrimitive part, int first)
    {
        var sets = Enumerable.Range(0, 8)
            .Select(set => (Bones: part.GetVertexAccessor($"JOINTS_{set}")?.AsVector4Array(), Shares: part.GetVertexAccessor($"WEIGHTS_{set}")?.AsVector4Array()))
            .TakeWhile(static set => set is { Bones: not null, Shares: not null }).ToArray();
        var corners = part.GetVertexAccessor("POSITION").Count;
        for (var corner = 0; corner < corners; corner++)
        {
            var held = new List<(int Bone, float Share)>();
            foreach (var (bones, shares) in sets)
            {
                for (var i = 0; i < 4; i++)
                    held.Add(((int)bones![corner][i], shares![corner][i]));
            }
            held.RemoveAll(static bone => !(bone.Share > 0));
            _weights.Add(Strongest(held, first));
        }
    }

    /// <summary>Four at the most, and together they hold the corner.</summary>
    private static BoneWeights Strongest(List<(int Bone, float Share)> held, int first)
    {
        held.Sort(static (one, other) => other.Share.CompareTo(one.Share));
        while (held.Count < 4)
            held.Add((0, 0));
        var shares = new Vector4(held[0].Share, held[1].Share, held[2].Share, held[3].Share);
        return new(Number(0), Number(1), Number(2), Number(3), shares / Vector4.Dot(shares, Vector4.One));

        ushort Number(int place) => (ushort)(first + held[place].Bone);
    }

    /// <summary>There pictures begin at the top.</summary>
    private static Vector2 Flip(Vector2 uv) => uv with { Y = 1 - uv.Y };
}
