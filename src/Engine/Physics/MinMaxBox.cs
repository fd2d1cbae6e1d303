using System.Numerics;

namespace Zvk.Engine.Physics;

/// <summary>An axis-aligned box, by its lower and its upper corner.</summary>
internal readonly record struct MinMaxBox(Vector3 Min, Vector3 Max)
{
    /// <summary>False if the boxes only touch.</summary>
    public bool Overlaps(in MinMaxBox other) =>
        Min.X < other.Max.X && other.Min.X < Max.X && Min.Y < other.Max.Y && other.Min.Y < Max.Y && Min.Z < other.Max.Z && other.Min.Z < Max.Z;
}
