using System.Buffers;
using System.Numerics;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Triangles. Set the lists, each as long as <see cref="Vertices"/> or empty; call <see cref="Apply"/> after changing one in place.</summary>
public sealed class Mesh : Asset
{
    [StructLayout(LayoutKind.Sequential)]
    private struct Corner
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
    private int _corners;
    private bool _changed = true;
    private Bounds _bounds;

    public Vector3[] Vertices { get; set { field = value ?? []; Apply(); } } = [];
    public Vector2[] Uvs { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Places in light maps; without them <see cref="Uvs"/> serve.</summary>
    public Vector2[] LightUvs { get; set { field = value ?? []; Apply(); } } = [];
    public Vector3[] Normals { get; set { field = value ?? []; Apply(); } } = [];
    public Color32[] Colors { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>What moves each corner, in a mesh for a <see cref="SkinnedMeshRenderer"/>.</summary>
    public BoneWeights[] BoneWeights { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>For each bone, the way from the space of the mesh to that of the bone, as it stood when both were joined.</summary>
    public Matrix4x4[] BindPoses { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Three places in <see cref="Vertices"/> for each triangle.</summary>
    public int[] Triangles { get; set { field = value ?? []; Apply(); } } = [];

    /// <summary>Bones move it, and each corner names some that it has.</summary>
    internal bool HasBones => BoneWeights.Length > 0 && BoneWeights.Length == Vertices.Length && Array.TrueForAll(BoneWeights, IsHeld);

    /// <summary>Its triangles name no others. The graphics card would read whatever lies behind the last one.</summary>
    internal bool HasItsCorners => !MemoryMarshal.Cast<int, uint>(Triangles).ContainsAnyInRange((uint)Vertices.Length, uint.MaxValue);

    public Bounds Bounds
    {
        get
        {
            if (_changed)
                Measure();
            return _bounds;
        }
    }

    /// <summary>What a released bundle leaves behind, and nobody uses any more.</summary>
    ~Mesh()
    {
        var (array, buffer, indices) = (_array, _buffer, _indices);
        if (array != 0)
            Gpu.Abandon(() => Gpu.DeleteMesh(array, buffer, indices));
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

    /// <summary>Grows with each change.</summary>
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
        Gpu.Gl.DrawElements(PrimitiveType.Triangles, (uint)_corners, DrawElementsType.UnsignedInt, null);
        Gpu.DrawCalls++;
    }

    private bool IsHeld(BoneWeights corner) =>
        Math.Max(Math.Max(corner.First, corner.Second), Math.Max(corner.Third, corner.Fourth)) < BindPoses.Length;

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
        _corners = HasItsCorners ? Triangles.Length : 0;
        var gl = Gpu.Gl;
        if (_array == 0)
        {
            _array = gl.GenVertexArray();
            _buffer = gl.GenBuffer();
            _indices = gl.GenBuffer();
            Gpu.BindArray(_array);
            gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
            gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
            Gpu.Attribute(0, 3, VertexAttribPointerType.Float, sizeof(Corner), 0);
            Gpu.Attribute(1, 2, VertexAttribPointerType.Float, sizeof(Corner), 12);
            Gpu.Attribute(2, 4, VertexAttribPointerType.UnsignedByte, sizeof(Corner), 20);
            Gpu.Attribute(3, 3, VertexAttribPointerType.Float, sizeof(Corner), 24);
            Gpu.Attribute(4, 2, VertexAttribPointerType.Float, sizeof(Corner), 36);
        }
        Gpu.BindArray(_array);
        // What is laid anew in every frame must not be garbage.
        var corners = ArrayPool<Corner>.Shared.Rent(Vertices.Length);
        var lightUvs = LightUvs.Length > 0 ? LightUvs : Uvs;
        for (var i = 0; i < Vertices.Length; i++)
        {
            corners[i] = new()
            {
                Position = Vertices[i],
                Uv = i < Uvs.Length ? Uvs[i] : default,
                Color = i < Colors.Length ? Colors[i] : Color32.White,
                Normal = i < Normals.Length ? Normals[i] : -Vector3.UnitZ,
                LightUv = i < lightUvs.Length ? lightUvs[i] : default,
            };
        }
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
        fixed (Corner* data = corners)
            gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(Vertices.Length * sizeof(Corner)), data, BufferUsageARB.DynamicDraw);
        fixed (int* data = Triangles)
            gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(Triangles.Length * sizeof(int)), data, BufferUsageARB.DynamicDraw);
        _changed = false;
        ArrayPool<Corner>.Shared.Return(corners);
    }
}
