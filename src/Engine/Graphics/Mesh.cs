using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A mesh of triangles. Each list is as long as <see cref="Vertices"/> or empty. Call <see cref="Apply"/> after changing items of a list.
/// </summary>
public sealed class Mesh : Asset
{
    [StructLayout(LayoutKind.Sequential)]
    private struct Vertex
    {
        public Vector3 Position;
        public Vector2 Uv;
        public Color32 Color;
        public Vector3 Normal;
        public Vector2 LightUv;
    }

    private uint _array;
    private uint _buffer;
    private uint _indices;
    private int _indexCount;
    private bool _changed = true;
    private Bounds _bounds;

    public Vector3[] Vertices { get; set { field = value ?? []; Apply(); } } = [];
    public Vector2[] Uvs { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Coordinates in light maps. If there are none, <see cref="Uvs"/> are used.</summary>
    public Vector2[] LightUvs { get; set { field = value ?? []; Apply(); } } = [];
    public Vector3[] Normals { get; set { field = value ?? []; Apply(); } } = [];
    public Color32[] Colors { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>The bones that move each vertex, in a mesh for a <see cref="SkinnedMeshRenderer"/>.</summary>
    public BoneWeights[] BoneWeights { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>For each bone, the matrix from the mesh's space to that of the bone, in the pose in which they were joined.</summary>
    public Matrix4x4[] BindPoses { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Three indices into <see cref="Vertices"/> for each triangle.</summary>
    public int[] Triangles { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Whether every vertex has weights, which name only bones that the mesh has.</summary>
    internal bool HasBones => BoneWeights.Length > 0 && BoneWeights.Length == Vertices.Length && Array.TrueForAll(BoneWeights, HasValidBones);

    /// <summary>
    /// Whether the triangles name only vertices that exist. Otherwise the graphics card would read memory behind the last one.
    /// </summary>
    internal bool HasValidTriangles => !MemoryMarshal.Cast<int, uint>(Triangles).ContainsAnyInRange((uint)Vertices.Length, uint.MaxValue);

    public Bounds Bounds
    {
        get
        {
            if (_changed)
                Measure();
            return _bounds;
        }
    }

    /// <summary>For meshes that were never destroyed, such as those of unloaded bundles that nobody uses any more.</summary>
    ~Mesh()
    {
        var (array, buffer, indices) = (_array, _buffer, _indices);
        if (array != 0)
            Gpu.DeleteLater(() => Gpu.DeleteMesh(array, buffer, indices));
    }

    /// <summary>A square of one unit around the origin, facing the viewer.</summary>
    public static Mesh Quad { get; } = new()
    {
        Name = "Quad",
        Vertices = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0), new(0.5f, -0.5f, 0)],
        Uvs = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        Normals = [-Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ, -Vector3.UnitZ],
        Triangles = [0, 1, 2, 0, 2, 3],
    };

    /// <summary>Increases with each change.</summary>
    internal int Version { get; private set; }

    public void Apply()
    {
        _changed = true;
        Version++;
    }

    protected override void OnDestroyed()
    {
        if (_array != 0)
            Gpu.DeleteMesh(_array, _buffer, _indices);
        _array = 0;
    }

    internal unsafe void Draw()
    {
        if (_array == 0 || _changed)
            Upload();
        Gpu.BindArray(_array);
        Gpu.Gl.DrawElements(PrimitiveType.Triangles, (uint)_indexCount, DrawElementsType.UnsignedInt, null);
        Gpu.DrawCalls++;
    }

    private bool HasValidBones(BoneWeights weights) =>
        Math.Max(Math.Max(weights.First, weights.Second), Math.Max(weights.Third, weights.Fourth)) < BindPoses.Length;

    private void Measure()
    {
        if (Vertices.Length == 0)
        {
            _bounds = default;
            return;
        }
        var (low, high) = (Vertices[0], Vertices[0]);
        foreach (var vertex in Vertices)
        {
            low = Vector3.Min(low, vertex);
            high = Vector3.Max(high, vertex);
        }
        _bounds = Bounds.Between(low, high);
    }

    private unsafe void Upload()
    {
        Measure();
        _indexCount = HasValidTriangles ? Triangles.Length : 0;
        var gl = Gpu.Gl;
        if (_array == 0)
        {
            _array = gl.GenVertexArray();
            _buffer = gl.GenBuffer();
            _indices = gl.GenBuffer();
            Gpu.BindArray(_array);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
            Gpu.Attribute(0, 3, VertexAttribPointerType.Float, sizeof(Vertex), 0);
            Gpu.Attribute(1, 2, VertexAttribPointerType.Float, sizeof(Vertex), 12);
            Gpu.Attribute(2, 4, VertexAttribPointerType.UnsignedByte, sizeof(Vertex), 20);
            Gpu.Attribute(3, 3, VertexAttribPointerType.Float, sizeof(Vertex), 24);
            Gpu.Attribute(4, 2, VertexAttribPointerType.Float, sizeof(Vertex), 36);
        }
        Gpu.BindArray(_array);
        // Rented, since some meshes change in every frame.
        var vertices = ArrayPool<Vertex>.Shared.Rent(Vertices.Length);
        var lightUvs = LightUvs.Length > 0 ? LightUvs : Uvs;
        for (var i = 0; i < Vertices.Length; i++)
        {
            vertices[i] = new()
            {
                Position = Vertices[i],
                Uv = i < Uvs.Length ? Uvs[i] : default,
                Color = i < Colors.Length ? Colors[i] : Color32.White,
                Normal = i < Normals.Length ? Normals[i] : -Vector3.UnitZ,
                LightUv = i < lightUvs.Length ? lightUvs[i] : default,
            };
        }
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        fixed (Vertex* data = vertices)
            gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(Vertices.Length * sizeof(Vertex)), data, BufferUsageARB.DynamicDraw);
        fixed (int* data = Triangles)
            gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(Triangles.Length * sizeof(int)), data, BufferUsageARB.DynamicDraw);
        _changed = false;
        ArrayPool<Vertex>.Shared.Return(vertices);
    }
}
