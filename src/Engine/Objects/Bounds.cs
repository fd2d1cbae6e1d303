using System.Numerics;

namespace Zvk.Engine.Objects;

/// <summary>An axis-aligned box, by its centre and half its size.</summary>
public readonly record struct Bounds(Vector3 Centre, Vector3 Extents)
{
    public Vector3 Size => Extents * 2;
    public Vector3 Min => Centre - Extents;
    public Vector3 Max => Centre + Extents;

    public static Bounds Between(Vector3 low, Vector3 high) => new((low + high) / 2, (high - low) / 2);

    /// <summary>The axis-aligned box around this one after a matrix has transformed it.</summary>
    public Bounds Transform(in Matrix4x4 matrix)
    {
        var x = Vector4.Abs(matrix.X).AsVector3() * Extents.X;
        var y = Vector4.Abs(matrix.Y).AsVector3() * Extents.Y;
        var z = Vector4.Abs(matrix.Z).AsVector3() * Extents.Z;
        return new(Vector3.Transform(Centre, matrix), x + y + z);
    }
}
