using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Draws a mesh that follows its bones. Bones are ordinary objects: clips, scripts and physics can move them. The vertices are calculated only
/// if a bone has moved and a camera sees the mesh.
/// </summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    /// <summary>The mesh in the current pose of its bones, in the space of this object.</summary>
    private readonly Mesh _posed = new();

    private Mesh? _source;
    private int _version;

    // For each bone: the matrix from the mesh's space to that of this object, and the box around the bone's vertices in the mesh.
    // Empty for a mesh without bones, which is drawn like any other.
    private Matrix4x4[] _matrices = [];
    private Bounds?[] _boxes = [];
    private Bounds _bounds;
    private bool _isPosed;

    /// <summary>In the order of the mesh's bind poses. Vertices of missing or destroyed bones follow the root bone.</summary>
    public List<Transform?> Bones { get; set => field = value ?? []; } = [];

    /// <summary>The bone that carries the others.</summary>
    public Transform? RootBone { get; set; }

    protected internal override void Draw(DrawList list)
    {
        var mesh = Mesh.Alive();
        if (mesh is not null && (_source != mesh || _version != mesh.Version))
            Prepare(mesh);
        if (mesh is null || _matrices.Length == 0)
        {
            base.Draw(list);
            return;
        }
        if (!Matrix4x4.Invert(Transform.World, out var toLocal))
            return;
        if (UpdateMatrices(mesh, toLocal))
            Measure();
        var seen = _bounds.Transform(Transform.World);
        if (!list.Sees(seen))
            return;
        if (!_isPosed)
            Pose(mesh);
        list.AddSeen(this, _posed, seen.Centre);
    }

    protected override void OnDestroyed() => _posed.Destroy();

    private void Prepare(Mesh mesh)
    {
        (_source, _version) = (mesh, mesh.Version);
        _matrices = new Matrix4x4[mesh.HasBones ? mesh.BindPoses.Length : 0];
        _boxes = new Bounds?[_matrices.Length];
        if (_matrices.Length == 0)
            return;
        (_posed.Vertices, _posed.Normals) = (new Vector3[mesh.Vertices.Length], new Vector3[mesh.Normals.Length]);
        (_posed.Uvs, _posed.LightUvs, _posed.Colors, _posed.Triangles) = (mesh.Uvs, mesh.LightUvs, mesh.Colors, mesh.Triangles);
        for (var i = 0; i < mesh.Vertices.Length; i++)
        {
            var (first, second, third, fourth, shares) = mesh.BoneWeights[i];
            AddToBox(first, shares.X, mesh.Vertices[i]);
            AddToBox(second, shares.Y, mesh.Vertices[i]);
            AddToBox(third, shares.Z, mesh.Vertices[i]);
            AddToBox(fourth, shares.W, mesh.Vertices[i]);
        }
    }

    private void AddToBox(int bone, float share, Vector3 vertex)
    {
        if (share > 0)
            _boxes[bone] = Join(_boxes[bone], new(vertex, Vector3.Zero));
    }

    /// <summary>Updates the bones' matrices; false if no bone has moved.</summary>
    private bool UpdateMatrices(Mesh mesh, in Matrix4x4 toLocal)
    {
        var moved = false;
        for (var i = 0; i < _matrices.Length; i++)
        {
            var matrix = (i < Bones.Count ? Bones[i] : null).Alive() is { } bone ? mesh.BindPoses[i] * bone.World * toLocal : MatrixOfRoot(mesh, toLocal);
            if (matrix == _matrices[i])
                continue;
            _matrices[i] = matrix;
            moved = true;
        }
        return moved;
    }

    /// <summary>The matrix of the root bone. Without one the mesh stays as it was made.</summary>
    private Matrix4x4 MatrixOfRoot(Mesh mesh, in Matrix4x4 toLocal) =>
        RootBone.Alive() is { } root && Bones.IndexOf(root) is >= 0 and var index && index < mesh.BindPoses.Length
            ? mesh.BindPoses[index] * root.World * toLocal
            : Matrix4x4.Identity;

    /// <summary>
    /// Joins the boxes of all bones. No vertex can be outside, since it lies between the positions that its bones would give it.
    /// </summary>
    private void Measure()
    {
        Bounds? all = null;
        for (var i = 0; i < _matrices.Length; i++)
        {
            if (_boxes[i] is { } box)
                all = Join(all, box.Transform(_matrices[i]));
        }
        _bounds = all ?? default;
        _isPosed = false;
    }

    private void Pose(Mesh mesh)
    {
        var (vertices, normals) = (mesh.Vertices, mesh.Normals);
        for (var i = 0; i < vertices.Length; i++)
        {
            ref readonly var weights = ref mesh.BoneWeights[i];
            var matrix = _matrices[weights.First] * weights.Shares.X + _matrices[weights.Second] * weights.Shares.Y
                + _matrices[weights.Third] * weights.Shares.Z + _matrices[weights.Fourth] * weights.Shares.W;
            _posed.Vertices[i] = Vector3.Transform(vertices[i], matrix);
            if (i < normals.Length)
                _posed.Normals[i] = Vector3.TransformNormal(normals[i], matrix);
        }
        _posed.Apply();
        _isPosed = true;
    }

    private static Bounds Join(Bounds? box, in Bounds added) =>
        box is { } current ? Bounds.Between(Vector3.Min(current.Min, added.Min), Vector3.Max(current.Max, added.Max)) : added;
}
