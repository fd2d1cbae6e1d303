using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Figures;

/// <summary>A square grid that lies on the ground below its object, for the shadows of things on uneven ground.</summary>
public sealed class GroundGridShadow : Component
{
    private const float HighestGround = 100;
    private const float Deepest = 10000;
    private const float HeightAboveGround = 0.5f;
    private const float FirstHeight = 2;

    private readonly Mesh _mesh = new() { Name = nameof(GroundGridShadow) };

    /// <summary>The number of vertices along each side, at least 2. The grid is always square: <see cref="row"/> is ignored.</summary>
    public int column = 3;
    public int row = 3;

    /// <summary>The side of one cell, in units.</summary>
    public float tileWidth = 1;

    protected override void OnStart()
    {
        Build();
        if (Get<MeshRenderer>() is { } renderer)
            renderer.Mesh = _mesh;
    }

    protected override void OnFrame()
    {
        var position = Transform.Position;
        foreach (ref var corner in _mesh.Vertices.AsSpan())
        {
            var high = new Vector3(corner.X + position.X, HighestGround, corner.Z + position.Z);
            corner.Y = HeightAboveGround + (Space.Ray(high, -Vector3.UnitY, Deepest, -1, out var hit) ? hit.Point.Y : 0);
        }
        _mesh.Apply();
    }

    protected override void OnDestroyed() => _mesh.Destroy();

    /// <summary>Makes the vertices row by row, the farthest first.</summary>
    private void Build()
    {
        var side = Math.Max(2, column);
        var half = tileWidth * (side - 1) / 2;
        var corners = new Vector3[side * side];
        var uvs = new Vector2[side * side];
        for (var i = 0; i < corners.Length; i++)
        {
            var (far, right) = (i / side, i % side);
            corners[i] = new(tileWidth * right - half, FirstHeight, half - tileWidth * far);
            uvs[i] = new Vector2(far, right) / (side - 1);
        }
        var triangles = new List<int>();
        for (var i = 0; i < side * (side - 1); i++)
        {
            if (i % side < side - 1)
                triangles.AddRange([i + side, i, i + 1, i + side, i + 1, i + side + 1]);
        }
        (_mesh.Vertices, _mesh.Uvs, _mesh.Triangles) = (corners, uvs, [.. triangles]);
    }
}
