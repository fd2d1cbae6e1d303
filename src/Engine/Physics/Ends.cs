using System.Numerics;

namespace Zvk.Engine.Physics;

/// <summary>An upright box by its lower and upper corner.</summary>
internal readonly record struct Ends(Vector3 Min, Vector3 Max)
{
    /// <summary>Touching is not overlapping.</summary>
    public bool Overlaps(in Ends other) =>
        Min.X < other.Max.X && other.Min.X < Max.X && Min.Y < other.Max.Y && other.Min.Y < Max.Y && Min.Z < other.Max.Z && other.Min.Z < Max.Z;
}
