using System.Numerics;

namespace Zvk.Engine.Objects;

/// <summary>A half line; the direction has length 1.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 PointAt(float distance) => Origin + Direction * distance;
}

/// <summary>The same in two dimensions, for the screen or the stage.</summary>
public readonly record struct Ray2D(Vector2 Origin, Vector2 Direction)
{
    public Vector2 PointAt(float distance) => Origin + Direction * distance;
}
