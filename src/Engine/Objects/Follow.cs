using System.Numerics;

namespace Zvk.Engine.Objects;

/// <summary>
/// Moves a position smoothly toward a moving goal, as a critically damped spring would: without swinging to and fro. The caller keeps
/// the velocity from one call to the next.
/// </summary>
public static class Follow
{
    /// <param name="seconds">About how long it takes to reach the goal; 0 jumps there.</param>
    /// <param name="delta">Seconds since the last call.</param>
    public static Vector3 Toward(Vector3 from, Vector3 goal, ref Vector3 velocity, float seconds, float delta)
    {
        if (delta <= 0)
            return from;
        if (seconds <= 0)
        {
            velocity = Vector3.Zero;
            return goal;
        }
        var pull = 2 / seconds;
        var fade = MathF.Exp(-pull * delta);
        var offset = from - goal;
        var change = (velocity + pull * offset) * delta;
        velocity = (velocity - pull * change) * fade;
        return goal + (offset + change) * fade;
    }
}
