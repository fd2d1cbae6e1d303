using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Shows a mesh that follows its bones. They are objects like all others: clips, scripts and physics may move them. What no
/// camera sees, or has not moved, costs next to nothing.
/// </summary>
public sealed class SkinnedMeshRenderer : MeshRenderer
{
    /// <summary>The mesh as its bones hold it now, in the space of this object.</summary>
    private readonly Mesh _posed = new();

    private Mesh? _source;
    private int _version;

    // For each bone: the way that its corners go from the mesh into the space of this object, and the box around them in the mesh.
    // Without bones it is a mesh like any other.
    private Matrix4x4[] _ways = [];
    private Bounds?[] _reaches = [];
    private Bounds _bounds;
    private bool _isPosed;

    /// <summary>In the order in which the mesh counts them. What a missing or destroyed one would move stays with the root.</summary>
    public List<Transform?> Bones { get; set => field = value ?? []; } = [];

    /// <summary>The bone that carries the others.</summary>
    public Transform? RootBone { get; set; }

    protected internal override void Draw(DrawList list)
    {
        var mesh = Mesh.Alive();
        if (mesh is not null && (_source != mesh || _version != mesh.Version))
            Take(mesh);
        if (mesh is null || _ways.Length == 0)
        {
            base.Draw(list);
            return;
        }
        if (!Matrix4x4.Invert(Transform.World, out var back))
            return;
        if (Follow(mesh, back))
            Measure();
        var seen = _bounds.Transform(Transform.World);
        if (!list.Sees(seen))
            return;
        if (!_isPosed)
            Pose(mesh);
        list.AddSeen(this, _posed, seen.Centre);
    }

    protected override void OnDestroyed() => _posed.Destroy();

    private void Take(Mesh mesh)
    {
        (_source, _version) = (mesh, mesh.Version);
        _ways = new Matrix4x4[mesh.HasBones ? mesh.BindPoses.Length : 0];
        _reaches = new Bounds?[_ways.Length];
        if (_ways.Length == 0)
            return;
        (_posed.Vertices, _posed.Normals) = (new Vector3[mesh.Vertices.Length], new Vector3[mesh.Normals.Length]);
        (_posed.Uvs, _posed.LightUvs, _posed.Colors, _posed.Triangles) = (mesh.Uvs, mesh.LightUvs, mesh.Colors, mesh.Triangles);
        for (var i = 0; i < mesh.Vertices.Length; i++)
        {
            var (first, second, third, fourth, shares) = mesh.BoneWeights[i];
            Reach(first, shares.X, mesh.Vertices[i]);
            Reach(second, shares.Y, mesh.Vertices[i]);
            Reach(third, shares.Z, mesh.Vertices[i]);
            Reach(fourth, shares.W, mesh.Vertices[i]);
        }
    }

    private void Reach(int bone, float share, Vector3 corner)
    {
        if (share > 0)
            _reaches[bone] = Around(_reaches[bone], new(corner, Vector3.Zero));
    }

    /// <summary>Sees where the bones are; false if all are where they were.</summary>
    private bool Follow(Mesh mesh, in Matrix4x4 back)
    {
        var moved = false;
        for (var i = 0; i < _ways.Length; i++)
        {
            var way = (i < Bones.Count ? Bones[i] : null).Alive() is { } bone ? mesh.BindPoses[i] * bone.World * back : WayOfRoot(mesh, back);
            if (way == _ways[i])
                continue;
            _ways[i] = way;
            moved = true;
        }
        return moved;
    }

    /// <summary>How the mesh goes with its root bone. Without one it stays as it was made.</summary>
    private Matrix4x4 WayOfRoot(Mesh mesh, in Matrix4x4 back) =>
        RootBone.Alive() is { } root && Bones.IndexOf(root) is >= 0 and var place && place < mesh.BindPoses.Length
            ? mesh.BindPoses[place] * root.World * back
            : Matrix4x4.Identity;

    /// <summary>No corner leaves the boxes of its bones: it lies between the places to which they would take it.</summary>
    private void Measure()
    {
        Bounds? all = null;
        for (var i = 0; i < _ways.Length; i++)
        {
            if (_reaches[i] is { } reach)
                all = Around(all, reach.Transform(_ways[i]));
        }
        _bounds = all ?? default;
        _isPosed = false;
    }

    private void Pose(Mesh mesh)
    {
        var (corners, normals) = (mesh.Vertices, mesh.Normals);
        for (var i = 0; i < corners.Length; i++)
        {
            ref readonly var weights = ref mesh.BoneWeights[i];
            var way = _ways[weights.First] * weights.Shares.X + _ways[weights.Second] * weights.Shares.Y
                + _ways[weights.Third] * weights.Shares.Z + _ways[weights.Fourth] * weights.Shares.W;
            _posed.Vertices[i] = Vector3.Transform(corners[i], way);
            if (i < normals.Length)
                _posed.Normals[i] = Vector3.TransformNormal(normals[i], way);
        }
        _posed.Apply();
        _isPosed = true;
    }

    private static Bounds Around(Bounds? some, in Bounds more) =>
        some is { } known ? Bounds.Between(Vector3.Min(known.Min, more.Min), Vector3.Max(known.Max, more.Max)) : more;
}
